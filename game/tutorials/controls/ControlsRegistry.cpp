/*
 * Matches standing effects with the controls in play, whichever of the two comes first. Apply
 * stores a group and joins it to the controls already there, and Add joins a new control to the
 * stored groups. Both go through Join, which keeps the effect's Subscription in Members. An effect
 * ends when that Subscription is dropped, by Remove for one control or by the end of Apply's own
 * subscription for all.
 */
#include "game/tutorials/controls/ControlsRegistry.h"

#include "engine/host/Application.h"
#include "game/tutorials/controls/GenericControl.h"

#include <algorithm>

namespace KV
{

ControlsRegistry& ControlsRegistry::Current()
{
    return Application::Current().Shared<ControlsRegistry>();
}

Subscription ControlsRegistry::Apply(Filter filter, Effect effect)
{
    const auto group = std::make_shared<Group>(std::move(filter), std::move(effect));
    groups.push_back(group);
    for (const Ref<GenericControl>& control : std::vector(controls)) // effects may bring controls and take them away
        if (control) Join(group, *control);
    return Subscription([self = Ref(*this), group] {
        // The group leaves the list first, so a Join set off by an ending effect no longer finds
        // it.
        if (self) std::erase(self->groups, group);
        std::exchange(group->Members, {}).clear();
    });
}

GenericControl* ControlsRegistry::Find(std::string_view id) const
{
    return FindIf([id](const GenericControl& control) { return control.Id() == id; });
}

GenericControl* ControlsRegistry::FindPointedAt() const
{
    return FindIf(&GenericControl::IsPointedAt);
}

bool ControlsRegistry::IsThere(const Ref<GenericControl>& control)
{
    return control && !control->IsHidden();
}

void ControlsRegistry::Add(GenericControl& control)
{
    controls.emplace_back(control);
    for (const auto& group : std::vector(groups))
        Join(group, control);
}

void ControlsRegistry::Remove(GenericControl& control)
{
    std::erase(controls, Ref(control));
    for (const auto& group : std::vector(groups))
    {
        const auto member =
            std::ranges::find(group->Members, Ref(control), [](const auto& each) { return each.first; });
        if (member == group->Members.end()) continue;
        // Held here until the entry is erased, so the effect ends only once Members is whole
        // again.
        const Subscription ended = std::move(member->second);
        group->Members.erase(member);
    }
}

void ControlsRegistry::Join(const std::shared_ptr<Group>& group, GenericControl& control)
{
    // Callers walk copies, so an earlier effect of the same pass may already have removed this
    // control or ended this group.
    const bool isThere =
        std::ranges::find(groups, group) != groups.end() && std::ranges::find(controls, Ref(control)) != controls.end();
    if (isThere && group->Passes(control.Id())) group->Members.emplace_back(control, group->Effect(control));
}

} // namespace KV
