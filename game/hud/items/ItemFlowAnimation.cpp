/*
 * Lets icons grow in, wait and fly to a target, with one tween for the whole flight. A request's
 * Play calls PlayAsync, which finds the elements by id and builds a Flight; this takes icons from
 * the pool, gives each its own delay and works out scale and position from the elapsed time alone.
 * A landing gives the icon back, reports progress and lets the target pulse. However the tween
 * ends, End gives back the icons still in the air.
 */
#include "game/hud/items/ItemFlowAnimation.h"

#include "engine/async/Combine.h"
#include "engine/core/Random.h"
#include "engine/scene/SceneObject.h"
#include "game/common/pooling/PoolingSystem.h"

#include <algorithm>
#include <limits>

namespace KV
{

namespace
{

constexpr float AllLanded = 1;

// A duration of zero or less is a jump from 0 to 1 at time 0, which also avoids the division. An
// infinite time gives 1.
float ShareOf(float time, float duration)
{
    return duration > 0 ? Clamp01(time / duration) : time < 0 ? 0 : 1;
}

// Runs from 0 to 1 but first goes backwards: with an overshoot of 0.5, t = 0.2 gives 0.04 * (0.3 -
// 0.5) = -0.008.
float InBack(float t, float overshoot)
{
    return t * t * ((overshoot + 1) * t - overshoot);
}

/// From one end to the other, pulled to the left of the way by `bend` in the middle.
Vec2 PointOnBow(Vec2 from, Vec2 to, float bend, float share)
{
    const Vec2 way = NormalizeOrZero(to - from);
    // This is the control point of a quadratic curve, which itself gets only half as far: from (0,
    // 0) to (100, 0) with a bend of -100 it is (50, -100), and the middle of the way is (50, -50).
    // The lerps are unclamped so that a Back ease can pass either end.
    const Vec2 pull = (from + to) / 2 + Vec2(-way.y, way.x) * bend;
    return LerpUnclamped(LerpUnclamped(from, pull, share), LerpUnclamped(pull, to, share), share);
}

} // namespace

void ItemFlowAnimationRequest::Play(ItemFlowAnimation& animation)
{
    if (std::exchange(isHandled, true)) return;
    completion = animation.PlayAsync(flow, targets);
}

void FlowItem::Initialize(std::shared_ptr<Sprite> sprite)
{
    Get<Image>()->Sprite = std::move(sprite);
    GetTransform().SetLocalScale({});
    GetTransform().SetLocalRotation({});
}

void FlowItem::PushToPool()
{
    // An icon that waits in the pool doesn't keep the sprite alive.
    Get<Image>()->Sprite = nullptr;
    GetTransform().SetLocalScale(Vec3(1));
    PoolableBehaviour::PushToPool();
}

/// The icons of one request.
class ItemFlowAnimation::Flight
{
public:
    // The flight is over when either the request's token or the target's activation is cancelled.
    // `this->flow` is needed here, because the parameter of that name has been moved from.
    Flight(ItemFlowAnimation& look, const FlowTarget* source, FlowTarget& target, ItemFlow flow)
        : look(Keep(look)), target(target), layer(look.FindLayer(source, target)), flow(std::move(flow)),
          playback(CancellationSource::Linked({this->flow.Until, target.ActivationToken()}))
    {
        // PlayAsync lets no count below 1 through, so the division holds and `icons.back()`
        // exists. Eight icons over 0.35 seconds start 0.04375 apart, the last at 0.30625.
        const float stagger = std::max(look.startFlowDuration, 0.f) / static_cast<float>(this->flow.Data.Count);
        for (int i = 0; i < this->flow.Data.Count; i++)
            icons.push_back({Spawn(source), stagger * static_cast<float>(i)});
    }

    Token GetToken() const { return playback.GetToken(); }

    double Seconds() const
    {
        return icons.back().Delay + std::max(look->flowDelay, 0.f) + std::max(look->flowDuration, 0.f);
    }

    void Show(float elapsed)
    {
        for (Icon& icon : icons)
        {
            // Asked before each icon, because a landing calls out to others, who may cancel the
            // flight in the middle of the loop.
            if (playback.IsCancelled()) return;
            if (!icon.HasLanded) Move(icon, elapsed - icon.Delay);
        }
        if (!playback.IsCancelled() && elapsed >= icons.back().Delay + look->appearDuration) ReportSpawned();
    }

    void End()
    {
        for (Icon& icon : icons)
            Return(icon);
        ReportSpawned();
    }

private:
    struct Icon
    {
        Ref<FlowItem> Item;
        float Delay;
        std::optional<Vec2> Start = {}; // in the layer, once it has left
        bool HasLanded = false;
    };

    /// Anywhere on the animation's element, or as far from the source as that is from the animation.
    Ref<FlowItem> Spawn(const FlowTarget* source) const
    {
        const RectTransform& area = static_cast<const RectTransform&>(look->GetTransform());
        const Rect room = area.GetRect();
        Random& random = Random::Current();
        Vec3 place = area.ToWorldPoint({random.Range(room.Min.x, room.Max.x), random.Range(room.Min.y, room.Max.y), 0});
        if (source) place += source->GetTransform().Position() - area.Position();
        const Ref<FlowItem> item =
            PoolingSystem::Pool(look->itemPrefab, {.Parent = &layer->Object(), .Position = place});
        if (item) item->Initialize(flow.Data.Sprite);
        return item;
    }

