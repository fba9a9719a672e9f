/*
 * Builds a plain-text manual from type descriptions, so it follows the types without being written
 * by hand. DescribeType makes one line per member out of its kind, limits and initial value, then
 * one per action. DescribeKind calls itself for elements and goes through DescribePointer for
 * pointers. DescribedTypes gathers the types worth describing by walking from the registered ones
 * through their members.
 */
#include "engine/data/Manual.h"

#include "engine/data/Json.h"
#include "engine/data/TypeRegistry.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

namespace Engine
{

namespace
{

// Declared early because DescribePointer and DescribeKind call each other.
std::string DescribeKind(const TypeInfo& type);

template <class Items, class Name>
std::string Join(const Items& items, Name name)
{
    std::vector<std::string> names;
    for (const auto& item : items)
        names.emplace_back(name(item));
    return fmt::format("{}", fmt::join(names, ", "));
}

std::string DescribePointer(const TypeInfo& type)
{
    const TypeInfo& declared = type.Element();
    if (type.Holder().IsAsset) return fmt::format("path of a {}, or its members", declared.Name());
    const auto kinds = TypeRegistry::Current().Derived(declared);
    // An abstract type gets the list even when it has a single kind, as it can't be made itself.
    const bool hasChoice = declared.IsAbstract() || kinds.size() > 1;
    return hasChoice ? "one of " + Join(kinds, [](const TypeInfo* kind) { return kind->Name(); })
                     : DescribeKind(declared);
}

// Records are given by name and not unfolded, so a record that contains itself doesn't recurse
// without end.
std::string DescribeKind(const TypeInfo& type)
{
    switch (type.Kind())
    {
    case TypeKind::Bool:
        return "true or false";
    case TypeKind::Integer:
        return "whole number";
    case TypeKind::Float:
        return "number";
    case TypeKind::Text:
        return "text";
    case TypeKind::Enum:
        return Join(type.Values(), [](const EnumValue& value) { return value.Name; });
    case TypeKind::Optional:
        return DescribeKind(type.Element()) + ", or null";
    case TypeKind::List:
        return "list of: " + DescribeKind(type.Element());
    case TypeKind::Map:
        return fmt::format("entries of {}: {}", DescribeKind(type.Map().KeyOf()), DescribeKind(type.Element()));
    case TypeKind::Pointer:
        return DescribePointer(type);
    case TypeKind::Reference:
        return fmt::format("path of an object with a {}", type.Element().Name());
    case TypeKind::Tuple:
        return "[" + Join(type.Members(), [](const Member& m) { return DescribeKind(m.Type()); }) + "]";
    case TypeKind::Record:
        // Tested before the row form: a record with an element, as Marks::Names sets up, is
        // written as the path of that resource.
        if (type.HasElement()) return fmt::format("path of a {}", type.Element().Name());
        if (type.IsRow()) return "[" + Join(type.Members(), [](const Member& m) { return m.Name; }) + "]";
        return std::string(type.Name());
    default:
        return std::string(type.Name());
    }
}

std::string DescribeLimits(const Member& member)
{
    std::string text;
    // Tests whether a limit is set, not its value, so a limit of 0 counts. Range(0.5, 2.5) gives
    // ", 0.5 to 2.5" and AtLeast(0.5) gives ", 0.5 or more".
    if (member.Least && member.Most)
        text = fmt::format(", {} to {}", *member.Least, *member.Most);
    else if (member.Least)
        text = fmt::format(", {} or more", *member.Least);
    if (member.IsRequired) text += ", required";
    if (member.IsMain) text += ", also as the plain value of the whole";
    return text;
}

std::string InitialValue(const Member& member, const void* fresh)
{
    // A required member must be written anyway, so its initial value would be of no use to an
    // author.
    if (!fresh || member.IsRequired) return {};
    try
    {
        const std::string value = WriteJson(Json::Authored, member.Type(), member.Address(fresh));
        // An empty object tells the reader nothing, so it is treated like no initial value.
        return value == "{}" ? "" : value;
    }
    catch (const InvalidOperationError&)
    {
        // A value that can't be written costs the manual this one detail, not the whole text.
        return {};
    }
}

/// Adds the type itself, if it is a record that is written member by member, and those in it.
void AddRecords(const TypeInfo& type, std::vector<const TypeInfo*>& found)
{
    // A type with its own JSON form isn't written member by member, so neither it nor what lies
    // inside is added.
    if (type.Kind() == TypeKind::Bindable || type.Form().Read || type.Form().ReadShort) return;
    if (type.Kind() == TypeKind::Record)
    {
        // Stops both duplicates and endless recursion. The record is added before its members are
        // visited, so one that contains itself is found here the second time.
        if (std::ranges::find(found, &type) != found.end()) return;
        found.push_back(&type);
    }
    if (type.Kind() == TypeKind::Map) AddRecords(type.Map().KeyOf(), found);
    if (type.HasElement()) AddRecords(type.Element(), found);
    for (const Member& member : type.Members())
        AddRecords(member.Type(), found);
}

} // namespace

std::string DescribeType(const TypeInfo& type)
{
    std::string text = fmt::format("{}\n", type.Name());
    std::size_t width = 0;
    for (const Member& member : type.Members())
        width = std::max(width, member.Key.size());

    // Must live through the loop, since InitialValue reads the members inside it.
    const std::shared_ptr<void> fresh = type.Make();
    for (const Member& member : type.Members())
    {
        if (member.Type().Kind() == TypeKind::Bindable) continue;
        const std::string initial = InitialValue(member, fresh.get());
        // The inner braces take `width` as the padding of the key. A whole number that starts as 1
        // reads "count  whole number; at first 1".
        text += fmt::format("    {:{}}  {}{}{}{}\n", member.AuthoredKey(), width, DescribeKind(member.Type()),
                            DescribeLimits(member), initial.empty() ? "" : "; at first ", initial);
    }
    for (const Action& action : type.Actions())
        text += fmt::format("    {}({})\n", action.Name, action.ArgumentOf ? DescribeKind(action.ArgumentOf()) : "");
    return text;
}

std::vector<const TypeInfo*> DescribedTypes(const TypeRegistry& types)
{
    std::vector<const TypeInfo*> found = types.All();
    // Walks the registry and not `found`, which grows meanwhile. Registered records already stand
    // in `found`, so AddRecords turns back at them, and their members are reached when this loop
    // comes to them.
    for (const TypeInfo* type : types.All())
        for (const Member& member : type->Members())
            AddRecords(member.Type(), found);
    return found;
}

} // namespace Engine
