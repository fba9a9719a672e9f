#pragma once

#include "engine/async/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ItemPicker.h"
#include "engine/ui/binding/Binder.h"
#include "game/common/RangeValue.h"
#include "game/hud/battle/DamageNumbersViewModel.h"

namespace KV
{

/// Lets its element fly to one side in an arc and fade. Places count in units of the parent.
class DamageNumberTween : public Component
{
public:
    RangeValue distanceRange{50, 150}; // from the camera: near numbers are large, far ones small
    RangeValue scaleRange{0.8f, 1};
    float animationDuration = 0.7f; // seconds
    RangeValue arcWidthRange{30, 90}, arcHeightRange{60, 100};
    float endVerticalOffset = -40;
    float fadeStartDelay = 0.2f; // seconds

    void Play(Vec2 from, float distanceToCamera, std::move_only_function<void()> whenOver);

    void OnDisabled() override { flying.Cancel(); }

    static void Mark(Marks<DamageNumberTween>& marks) { marks.Needs<CanvasGroup>(); }

private:
    void Show(Vec2 from, Vec2 arc, float progress);

    Tween flying;
    std::move_only_function<void()> completed;

    BOOST_DESCRIBE_CLASS(DamageNumberTween, (Component),
                         (distanceRange, scaleRange, animationDuration, arcWidthRange, arcHeightRange,
                          endVerticalOffset, fadeStartDelay),
                         (), ())
};

/// Answers each request for a damage number with an item of the picker beside it, which plays its DamageNumberTween:
///
///     "ItemPicker": { "Templates": { "DamageNumberViewModel": "UI/Battle/DamageNumber" } },
///     "DamageNumbersBinder": "{SpawnRequested}"
class DamageNumbersBinder : public Binder
{
public:
    EventSlot<std::shared_ptr<DamageNumberViewModel>> spawnRequested;

    void OnDisabled() override;

    static void Mark(Marks<DamageNumbersBinder>& marks)
    {
        marks[&DamageNumbersBinder::spawnRequested].Main();
        marks.Needs<ItemPicker>();
    }

protected:
    void DeclareBindings() override;

private:
    void Spawn(const std::shared_ptr<DamageNumberViewModel>& number);
    void Return(const Ref<SceneObject>& item);

    std::vector<Ref<SceneObject>> flying;

    BOOST_DESCRIBE_CLASS(DamageNumbersBinder, (Binder), (spawnRequested), (), ())
};

} // namespace KV
