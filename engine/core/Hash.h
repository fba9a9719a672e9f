#pragma once

#include "engine/core/Vector.h"

#include <cstdint>
#include <functional>
#include <string_view>
#include <tuple>
#include <utility>

namespace Engine
{

/// Hashes keys made of several parts too: pairs, tuples and whole-numbered vectors. A text may be looked up by any kind
/// of text.
///
///     std::unordered_map<IVec3, Anchor, Hash> anchors;
struct Hash
{
    using is_transparent = void;

    std::size_t operator()(std::string_view text) const noexcept { return std::hash<std::string_view>()(text); }

    template <class... Parts>
    std::size_t operator()(const std::tuple<Parts...>& parts) const noexcept
    {
        return std::apply([this](const Parts&... part) { return Mix(part...); }, parts);
    }

    template <class A, class B>
    std::size_t operator()(const std::pair<A, B>& pair) const noexcept
    {
        return Mix(pair.first, pair.second);
    }

    template <std::integral T>
    std::size_t operator()(Vector2<T> v) const noexcept
    {
        return Mix(v.x, v.y);
    }

    template <std::integral T>
    std::size_t operator()(Vector3<T> v) const noexcept
    {
        return Mix(v.x, v.y, v.z);
    }

    template <class T>
        requires(!std::is_convertible_v<const T&, std::string_view>)
    std::size_t operator()(const T& key) const noexcept
    {
        return std::hash<T>()(key);
    }

private:
    template <class... Parts>
    std::size_t Mix(const Parts&... parts) const noexcept
    {
        std::uint64_t mixed = 0;
        ((mixed = (mixed ^ (*this)(parts)) * 0x9E3779B97F4A7C15, mixed ^= mixed >> 32), ...);
        return mixed;
    }
};

} // namespace Engine
