/*
 * Reads integer amounts from a tree and brings 64-bit sums back into the range of int.
 */
#include "game/core/save/migrations/TreeTools.h"

#include <algorithm>
#include <limits>

using namespace Engine;

namespace KV
{

int ReadAmount(const boost::json::object& parent, std::string_view key)
{
    const JsonValue* value = parent.if_contains(key);
    // Both integer kinds pass, so a number too large for int64 isn't mistaken for 0.
    return value && (value->is_int64() || value->is_uint64()) ? ReadTree<int>(*value, Json::Plain) : 0;
}

int LimitedAmount(std::int64_t sum)
{
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<std::int64_t>(sum, Limits::min(), Limits::max()));
}

} // namespace KV
