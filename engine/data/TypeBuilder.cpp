/*
 * Fills the member and action tables of a TypeInfo. Bases have to be added before the type's own
 * members and actions, because a later entry replaces an earlier one of the same name.
 */
#include "engine/data/TypeOf.h"

namespace Engine
{

void TypeBuilder::AddBase(const TypeInfo& base, std::size_t offset)
{
    type.bases.push_back(&base);
    type.needs.insert(type.needs.end(), base.needs.begin(), base.needs.end());
    for (Member member : base.Members())
    {
        // Offsets count from the start of the derived object: a member at 8 in a base at 16 ends
        // up at 24.
        member.Offset += offset;
        type.members.push_back(std::move(member));
    }
    for (Action action : base.Actions())
    {
        action.Offset += offset;
        type.actions.push_back(action);
    }
}

void TypeBuilder::AddMember(std::string_view name, std::size_t offset, const TypeInfo& (*typeOf)())
{
    std::erase_if(type.members, [&](const Member& hidden) { return hidden.Name == name; });
    type.members.push_back({.Name = name, .Key = name, .Offset = offset, .TypeOf = typeOf});
}

void TypeBuilder::AddAction(Action action)
{
    std::erase_if(type.actions, [&](const Action& overridden) { return overridden.Name == action.Name; });
    type.actions.push_back(action);
}

} // namespace Engine
