/*
 * Finds where a ray or a moving ball first meets one triangle, and which point of a triangle is
 * nearest to a given one. Results count in multiples of `way`, which needn't have length 1.
 * SweepBall settles a ball that starts in touch first, then tries the plane of the face, and asks
 * the edges and corners only when the ball doesn't land inside the face. Those narrow one shared
 * reach, so the earliest touch remains.
 */
#include "engine/physics/internal/TriangleSweep.h"

namespace Engine
{

namespace
{

using Precise = Vector3<double>;

// The height of `point` over the plane doesn't matter, as it adds nothing along `cross`. Points
// exactly on an edge count as over.
bool IsOver(const Triangle& triangle, Vec3 cross, Vec3 point)
{
    return Dot(Cross(triangle.B - triangle.A, point - triangle.A), cross) >= 0 &&
           Dot(Cross(triangle.C - triangle.B, point - triangle.B), cross) >= 0 &&
           Dot(Cross(triangle.A - triangle.C, point - triangle.C), cross) >= 0;
}

/// The first t at which a·t² + 2·b·t + c is 0, or a negative number. A float as all shares are: of two equal ones,
/// neither may seem nearer because it was asked first.
float FirstRoot(double a, double b, double c)
{
    // With 2·b as the middle factor the discriminant is b² - a·c. A ball of radius 3 coming
    // head-on from 5 away, 1 for each t, has a = 1, b = -5, c = 16: the root of 9 is 3, so t = 5 -
    // 3 = 2.
    const double root = b * b - a * c;
    return a <= 0 || root < 0 ? -1 : static_cast<float>((-b - std::sqrt(root)) / a);
}

/// The edge as a rod with the ball's radius.
void MeetEdge(Vec3 start, Vec3 end, Vec3 center, float radius, Vec3 way, float& reach, std::optional<Vec3>& point)
{
    const Precise edge = Precise(end) - Precise(start), offset = Precise(center) - Precise(start), move(way);
    const double length2 = Dot(edge, edge), along = Dot(edge, move), side = Dot(edge, offset);
    // All three terms are multiplied by length2 to save divisions. An edge without length gives a
    // = 0 and so returns before `share` divides by it.
    const float t = FirstRoot(length2 * Dot(move, move) - along * along, length2 * Dot(offset, move) - side * along,
                              length2 * (Dot(offset, offset) - double(radius) * radius) - side * side);
    if (t < 0 || t > reach) return;
    const double share = (side + t * along) / length2;
    // The rod ends with the edge; beyond its ends MeetCorner decides.
    if (share < 0 || share > 1) return;
    reach = t;
    point = start + Vec3(edge * share);
}

void MeetCorner(Vec3 corner, Vec3 center, float radius, Vec3 way, float& reach, std::optional<Vec3>& point)
{
    const Precise offset = Precise(center) - Precise(corner), move(way);
    const float t = FirstRoot(Dot(move, move), Dot(offset, move), Dot(offset, offset) - double(radius) * radius);
    if (t < 0 || t > reach) return;
    reach = t;
    point = corner;
}

} // namespace

Vec3 ClosestPoint(const Triangle& triangle, Vec3 point)
{
    // Rules out corners and edges in turn; what remains lies over the face, where va, vb and vc
    // weigh A, B and C. For A (0,0,0), B (4,0,0), C (0,4,0) and point (1,1,5) they are 128, 64 and
    // 64, which gives (1,1,0).
    const Vec3 ab = triangle.B - triangle.A, ac = triangle.C - triangle.A, ap = point - triangle.A;
    const float d1 = Dot(ab, ap), d2 = Dot(ac, ap);
    if (d1 <= 0 && d2 <= 0) return triangle.A;
    const Vec3 bp = point - triangle.B;
    const float d3 = Dot(ab, bp), d4 = Dot(ac, bp);
    if (d3 >= 0 && d4 <= d3) return triangle.B;
    const float vc = d1 * d4 - d3 * d2;
    if (vc <= 0 && d1 >= 0 && d3 <= 0) return triangle.A + ab * (d1 / (d1 - d3));
    const Vec3 cp = point - triangle.C;
    const float d5 = Dot(ab, cp), d6 = Dot(ac, cp);
    if (d6 >= 0 && d5 <= d6) return triangle.C;
    const float vb = d5 * d2 - d1 * d6;
    if (vb <= 0 && d2 >= 0 && d6 <= 0) return triangle.A + ac * (d2 / (d2 - d6));
    const float va = d3 * d6 - d5 * d4;
    if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0)
        return triangle.B + (triangle.C - triangle.B) * ((d4 - d3) / ((d4 - d3) + (d5 - d6)));
    const float scale = 1 / (va + vb + vc);
    return triangle.A + ab * (vb * scale) + ac * (vc * scale);
}

std::optional<Touch> CastRay(const Triangle& triangle, Vec3 from, Vec3 way, float reach)
{
    const Vec3 cross = triangle.Outwards();
    const float approach = Dot(way, cross);
    // Also drops triangles without area, whose `cross` is zero, so the division below is by a
    // negative number.
    if (approach >= 0) return {};
    const float share = Dot(triangle.A - from, cross) / approach;
    // Negated so that a NaN share misses too.
    if (!(share >= 0 && share <= reach)) return {};
    const Vec3 point = from + way * share;
    if (!IsOver(triangle, cross, point)) return {};
    return Touch{share, point, NormalizeOrZero(cross)};
}

std::optional<Touch> SweepBall(const Triangle& triangle, Vec3 center, float radius, Vec3 way, float reach)
{
    const Vec3 cross = triangle.Outwards();
    const float area = Length(cross);
    if (area <= 0) return {};
    const Vec3 normal = cross / area;
    const float approach = Dot(way, normal), height = Dot(center - triangle.A, normal);
    const float sliding = SlidingSlope * Length(way);
    if (approach >= 0 || height < -radius) return {};

    // The center is behind the plane but part of the ball still sticks out. Only the face can push
    // it back then, not the edges.
    if (height < 0)
    {
        if (approach > -sliding || !IsOver(triangle, cross, center)) return {};
        return Touch{0, center - normal * height, normal};
    }
    if (height <= radius)
    {
        const Vec3 nearest = ClosestPoint(triangle, center), out = center - nearest;
        const float distance = Length(out);
        if (distance <= radius)
        {
            // With the center almost on the triangle, `out` has no usable direction, so the normal
            // stands in.
            const Vec3 back = distance > 1e-6f ? out / distance : normal;
            if (Dot(way, back) > -sliding) return {};
            return Touch{0, nearest, back};
        }
    }

    // When the ball reaches the plane: height 5, radius 1 and approach -2 give 2. No edge or
    // corner can be met earlier, as they lie in that plane. A negative share means that the ball
    // already cuts the plane beside the triangle.
    const float share = (radius - height) / approach;
    if (share > reach) return {};
    if (share >= 0)
    {
        const Vec3 point = center + way * share - normal * radius;
        if (IsOver(triangle, cross, point)) return Touch{share, point, normal};
    }

    float first = reach;
    std::optional<Vec3> point;
    MeetEdge(triangle.A, triangle.B, center, radius, way, first, point);
    MeetEdge(triangle.B, triangle.C, center, radius, way, first, point);
    MeetEdge(triangle.C, triangle.A, center, radius, way, first, point);
    MeetCorner(triangle.A, center, radius, way, first, point);
    MeetCorner(triangle.B, center, radius, way, first, point);
    MeetCorner(triangle.C, center, radius, way, first, point);
    if (!point) return {};
    return Touch{first, *point, NormalizeOrZero(center + way * first - *point)};
}

} // namespace Engine
