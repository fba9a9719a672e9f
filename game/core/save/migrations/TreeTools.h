#pragma once

#include "engine/data/Json.h"

#include <boost/json/array.hpp>
#include <boost/json/object.hpp>
#include <boost/json/value.hpp>
#include <string_view>

namespace KV
{

// The parts of a tree that migrations look at. Null where there is no such member, or it is of another kind.

inline boost::json::object* FindObject(boost::json::object& parent, std::string_view key)
{
    Engine::JsonValue* value = parent.if_contains(key);
    return value ? value->if_object() : nullptr;
}

inline boost::json::array* FindArray(boost::json::object& parent, std::string_view key)
{
    Engine::JsonValue* value = parent.if_contains(key);
    return value ? value->if_array() : nullptr;
}

/// Absent or null.
inline bool IsMissing(const boost::json::object& parent, std::string_view key)
{
    const Engine::JsonValue* value = parent.if_contains(key);
    return !value || value->is_null();
}

/// 0 for anything but an integer: 3.0 and "3" are none. Throws for one beyond 32 bits.
int ReadAmount(const boost::json::object& parent, std::string_view key);

/// A sum of amounts, which stops at the largest one that can be stored.
int LimitedAmount(std::int64_t sum);

} // namespace KV
