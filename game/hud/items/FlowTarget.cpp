/*
 * Keeps the list of elements to which icons can fly, and lets an element pulse when one lands. A
 * target enters the list when it is enabled, or on Construct if it is active by then, and leaves
 * it when disabled, which also cancels its activation token.
 */
#include "game/hud/items/FlowTarget.h"

#include "engine/core/Clock.h"

#include <algorithm>
#include <ranges>

namespace KV
{

void FlowTargetRegistry::Register(FlowTarget& target)
{
    if (std::ranges::find(targets, Ref(target)) == targets.end()) targets.emplace_back(target);
}

void FlowTargetRegistry::Unregister(FlowTarget& target)
{
    std::erase(targets, Ref(target));
}

FlowTarget* FlowTargetRegistry::Find(std::string_view id) const
{
    if (id.empty()) return nullptr;
    for (const Ref<FlowTarget>& target : std::views::reverse(targets))
        if (target && target->IsActive() && target->id == id) return target.Get();
    return nullptr;
}

void FlowTarget::Construct(FlowTargetRegistry& targets)
{
    registry = targets;
    if (IsActive()) targets.Register(*this);
}

void FlowTarget::OnCreated()
{
    initialScale = GetTransform().LocalScale();
}

void FlowTarget::OnEnabled()
{
    activation = CancellationSource();
    lastPulse.reset();
    if (registry) registry->Register(*this);
}

void FlowTarget::OnDisabled()
{
    if (registry) registry->Unregister(*this);
    // Stopped before the scale is restored, or the tween could overwrite it.
    pulsing.Cancel();
    GetTransform().SetLocalScale(initialScale);
    activation.Cancel();
}

void FlowTarget::OnItemFlow(const FlowPulse& pulse)
{
    itemFlowed.Raise();
    const double now = Clock::Current().UnscaledNow();
    // The event above is raised even if the pulse is dropped. With the default 0.2 seconds and
    // icons landing at 0, 0.15 and 0.25, the second finds the first pulse running and only the
    // third starts another.
    if (!IsActive() || pulsing.IsActive() || (lastPulse && now - *lastPulse < pulse.Pause)) return;
    lastPulse = now;
    pulsing = Animate(pulse.Scale * initialScale, initialScale, pulse.Seconds,
                      [target = Ref(GetTransform())](Vec3 scale) {
                          if (target) target->SetLocalScale(scale);
                      },
                      {.Easing = pulse.Ease});
}

} // namespace KV
