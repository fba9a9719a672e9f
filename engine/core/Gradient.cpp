/*
 * Evaluates a gradient by mixing the two keys around a time, colour and opacity apart; before the
 * first key and behind the last, that key's value holds.
 */
#include "engine/core/Gradient.h"

namespace Engine
{

namespace
{

template <class Key, class T>
T Blend(const std::vector<Key>& keys, T Key::* value, float time, T otherwise)
{
    if (keys.empty()) return otherwise;
    // The first key later than the time, so two blended keys never share a time.
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::Time);
    if (next == keys.begin()) return keys.front().*value;
    if (next == keys.end()) return keys.back().*value;
    return Lerp(next[-1].*value, (*next).*value, InverseLerp(next[-1].Time, next->Time, time));
}

} // namespace

Gradient Gradient::Between(Color from, Color to)
{
    return {{{0, from}, {1, to}}, {{0, from.a}, {1, to.a}}};
}

Color Gradient::Evaluate(float time) const
{
    Color color = Blend(ColorKeys, &ColorKey::Color, time, Color{1, 1, 1});
    color.a = Blend(AlphaKeys, &AlphaKey::Alpha, time, 1.f);
    return color;
}

} // namespace Engine
