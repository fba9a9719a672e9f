#pragma once

#include "engine/ui/CanvasMesh.h"
#include "engine/ui/CanvasWalk.h"

#include <memory>
#include <vector>

namespace Engine
{

class CanvasBatch;

/// Turns the elements of a walk into batches of triangles, and leaves those alone in which everything looks and lies as
/// it did in the last frame.
class CanvasPainter
{
public:
    /// In the order of drawing.
    const std::vector<std::shared_ptr<CanvasBatch>>& Paint(const CanvasWalk& walk);

private:
    struct Piece
    {
        int Graphic = 0; // its id
        int Edition = 0;
        std::uint32_t Place = 0; // version of its transform
        float Alpha = 1;

        bool operator==(const Piece&) const = default;
    };

    struct Source
    {
        const CanvasMesh* Mesh;
        const Matrix4* Place;
    };

    struct Group
    {
        std::vector<Piece> Pieces;
        std::vector<Source> Sources; // of the pieces, for this frame
        std::shared_ptr<Texture> Picture;
        std::shared_ptr<Material> Look;
        bool IsPlain = false; // it holds large boxes, so no picture may join
        CanvasClip Clip;
        std::shared_ptr<CanvasBatch> Batch;
    };

    Group& GroupFor(const CanvasMesh& mesh, const CanvasClip& clip, bool isLarge);
    static bool LooksAlike(const Group& a, const Group& b);
    void Fill(Group& group, const Matrix4& toSheet);

    std::vector<Group> groups, previous; // kept for their memory
    std::size_t count = 0;
    std::size_t previousCount = 0; // 0 after an error, which leaves groups unfinished
    std::vector<std::shared_ptr<CanvasBatch>> batches;
    std::vector<CanvasVertex> vertices;
    std::vector<std::uint32_t> triangles;
};

} // namespace Engine
