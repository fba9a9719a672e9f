/*
 * Finds where buttons and controls lie, and plays them by strokes whose places are parts of the
 * display. TapAsync waits for its button and then, like FollowAsync, goes through TouchAsync; that
 * one and CopyAsync leave the finger to DrawAsync. ShootAsync sends its touches itself, since it
 * corrects its way in each frame by what the aim shows. Lengths in heights of the canvas have to
 * pass through OnScreen before they are added to a place.
 */
#include "game/rehearsal/Thumb.h"

#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIFrame.h"
#include "engine/ui/layout/RectTransform.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/common/WireboxProvider.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr Vec2 AimPlace{0.6f, 0.45f}; // where it begins: a part of the screen, like all places here
constexpr float Accuracy = 0.15f;     // degrees
constexpr double Rest = 0.3;          // seconds in which it holds still before it lifts

const Button* TryFindButton(const UIView& window, const std::string& path)
{
    const Transform* found = window.GetTransform().Find(path);
    return found ? found->Get<Button>() : nullptr;
}

const Button& FindButton(const UIView& window, const std::string& path)
{
    const Button* button = TryFindButton(window, path);
    if (!button) throw KeyNotFoundError(fmt::format("{} has no button \"{}\".", window.Name(), path));
    return *button;
}

/// Strokes are measured in heights of the canvas. On slim screens that is less than the whole height.
Vec2 OnScreen(Vec2 stroke)
{
    const UIView* window = WireboxProvider::Resolve<UIFrame>()->Current();
    Canvas* canvas = window ? window->Object().GetInParents<Canvas>() : nullptr;
    if (!canvas) return stroke;
    const Display& display = Application::Current().Display();
    const Vec2 size(static_cast<float>(display.Width()), static_cast<float>(display.Height()));
    // The height of the canvas in pixels, over both sides of the display. With 1000 units at a
    // scale of 1.2 on 1000 by 2000 pixels, a stroke of (0.1, 0.1) becomes (0.12, 0.06).
    return stroke * (canvas->Root().ReferenceSize.y * canvas->ScaleFactor()) / size;
}

Vec2 PlaceOf(const Component& element)
{
    const Display& display = Application::Current().Display();
    const Vec2 middle = element.Get<RectTransform>()->ScreenRect().Center();
    return {middle.x / static_cast<float>(display.Width()), middle.y / static_cast<float>(display.Height())};
}

} // namespace

bool Thumb::CanTap(const UIView& window, const std::string& name) const
{
    const Button* button = TryFindButton(window, name);
    return button && button->IsActive() && CanTap(*button) && window.IsInteractable();
}

Task<> Thumb::TapAsync(Ref<UIView> window, std::string name) const
{
    const Button& button = FindButton(*window, name);
    bool wasThere = window->IsVisible();
    // A window that hasn't been seen yet isn't gone, as it may still open. Once canPress has seen
    // it, hiding counts as going.
    const auto isGone = [&] { return !window || (wasThere && !window->IsVisible()); };
    const auto canPress = [&] {
        wasThere |= window && window->IsVisible();
        // isGone comes first, since the rest mustn't ask a window that no longer exists.
        return isGone() || (window->IsInteractable() && CanTap(button));
    };
    co_await WaitUntil(canPress, token);
    if (isGone()) co_return;
    co_await TouchAsync(button.Element(), habit.Tap);
}

Task<> Thumb::TouchAsync(Ref<RectTransform> element, float duration) const
{
    // Both are worked out before the finger goes down, so an element that moves meanwhile doesn't
    // bend the stroke.
    const Vec2 place = PlaceOf(*element), slip = OnScreen({0, habit.Slip});
    co_await DrawAsync({.From = place, .To = place + slip, .Duration = duration, .Lift = duration}, token);
    if (habit.Haste > 0) co_await Delay(habit.Haste, token, Time::Unscaled);
}

Task<> Thumb::FollowAsync(const GenericControl& control) const
{
    // This isn't a coroutine: the control is read at once and needn't outlive the task.
    return TouchAsync(control.Element(), dynamic_cast<const ButtonControl*>(&control) ? habit.Tap : habit.Push);
}

Stroke Thumb::Fumble(Random& random)
{
    const auto anywhere = [&] { return Vec2(random.Value(), random.Value()); };
    std::vector<Button*> buttons;
    WireboxProvider::Resolve<UIFrame>()->Object().GetAllInChildren<Button>(buttons);
    const bool isButton = !buttons.empty() && random.Value() < 0.5f;
    const Vec2 from = isButton ? PlaceOf(*buttons[random.Range(0, static_cast<int>(buttons.size()))]) : anywhere();
    if (random.Value() < 0.7f) return {.From = from, .To = from, .Duration = 0.05f, .Lift = 0.05f};
    return {.From = from, .To = anywhere(), .Duration = 0.3f, .Lift = 0.3f};
}

Task<> Thumb::CopyAsync(Vec2 stroke) const
{
    // Turned before it is scaled, because OnScreen may stretch x and y differently, which would
    // change the angle.
    const Vec2 copy = (FromEuler({0, 0, habit.Slant}) * Vec3(stroke, 0)).XY();
    co_await DrawAsync({.From = AimPlace, .To = AimPlace + OnScreen(copy), .Duration = 0.9f, .Lift = 1.4f}, token);
}

Task<> Thumb::ShootAsync(Ref<VehicleScope> player, Vec3 target) const
{
    const auto& aim = player->Resolve<VehicleAimSystem>();
    const auto& state = player->Resolve<PlayerAimState>();
    const auto& shooting = player->Resolve<ShootingConfig>();
    if (!IsAlive(player) || !state.IsArmed().Value()) co_return;
    // Clamped, because the barrel can't reach an angle beyond its limits, and the loop below would
    // go on trying.
    const VehicleAimAngles wanted = aim.ClampAngles(aim.SolveTarget(target, 1).Angles);

    Vec2 place = AimPlace;
    SendTouch(TouchEvent::Kind::Down, place);
    co_await NextFrame(token);
    for (double held = 0; held < shooting.ShotPreparationDuration + Rest;)
    {
        co_await NextFrame(token);
        if (!IsAlive(player) || !state.IsPreviewActive().Value()) break; // the battle has taken the turn away
        const VehicleAimAngles& now = state.Current().Value().Angles;
        const Vec2 missing(wanted.Yaw - now.Yaw, wanted.Pitch - now.Pitch);
        if (std::max(std::abs(missing.x), std::abs(missing.y)) < Accuracy)
        {
            held += Clock::Current().UnscaledDelta();
            continue;
        }
        // The rest has to be in one piece: a single frame off the mark starts it anew.
        held = 0;
        // Angles over sensitivity give heights of the canvas. Going just 0.3 of the way lets the
        // next frame correct the rest: with 10 degrees missing and a sensitivity of 50, the way is
        // 0.2 and the finger moves 0.06.
        place += OnScreen({missing.x / shooting.YawSensitivity, missing.y / shooting.PitchSensitivity}) * 0.3f;
        SendTouch(TouchEvent::Kind::Moved, place);
    }
    SendTouch(TouchEvent::Kind::Up, place);
}

} // namespace KV
