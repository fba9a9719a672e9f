/*
 * Shifts the vertices of a finished canvas mesh, leaving the element's own rectangle alone.
 */
#include "game/hud/widgets/MeshEffects.h"

#include "engine/scene/SceneObject.h"

namespace KV
{

void SpritePivotOffset::Edit(CanvasMesh& mesh)
{
    const Image* image = Get<Image>();
    if (!image || !image->Sprite) return;
    // The distance from pivot to middle, in the picture's size: a pivot at the bottom edge, y = 0,
    // lifts a picture of height 100 by 50.
    const Vec3 move(image->PictureRect().Size() * (Vec2(0.5f) - image->Sprite->Pivot), 0);
    for (CanvasVertex& vertex : mesh.Vertices)
        vertex.Position += move;
}

void Skew::Edit(CanvasMesh& mesh)
{
    for (CanvasVertex& vertex : mesh.Vertices)
    {
        vertex.Position.x += vertex.Position.y * skew.x;
        vertex.Position.y += vertex.Position.x * skew.y;
    }
}

} // namespace KV
