/*
 * Looks up type tables by name or by C++ class and runs the rules tied to them. Registration puts
 * a type into a list, which keeps the order, and into two indexes, one of which takes short and
 * full names alike. Checking an object walks that list and applies the rules of each type that the
 * object is or derives from.
 */
#include "engine/data/TypeRegistry.h"

#include "engine/core/Errors.h"

#include <fmt/format.h>

namespace Engine
{

namespace
{

const TypeRegistry* current = nullptr;

}

const TypeRegistry& TypeRegistry::Current()
{
    if (!current) throw InvalidOperationError("No types are registered: there is no TypeRegistry.");
    return *current;
}

// Registries form a stack through `previous`, so they must end in the reverse order of their
// making; otherwise `current` would be left pointing to a destroyed one.
TypeRegistry::TypeRegistry() : previous(std::exchange(current, this)) {}

TypeRegistry::~TypeRegistry()
{
    current = previous;
}

std::vector<TypeRegistry::Rule>& TypeRegistry::Register(const TypeInfo& type, std::string fullName)
{
    if (byId.contains(type.Id()))
        throw InvalidOperationError(fmt::format("The type {} is registered twice.", type.FullName()));
    if (fullName.empty()) fullName = type.FullName();
    // Both names are checked before anything is stored, so a clash leaves the list and indexes as
    // they were.
    for (const std::string_view name : {type.Name(), std::string_view(fullName)})
        if (const TypeInfo* other = Find(name))
            throw InvalidOperationError(
                fmt::format("Two types are called {}: {} and {}.", name, other->FullName(), fullName));

    type.fullName = std::move(fullName);
    types.push_back(&type);
    byId.emplace(type.Id(), &type);
    byName.emplace(type.Name(), &type);
    byName.emplace(type.FullName(), &type);
    // Makes the empty rule list that Check expects for each type. Later insertions don't move it,
    // so the reference stays good.
    return rules[&type];
}

const TypeInfo* TypeRegistry::Find(std::string_view name) const
{
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

const TypeInfo* TypeRegistry::Find(const std::type_info& id) const
{
    const auto found = byId.find(id);
    return found == byId.end() ? nullptr : found->second;
}

const TypeInfo& TypeRegistry::Get(const std::type_info& id) const
{
    const TypeInfo* found = Find(id);
    if (!found) throw KeyNotFoundError(fmt::format("The type {} is not registered.", DottedName(id)));
    return *found;
}

std::vector<const TypeInfo*> TypeRegistry::Derived(const TypeInfo& base) const
{
    std::vector<const TypeInfo*> derived;
    for (const TypeInfo* type : types)
        if (type->Is(base)) derived.push_back(type);
    return derived;
}

std::vector<std::string> TypeRegistry::Check(const TypeInfo& type, const void* object) const
{
    std::vector<std::string> faults;
    for (const TypeInfo* registered : types)
    {
        const auto offset = type.OffsetOf(*registered);
        if (!offset) continue;
        // A rule casts to its own class, so it gets the address of that part: with an offset of
        // 16, object + 16.
        for (const Rule& rule : rules.at(registered))
            if (std::string fault = rule(static_cast<const std::byte*>(object) + *offset); !fault.empty())
                faults.push_back(std::move(fault));
    }
    return faults;
}

} // namespace Engine