    void Move(Icon& icon, float age)
    {
        // An icon for which the pool gave nothing still ages and lands, so that the progress
        // reaches 1 all the same.
        Transform* shown = icon.Item ? &icon.Item->GetTransform() : nullptr;
        if (shown) shown->SetLocalScale(Vec3(Evaluate(Ease::OutBack, ShareOf(age, look->appearDuration))));
        const float flown = age - std::max(look->flowDelay, 0.f);
        if (flown < 0) return;
        const float share = ShareOf(flown, look->flowDuration);
        if (shown)
        {
            // The start is taken when the icon leaves, but the end is computed anew each time, so
            // the icon follows a target that moves.
            if (!icon.Start) icon.Start = shown->LocalPosition().XY();
            const Vec2 end = layer->ToLocalPoint(target->GetTransform().Position()).XY();
            shown->SetLocalPosition(Vec3(PointOnBow(*icon.Start, end, look->bend, look->EaseFlow(share)), 0));
        }
        // Asks the share before easing, as an eased one may reach or pass 1 on the way.
        if (share == 1) Land(icon);
    }

    void Land(Icon& icon)
    {
        Return(icon);
        landed++;
        if (flow.ProgressChanged)
            flow.ProgressChanged(static_cast<float>(landed) / static_cast<float>(flow.Data.Count));
        // The progress callback may have cancelled the flight, and the target may be gone with it.
        if (!playback.IsCancelled())
            target->OnItemFlow({look->targetScaleOnComplete, look->targetTweenDuration, look->targetTweenMinDuration,
                                look->targetScaleTweenEase});
    }

    static void Return(Icon& icon)
    {
        if (!std::exchange(icon.HasLanded, true) && icon.Item) icon.Item->PushToPool();
    }

    void ReportSpawned()
    {
        // Emptied before the call, so that End can report again without a second call.
        if (const auto spawned = std::exchange(flow.Spawned, nullptr)) spawned();
    }

    std::shared_ptr<ItemFlowAnimation> look;
    Ref<FlowTarget> target;
    Ref<RectTransform> layer;
    ItemFlow flow;
    CancellationSource playback;
    std::vector<Icon> icons;
    int landed = 0;
};

Task<> ItemFlowAnimation::PlayAsync(ItemFlow flow, Ref<FlowTargetRegistry> targets)
{
    flow.Until.ThrowIfCancelled();
    const auto find = [&](const std::string& id, const std::string& own) {
        return targets ? targets->Find(id.empty() ? own : id) : nullptr;
    };
    FlowTarget* target = find(flow.Target, flowTargetElementId);
    if (flow.Data.Count < 1 || !IsActive() || !target)
    {
        // With nothing to fly, both callbacks still come, so whoever counts on them isn't left
        // waiting.
        if (flow.ProgressChanged) flow.ProgressChanged(AllLanded);
        if (flow.Spawned) flow.Spawned();
        co_return;
    }

    const FlowTarget* source = find(flow.Source, flowSourceElementId);
    // The flow is moved away here, so the source has to be looked up before. Without a source the
    // icons appear on the animation's own element.
    const auto flight = std::make_shared<Flight>(*this, source, *target, std::move(flow));
    const auto seconds = static_cast<float>(flight->Seconds());
    // The tween's value is the elapsed time itself, as it runs from 0 to `seconds` in that many
    // seconds.
    const Tween flying = Animate(0.f, seconds, seconds, [flight, seconds](float elapsed) {
        // At the end nobody stays in the air for the sake of a rounding.
        flight->Show(elapsed == seconds ? std::numeric_limits<float>::infinity() : elapsed);
    });
    // The cleanup runs after a cancelled wait as well as after a full flight.
    co_await Finally(flying.Wait(flight->GetToken()), [flight] { flight->End(); });
}

RectTransform& ItemFlowAnimation::FindLayer(const FlowTarget* source, const FlowTarget& target) const
{
    // An explicit parent comes first, then the layer named by a marker on the parent of the
    // source, or of the target if there is no source, and last that parent itself.
    if (overrideItemsParent) return *overrideItemsParent;
    Transform* parent = (source ? *source : target).GetTransform().Parent();
    if (const ItemsFlowParent* marker = parent->Get<ItemsFlowParent>()) parent = &marker->Layer();
    return static_cast<RectTransform&>(*parent);
}

float ItemFlowAnimation::EaseFlow(float share) const
{
    // The Back eases are worked out here because they take the overshoot of this animation; the
    // others go to the engine.
    switch (flowTweenEase)
    {
    case Ease::InBack:
        return InBack(share, flowOvershoot);
    case Ease::OutBack:
        // InBack turned around in both directions, so it passes 1 near the end and then comes
        // back.
        return 1 - InBack(1 - share, flowOvershoot);
    case Ease::InOutBack: {
        const float strength = flowOvershoot * 1.525f;
        // Each half is a Back ease of half the height, and they meet at 0.5.
        return share < 0.5f ? InBack(2 * share, strength) / 2 : 1 - InBack(2 - 2 * share, strength) / 2;
    }
    default:
        return Evaluate(flowTweenEase, share);
    }
}

void ItemFlowAnimationBinder::DeclareBindings()
{
    // The animation can be dereferenced because Mark demands one beside the binder.
    On(playAnimation,
       [this](const std::shared_ptr<ItemFlowAnimationRequest>& request) { request->Play(*Get<ItemFlowAnimation>()); });
}

} // namespace KV
