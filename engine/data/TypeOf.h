#pragma once

#include "engine/data/CoreTypes.h"
#include "engine/data/Marks.h"

namespace Engine
{

/// The table of T: a described class or enum, or anything made of them, of numbers, texts, lists, maps and pointers.
template <class T>
const TypeInfo& TypeOf();

std::string EnumName(const TypeInfo& type, std::int64_t value);
std::string EnumText(const TypeInfo& type, std::int64_t value);
std::optional<std::int64_t> ParseEnum(const TypeInfo& type, std::string_view text);

/// The declared name; of a value without one, its number.
template <class T>
std::string EnumName(T value)
{
    return EnumName(TypeOf<T>(), static_cast<std::int64_t>(value));
}

/// The text marked for people or analytics; without one, the name.
template <class T>
std::string EnumText(T value)
{
    return EnumText(TypeOf<T>(), static_cast<std::int64_t>(value));
}

/// Reads what EnumName writes.
template <class T>
std::optional<T> ParseEnum(std::string_view text)
{
    const std::optional<std::int64_t> value = ParseEnum(TypeOf<T>(), text);
    return value ? std::optional(static_cast<T>(*value)) : std::nullopt;
}

/// The value, or the nearest one within the limits that are marked for the member: for what comes from outside.
///
///     config.TargetWinRate = Limited(&PvpConfig::TargetWinRate, document.TargetWinRate);
template <class T, class Value>
Value Limited(Value T::* member, std::type_identity_t<Value> value)
{
    const Member& limits = TypeOf<T>().MemberAt(Marks<T>::OffsetOf(member));
    if (limits.Least && static_cast<double>(value) < *limits.Least) return static_cast<Value>(*limits.Least);
    if (limits.Most && static_cast<double>(value) > *limits.Most) return static_cast<Value>(*limits.Most);
    return value;
}

} // namespace Engine

#include "engine/data/TypeBuilder.h"
