/*
 * Plays damage numbers as items borrowed from a picker. Spawn places an item, lists it in `flying`
 * and starts its tween; the tween's last step calls back into Return, which hands the item to the
 * picker again. Disabling the binder returns whatever is still in flight.
 */
#include "game/hud/battle/DamageNumbersBinder.h"

#include <algorithm>

namespace KV
{

void DamageNumberTween::Play(Vec2 from, float distanceToCamera, std::move_only_function<void()> whenOver)
{
    const float width = arcWidthRange.GetRandom();
    const Vec2 arc(Random::Current().Range(0, 2) == 1 ? width : -width, arcHeightRange.GetRandom());
    const float farness = distanceRange.InverseLerp(distanceToCamera);
    // With the default ranges, a distance of 50 gives scale 1, 100 gives 0.9 and 150 gives 0.8.
    GetTransform().SetLocalScale(Vec3(Lerp(scaleRange.Max(), scaleRange.Min(), farness)));
    completed = std::move(whenOver);
    flying = Animate(0.f, 1.f, animationDuration, [this, from, arc](float progress) { Show(from, arc, progress); });
}

void DamageNumberTween::Show(Vec2 from, Vec2 arc, float progress)
{
    // The arc term is 0 at both ends and peaks halfway: with a height of 80 and an end offset of
    // -40, the rise is 60 at 0.5 and -40 at 1.
    const float rise = endVerticalOffset * progress + 4 * arc.y * progress * (1 - progress);
    GetTransform().As<RectTransform>()->SetOffset(from + Vec2(arc.x * progress, rise));
    // The limit of 0.999 keeps the divisor below from becoming 0.
    const float fadeStart = animationDuration > 0 ? std::clamp(fadeStartDelay / animationDuration, 0.f, 0.999f) : 0;
    const float faded = Clamp01((progress - fadeStart) / (1 - fadeStart));
    Get<CanvasGroup>()->Alpha = 1 - faded * faded * (3 - 2 * faded);
    if (progress == 1) std::exchange(completed, nullptr)();
}

void DamageNumbersBinder::DeclareBindings()
{
    On(spawnRequested, [this](const std::shared_ptr<DamageNumberViewModel>& number) { Spawn(number); });
}

void DamageNumbersBinder::Spawn(const std::shared_ptr<DamageNumberViewModel>& number)
{
    const std::optional<Vec2> place = GetTransform().As<RectTransform>()->FromScreen(number->ScreenPosition);
    const Ref<SceneObject> item = place ? Get<ItemPicker>()->Take(number, Object()) : nullptr;
    DamageNumberTween* tween = item ? item->Get<DamageNumberTween>() : nullptr;
    if (!tween) return;
    flying.push_back(item);
    tween->Play(*place, number->DistanceToCamera, [binder = Ref(*this), item] {
        if (binder) binder->Return(item);
    });
}

void DamageNumbersBinder::Return(const Ref<SceneObject>& item)
{
    // Only a listed item goes back, so a late callback cannot return it twice.
    if (std::erase(flying, item) > 0 && item) Get<ItemPicker>()->Return(*item);
}

void DamageNumbersBinder::OnDisabled()
{
    // Loops over a copy, since Return erases from `flying`.
    for (const Ref<SceneObject>& item : std::vector(flying))
        Return(item);
    Binder::OnDisabled();
}

} // namespace KV
