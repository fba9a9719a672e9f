/*
 * Finds the processor for a restriction by its dynamic type and lets it decide; a list is put
 * through the same lookup entry by entry.
 */
#include "game/core/restrictions/RestrictionsProcessor.h"

#include "engine/core/Errors.h"
#include "game/core/FullTypeName.h"

#include <algorithm>

namespace KV
{

void ThrowWrongRestriction(const std::type_info& expected)
{
    throw InvalidOperationError("Restriction is not of type " + FullTypeName(expected));
}

RestrictionsProcessor::RestrictionsProcessor(All<IRestrictionProcessor> processors)
{
    // Only addresses are kept, so the processors must outlive this object.
    for (IRestrictionProcessor& processor : processors)
        processorsCache[processor.RestrictionType()] = &processor;
}

bool RestrictionsProcessor::IsPassed(const Restrictions& restrictions) const
{
    return std::ranges::all_of(restrictions, [this](const auto& restriction) { return IsPassed(restriction.get()); });
}

bool RestrictionsProcessor::IsPassed(const IRestriction* restriction) const
{
    // Must come before typeid, which throws std::bad_typeid for a dereferenced null pointer.
    if (!restriction) return true;
    // The match is exact: a class derived from a known one needs its own processor.
    const auto found = processorsCache.find(typeid(*restriction));
    if (found == processorsCache.end())
        throw InvalidOperationError("No processor found for restriction of type " + FullTypeName(typeid(*restriction)));
    return found->second->IsPassed(restriction);
}

} // namespace KV
