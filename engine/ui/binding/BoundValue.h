#pragma once

#include "engine/core/Bindable.h"
#include "engine/data/TypeInfo.h"

#include <string>

namespace Engine
{

/// A value that somebody else holds, of a type that is known only now.
struct BoundValue
{
    const TypeInfo* Type = nullptr;
    const void* Address = nullptr;  // null when there is no value
    std::shared_ptr<Living> Object; // what it points to, if that lives

    static BoundValue Of(const AnyVariable& variable, const TypeInfo& type)
    {
        return {&type, variable.Find(), variable.Object()};
    }

    explicit operator bool() const { return Address != nullptr; }

    /// Writes it into a place for a value of that type. Numbers fit each other, a pointer fits one to a base, and
    /// everything that people can read becomes text. False, and nothing written, where it doesn't fit.
    bool CopyTo(const TypeInfo& type, void* to) const;

    /// For people, in the language of the moment.
    std::string ToText() const;

    /// Whether a value of the one type can be had from one of the other.
    static bool Fits(const TypeInfo& from, const TypeInfo& to);
};

} // namespace Engine
