/*
 * Builds a camera's world-to-clip matrix with the six planes around what it sees, and tests boxes
 * against those planes.
 */
#include "engine/render/CameraView.h"

namespace Engine
{

CameraView CameraView::From(Vec3 position, Quaternion rotation, const Matrix4& projection, bool isParallel)
{
    CameraView view{position, rotation, projection};
    const Quaternion back = Inverse(rotation);
    view.ViewProjection = projection * PlacementMatrix(back * -position, back);
    view.IsParallel = isParallel;

    const Matrix4 rows = Transpose(view.ViewProjection);
    // From -w <= x, y, z <= w in clip space; inside is positive. Division by the normal's length
    // makes w a distance.
    const Vec4 planes[] = {rows[3] + rows[2], rows[3] - rows[2], rows[3] + rows[0],
                           rows[3] - rows[0], rows[3] + rows[1], rows[3] - rows[1]};
    for (std::size_t i = 0; i < 6; i++)
        view.Planes[i] = planes[i] / Length(planes[i].XYZ());
    return view;
}

bool CameraView::Sees(const Box& box) const
{
    for (const Vec4& plane : Planes)
    {
        // If even the corner furthest along the normal is outside, the whole box is. A box outside
        // near a corner of the view may still pass.
        const Vec3 furthest(plane.x > 0 ? box.Max.x : box.Min.x, plane.y > 0 ? box.Max.y : box.Min.y,
                            plane.z > 0 ? box.Max.z : box.Min.z);
        if (Dot(plane.XYZ(), furthest) + plane.w < 0) return false;
    }
    return true;
}

} // namespace Engine
