/*
 * Pairs a restriction class with the code that judges it. The template reports T as the class it
 * serves, and its public IsPassed checks the object's type before handing a plain reference to
 * IsPassedInternal, so a concrete processor holds nothing but its condition.
 */
#pragma once

#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// Knows when restrictions of one class pass.
class IRestrictionProcessor
{
public:
    virtual ~IRestrictionProcessor() = default;

    virtual const std::type_info& RestrictionType() const = 0;

    virtual bool IsPassed(const IRestriction* restriction) = 0;
};

[[noreturn]] void ThrowWrongRestriction(const std::type_info& expected);

/// Base of all processors: one for each class of restrictions.
template <class T>
class RestrictionProcessor : public IRestrictionProcessor
{
public:
    const std::type_info& RestrictionType() const override { return typeid(T); }

    bool IsPassed(const IRestriction* restriction) override
    {
        // A null pointer fails this cast as well, so it ends in the same error as a foreign class.
        const T* known = dynamic_cast<const T*>(restriction);
        if (!known) ThrowWrongRestriction(typeid(T));
        return IsPassedInternal(*known);
    }

protected:
    virtual bool IsPassedInternal(const T& restriction) = 0;
};

class BoolRestrictionProcessor : public RestrictionProcessor<BoolRestriction>
{
protected:
    bool IsPassedInternal(const BoolRestriction& restriction) override { return restriction.Pass; }
};

} // namespace KV
