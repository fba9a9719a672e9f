#pragma once

#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/binding/Binder.h"
#include "game/common/pooling/PoolableBehaviour.h"
#include "game/hud/items/FlowTarget.h"

#include <functional>
#include <memory>

namespace KV
{

class ItemFlowAnimation;

/// How many icons fly, and what they show.
struct FlowAnimationData
{
    int Count = 0;
    std::shared_ptr<Engine::Sprite> Sprite;

    bool operator==(const FlowAnimationData&) const = default;
    BOOST_DESCRIBE_CLASS(FlowAnimationData, (), (Count, Sprite), (), ())
};

/// What flies, where to, and who hears of it.
struct ItemFlow
{
    FlowAnimationData Data;
    std::string Source, Target;                 // ids of elements; empty: those of the animation
    std::function<void(float)> ProgressChanged; // the share that has landed
    std::function<void()> Spawned;              // all icons have grown in. Called once, however the flight ends
    Token Until;
};

/// One flight. A view model makes it, and raises it on an event to which its view has bound an ItemFlowAnimation, or
/// gives it to one itself:
///
///     const auto request = std::make_shared<ItemFlowAnimationRequest>(targets, ItemFlow{.Data = {8, trophy}, …});
///     request->Play(animation);
///     co_await request->Completion();
class ItemFlowAnimationRequest : public Living
{
public:
    ItemFlowAnimationRequest(FlowTargetRegistry& targets, ItemFlow flow) : targets(targets), flow(std::move(flow)) {}

    /// Only the first animation plays it.
    void Play(ItemFlowAnimation& animation);

    /// Done until it is played. Cancelled with its token, and when its target disappears. One that has nothing to fly,
    /// or no target, reports that all has landed.
    const Task<>& Completion() const { return completion; }

private:
    Ref<FlowTargetRegistry> targets;
    ItemFlow flow;
    bool isHandled = false;
    Task<> completion;
};

/// An icon that flies.
class FlowItem : public PoolableBehaviour
{
public:
    void Initialize(std::shared_ptr<Sprite> sprite);
    void PushToPool() override;

    static void Mark(Marks<FlowItem>& marks) { marks.Needs<Image>(); }

private:
    BOOST_DESCRIBE_CLASS(FlowItem, (PoolableBehaviour), (), (), ())
};

/// Beside or above a target: icons fly as children of this element, so that nothing cuts them off.
class ItemsFlowParent : public Component
{
public:
    Ref<Engine::Transform> parent; // in place of its own

    Engine::Transform& Layer() const { return parent ? *parent : GetTransform(); }

private:
    BOOST_DESCRIBE_CLASS(ItemsFlowParent, (Component), (parent), (), ())
};

/// Lets icons appear all over its element, one after another, and fly on a bow to a target.
class ItemFlowAnimation : public Component
{
public:
    Template<FlowItem> itemPrefab;
    std::string flowSourceElementId, flowTargetElementId; // for flights that name none

    // Seconds.
    float appearDuration = 0.75f;
    float flowDelay = 0.25f;         // of each icon, from its appearance
    float startFlowDuration = 0.35f; // from the first icon to the last
    float flowDuration = 0.65f;

    float flowOvershoot = 0.5f; // of the Back eases
    float bend = -100;          // how far to the left the way is pulled, in units of the canvas
    Ease flowTweenEase = Ease::InCubic;

    // Of the target, for each icon that lands.
    float targetTweenDuration = 0.2f;
    float targetTweenMinDuration = 0.1f;
    Vec3 targetScaleOnComplete{1.75f};
    Ease targetScaleTweenEase = Ease::OutBounce;

    Ref<RectTransform> overrideItemsParent;

private:
    friend class ItemFlowAnimationRequest;
    class Flight;

    Task<> PlayAsync(ItemFlow flow, Ref<FlowTargetRegistry> targets);
    RectTransform& FindLayer(const FlowTarget* source, const FlowTarget& target) const;
    float EaseFlow(float share) const;

    BOOST_DESCRIBE_CLASS(ItemFlowAnimation, (Component),
                         (itemPrefab, flowSourceElementId, flowTargetElementId, appearDuration, flowDelay,
                          startFlowDuration, flowDuration, flowOvershoot, bend, flowTweenEase, targetTweenDuration,
                          targetTweenMinDuration, targetScaleOnComplete, targetScaleTweenEase, overrideItemsParent),
                         (), ())
};

/// Hands the flights of a view model's event to the animation beside it.
class ItemFlowAnimationBinder : public Binder
{
public:
    EventSlot<std::shared_ptr<ItemFlowAnimationRequest>> playAnimation;

    static void Mark(Marks<ItemFlowAnimationBinder>& marks)
    {
        marks[&ItemFlowAnimationBinder::playAnimation].Main();
        marks.Needs<ItemFlowAnimation>();
    }

protected:
    void DeclareBindings() override;

private:
    BOOST_DESCRIBE_CLASS(ItemFlowAnimationBinder, (Binder), (playAnimation), (), ())
};

} // namespace KV
