#include "game/rehearsal/Thumb.h"

#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/rehearsal/Stroke.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr Vec2 AimPlace{0.6f, 0.45f}; // where it begins: a part of the screen, like all places here
constexpr float Accuracy = 0.15f;     // degrees
constexpr double Rest = 0.3;          // seconds in which it holds still before it lifts

const Button& FindButton(const UIView& window, const std::string& path)
{
    const Transform* found = window.GetTransform().Find(path);
    const auto* button = found ? found->Get<Button>() : nullptr;
    if (!button) throw KeyNotFoundError(fmt::format("{} has no button \"{}\".", window.Name(), path));
    return *button;
}

/// Strokes are measured in heights of the screen.
float HeightInWidths()
{
    const Display& display = Application::Current().Display();
    return static_cast<float>(display.Height()) / static_cast<float>(display.Width());
}

Vec2 PlaceOf(const Component& element)
{
    const Display& display = Application::Current().Display();
    const Vec2 middle = element.Get<RectTransform>()->ScreenRect().Center();
    return {middle.x / static_cast<float>(display.Width()), middle.y / static_cast<float>(display.Height())};
}

} // namespace

Task<> Thumb::TapAsync(Ref<UIView> window, std::string name) const
{
    const Button& button = FindButton(*window, name);
    bool wasThere = window->IsVisible();
    const auto isGone = [&] { return !window || (wasThere && !window->IsVisible()); };
    const auto canPress = [&] {
        wasThere |= window && window->IsVisible();
        return isGone() || (window->IsInteractable() && button.IsInteractable());
    };
    co_await WaitUntil(canPress, token);
    if (isGone()) co_return;
    co_await DrawAsync({.From = PlaceOf(button), .To = PlaceOf(button), .Lift = 0.1f}, token);
}

Task<> Thumb::TouchAsync(Ref<RectTransform> element, float duration) const
{
    co_await DrawAsync({.From = PlaceOf(*element), .To = PlaceOf(*element), .Lift = duration}, token);
}

Task<> Thumb::CopyAsync(Vec2 stroke) const
{
    const Vec2 end = AimPlace + Vec2(stroke.x * HeightInWidths(), stroke.y);
    co_await DrawAsync({.From = AimPlace, .To = end, .Duration = 0.9f, .Lift = 1.4f}, token);
}

Task<> Thumb::ShootAsync(Ref<VehicleScope> player, Vec3 target) const
{
    const auto& aim = player->Resolve<VehicleAimSystem>();
    const auto& state = player->Resolve<PlayerAimState>();
    const auto& shooting = player->Resolve<ShootingConfig>();
    co_await WaitUntil([&] { return state.IsArmed().Value(); }, token);
    const VehicleAimAngles wanted = aim.ClampAngles(aim.SolveTarget(target, 1).Angles);

    Vec2 place = AimPlace;
    SendTouch(TouchEvent::Kind::Down, place);
    co_await NextFrame(token);
    for (double held = 0; held < shooting.ShotPreparationDuration + Rest;)
    {
        co_await NextFrame(token);
        if (!player || !state.IsPreviewActive().Value()) break; // the battle has taken the turn away
        const VehicleAimAngles& now = state.Current().Value().Angles;
        const Vec2 missing(wanted.Yaw - now.Yaw, wanted.Pitch - now.Pitch);
        if (std::max(std::abs(missing.x), std::abs(missing.y)) < Accuracy)
        {
            held += Clock::Current().UnscaledDelta();
            continue;
        }
        held = 0;
        place +=
            Vec2(missing.x / shooting.YawSensitivity * HeightInWidths(), missing.y / shooting.PitchSensitivity) * 0.3f;
        SendTouch(TouchEvent::Kind::Moved, place);
    }
    SendTouch(TouchEvent::Kind::Up, place);
}

} // namespace KV
