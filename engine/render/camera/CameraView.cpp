/*
 * Builds the matrices and clip planes of one picture, which then serve to tell shaders about the
 * view and to sort out boxes that lie outside it.
 */
#include "engine/render/camera/CameraView.h"

#include "engine/render/shader/ShaderGlobals.h"

namespace Engine
{

CameraView CameraView::From(Vec3 position, Quaternion rotation, const Matrix4& projection, bool isParallel)
{
    CameraView view{position, rotation, projection};
    const Quaternion back = Inverse(rotation);
    // The inverse of the camera's placement: back * (p - position) equals back * p + back *
    // -position.
    view.ViewProjection = projection * PlacementMatrix(back * -position, back);
    view.IsParallel = isParallel;

    const Matrix4 rows = Transpose(view.ViewProjection);
    // A point is inside while -w <= x, y, z <= w in clip space, so each plane is the row of w plus
    // or minus another row.
    const Vec4 planes[] = {rows[3] + rows[2], rows[3] - rows[2], rows[3] + rows[0],
                           rows[3] - rows[0], rows[3] + rows[1], rows[3] - rows[1]};
    for (std::size_t i = 0; i < 6; i++)
        view.Planes[i] = planes[i] / Length(planes[i].XYZ());
    return view;
}

void CameraView::TellShaders() const
{
    static const ShaderId viewProjection("_ViewProjection"), viewer("_Viewer"), right("_ViewRight"), up("_ViewUp"),
        forward("_ViewForward");
    ShaderGlobals& globals = ShaderGlobals::Current();
    globals.Set(viewProjection, ViewProjection);
    // The last number tells shaders which it is: 0 for a direction towards the viewer, 1 for a
    // place.
    globals.Set(viewer, IsParallel ? Vec4(-Forward(), 0) : Vec4(Position, 1));
    // As long as the picture's edges are away from its middle, at distance 1.
    globals.Set(right, Vec4(Rotation * Axis::Right, 1 / Projection[0].x));
    globals.Set(up, Vec4(Rotation * Axis::Up, 1 / Projection[1].y));
    globals.Set(forward, Vec4(Forward(), 0));
}

bool CameraView::Sees(const Box& box) const
{
    for (const Vec4& plane : Planes)
    {
        // The corner furthest along the plane's normal; if even that is outside, the whole box is.
        const Vec3 furthest(plane.x > 0 ? box.Max.x : box.Min.x, plane.y > 0 ? box.Max.y : box.Min.y,
                            plane.z > 0 ? box.Max.z : box.Min.z);
        if (Dot(plane.XYZ(), furthest) + plane.w < 0) return false;
    }
    return true;
}

} // namespace Engine
