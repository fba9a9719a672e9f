#pragma once

#include "engine/inject/All.h"
#include "game/core/restrictions/RestrictionProcessor.h"

#include <typeindex>
#include <unordered_map>

namespace KV
{

/// Tells whether a feature may be used: when all of its restrictions pass.
class RestrictionsProcessor
{
public:
    explicit RestrictionsProcessor(All<IRestrictionProcessor> processors);

    /// True for an empty list. It ends at the first restriction that fails.
    bool IsPassed(const Restrictions& restrictions) const;

    /// True when there is none. A class without a processor of its own is an InvalidOperationError.
    bool IsPassed(const IRestriction* restriction) const;

private:
    /// Some restrictions are asked in every frame. A class has one name in the program, so its letters needn't be read.
    struct HashByPlace
    {
        std::size_t operator()(std::type_index type) const { return std::hash<const void*>()(type.name()); }
    };

    std::unordered_map<std::type_index, IRestrictionProcessor*, HashByPlace> processorsCache;
};

} // namespace KV
