#pragma once

// Descriptions of the types in engine/core that knows no descriptions. Included by TypeOf.h.

#include "engine/core/AnimationCurve.h"
#include "engine/core/Clock.h"
#include "engine/core/Ease.h"
#include "engine/core/Gradient.h"
#include "engine/core/Math.h"
#include "engine/data/Marks.h"

namespace Engine
{

BOOST_DESCRIBE_ENUM(Time, Scaled, Unscaled, Real)
BOOST_DESCRIBE_ENUM(Ease, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic,
                    InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo, InCirc,
                    OutCirc, InOutCirc, InElastic, OutElastic, InOutElastic, InBack, OutBack, InOutBack, InBounce,
                    OutBounce, InOutBounce, Custom)

// In our own files: [1, 0.4, 2]
BOOST_DESCRIBE_STRUCT(Vec2, (), (x, y))
BOOST_DESCRIBE_STRUCT(Vec3, (), (x, y, z))
BOOST_DESCRIBE_STRUCT(Vec4, (), (x, y, z, w))
BOOST_DESCRIBE_STRUCT(IVec2, (), (x, y))
BOOST_DESCRIBE_STRUCT(IVec3, (), (x, y, z))
void Mark(Marks<Vec2>& marks);
void Mark(Marks<Vec3>& marks);
void Mark(Marks<Vec4>& marks);
void Mark(Marks<IVec2>& marks);
void Mark(Marks<IVec3>& marks);

// [x, y, z] in degrees, as FromEuler takes them
BOOST_DESCRIBE_STRUCT(Quaternion, (), (x, y, z, w))
void Mark(Marks<Quaternion>& marks);

BOOST_DESCRIBE_STRUCT(Box, (), (Min, Max))
BOOST_DESCRIBE_STRUCT(Rect, (), (Min, Max))

// "#ff8800", or "#ff880080" when it isn't opaque
BOOST_DESCRIBE_STRUCT(Color, (), (r, g, b, a))
BOOST_DESCRIBE_STRUCT(Color32, (), (r, g, b, a))
void Mark(Marks<Color>& marks);
void Mark(Marks<Color32>& marks);
BOOST_DESCRIBE_STRUCT(ColorKey, (), (Time, Color))
BOOST_DESCRIBE_STRUCT(AlphaKey, (), (Time, Alpha))

// "#ff8800" is one colour, ["#ff8800", "#ff000000"] blends evenly through several, opacity included
BOOST_DESCRIBE_STRUCT(Gradient, (), (ColorKeys, AlphaKeys))
void Mark(Marks<Gradient>& marks);

// 2 is constant, [[0, 1], [1, 0.2]] a straight line. A slope may be "step": the value holds until the next key.
BOOST_DESCRIBE_STRUCT(CurveKey, (), (Time, Value, InTangent, OutTangent))
BOOST_DESCRIBE_STRUCT(AnimationCurve, (), (Keys))
void Mark(Marks<CurveKey>& marks);
void Mark(Marks<AnimationCurve>& marks);

// UtcTime and LocalTime are ISO 8601: "2026-03-29T01:00:00Z", and without the Z for a local time. They are told by
// their calendars, because their header is a heavy one.
struct UtcCalendar;
struct LocalCalendar;
JsonForm FormOfMoment(const UtcCalendar*);
JsonForm FormOfMoment(const LocalCalendar*);

} // namespace Engine
