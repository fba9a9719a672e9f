/*
 * Works out a particle's number from a range and its optional curves, and reads the two short
 * written forms of such a range.
 */
#include "engine/render/particles/ParticleValue.h"

#include "engine/core/Math.h"
#include "engine/data/Json.h"

#include <boost/json/array.hpp>
#include <boost/json/value.hpp>

namespace Engine
{

float ParticleValue::Evaluate(float time, float place) const
{
    if (IsConstant()) return From + (To - From) * place;
    const float factor = Curve.Keys.empty() ? 1 : Curve.Evaluate(time);
    // Without its own curve `To` takes the same factor: with From 2, To 4, a factor of 0.5 and
    // place 0.5, the ends are 1 and 2 and the result 1.5.
    const float factorOfTo = CurveOfTo.Keys.empty() ? factor : CurveOfTo.Evaluate(time);
    return LerpUnclamped(From * factor, To * factorOfTo, place);
}

ParticleValue ParticleValue::Scaled(float factor) const
{
    ParticleValue scaled = *this;
    scaled.From *= factor;
    scaled.To *= factor;
    return scaled;
}

void ParticleValue::Mark(Marks<ParticleValue>& marks)
{
    marks.Short([](const JsonValue& from, ParticleValue& to) {
        if (from.is_number())
        {
            to = ReadTree<float>(from, Json::Authored);
            return true;
        }
        const auto* ends = from.if_array();
        // Anything but a number or a pair is refused with `to` left as it was.
        if (!ends || ends->size() != 2) return false;
        to = {ReadTree<float>(ends->at(0), Json::Authored), ReadTree<float>(ends->at(1), Json::Authored)};
        return true;
    });
}

} // namespace Engine
