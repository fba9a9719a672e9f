/*
 * Gathers damage into numbers and asks for their display at the place on screen where the hit was.
 * Take adds up hits with the same target, action and source; a hit that passes through is held for
 * a while, and one that doesn't shows the sum at once. With a hold of 30 damage followed in time
 * by a final 50, one number of 80 appears at the second place.
 */
#include "game/hud/battle/DamageNumbersViewModel.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/host/Application.h"
#include "engine/host/Display.h"
#include "engine/render/camera/Camera.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/core/scenes/GameCamera.h"

namespace KV
{

void DamageNumbersViewModel::OnEnabled()
{
    for (const Ref<GameEntityScope>& entity : entities)
        if (entity)
            WhileEnabled(entity->Resolve<EntityCombatAttribution>().DamageApplied.Subscribe(
                [this, target = entity.InstanceId()](const EntityDamageApplication& blow) { Take(target, blow); }));
}

void DamageNumbersViewModel::Take(int target, const EntityDamageApplication& blow)
{
    const Key key(target, blow.ActionId.Value, blow.Cause.SourceInstanceId);
    std::shared_ptr<Number>& held = waiting[key];
    const bool isFirst = !held;
    if (isFirst) held = std::make_shared<Number>();
    // A copy of the pointer, because `held` refers into the map and dies with the erase below.
    const std::shared_ptr<Number> number = held;
    number->Damage += blow.Damage.RequestedDamage;
    number->Position = blow.WorldPosition;
    if (!blow.IsPassThrough || passThroughHold <= 0)
    {
        waiting.erase(key);
        Show(*number);
    }
    else if (isFirst)
        Forget(ShowAfterHold(key, number, Activity()), this);
}

Task<> DamageNumbersViewModel::ShowAfterHold(Key key, std::shared_ptr<Number> number, Token activity)
{
    co_await Delay(passThroughHold, activity);
    const auto held = waiting.find(key);
    // The same key may meanwhile hold a newer number, which has a timer of its own; comparing
    // pointers leaves that one alone.
    if (held == waiting.end() || held->second != number) co_return;
    waiting.erase(held);
    Show(*number);
}

void DamageNumbersViewModel::Show(const Number& number)
{
    const Camera& eye = camera.Camera();
    const Vec3 place = eye.WorldToScreen(number.Position);
    const Display& display = Application::Current().Display();
    const Rect screen{{0, 0}, Vec2(static_cast<float>(display.Width()), static_cast<float>(display.Height()))};
    // Hits behind the camera or off the screen are dropped, not kept for later.
    if (place.z <= 0 || !screen.Contains(place.XY())) return;
    const float distance = Length(number.Position - eye.GetTransform().Position());
    SpawnRequested.Raise(std::make_shared<DamageNumberViewModel>(number.Damage, place.XY(), distance));
}

} // namespace KV
