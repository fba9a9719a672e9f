#pragma once

#include <boost/describe/class.hpp>
#include <cstdint>
#include <initializer_list>

namespace Engine
{

template <class T>
class Marks;

/// A choice among the 32 layers that scene objects can lie on. In files: ["Ground", "Vehicles"].
struct LayerMask
{
    std::uint32_t Bits = ~0u;

    static constexpr LayerMask All() { return {~0u}; }

    static constexpr LayerMask None() { return {0}; }

    static constexpr LayerMask Of(std::initializer_list<int> layers)
    {
        LayerMask mask = None();
        for (const int layer : layers)
            mask.Bits |= 1u << layer;
        return mask;
    }

    constexpr bool Contains(int layer) const { return Bits >> layer & 1; }

    constexpr LayerMask operator|(LayerMask other) const { return {Bits | other.Bits}; }

    bool operator==(const LayerMask&) const = default;
};

BOOST_DESCRIBE_STRUCT(LayerMask, (), (Bits))
void Mark(Marks<LayerMask>& marks);

} // namespace Engine
