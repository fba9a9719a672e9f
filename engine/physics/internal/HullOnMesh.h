#pragma once

#include "engine/physics/internal/MeshShape.h"

#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include <vector>

namespace Engine
{

/// A place where a piece and a mesh touch, or soon will. All in the mesh's space.
struct MeshTouch
{
    Vec3 Normal; // away from the mesh
    Vec3 OnPiece;
    float Gap; // less than 0 when they overlap
};

/// Finds how a convex piece lies on a mesh: with its corners on faces, and with its sides and edges on outer edges of
/// the mesh. Each touch names the shortest way out. So a crate that has sunk a hair into one step of a stair isn't
/// pushed off the next one, however far it reaches behind that.
class HullOnMesh
{
public:
    /// Of the piece, in one step.
    struct Movement
    {
        Vec3 Way, Turn; // of its middle, and about it
    };

    /// Adds to `touches`. The work's memory is kept for the next call.
    void Find(const MeshShape& mesh, const btConvexPolyhedron& hull, const btTransform& pose, const Movement& movement,
              std::vector<MeshTouch>& touches);

private:
    /// One triangle, or the two of a rectangle.
    struct Face
    {
        Vec3 Normal;
        float Offset;
        int Count;
        Vec3 Corners[4];
        Vec3 Inwards[4]; // from the edge that begins at that corner
    };

    /// A side of the piece.
    struct Side
    {
        Vec3 Normal;
        float Offset;
    };

    /// A corner of the piece near a face.
    struct Meeting
    {
        int Corner, Face;
        float Height; // over the face's plane
        float Beside; // how far outside the face's edges
        float Doubt;  // whether the corner has come through here
    };

    /// Of the mesh, as far as it lies in the piece.
    struct Edge
    {
        const Face& Owner;
        Vec3 Direction, Outwards; // away from the face
        Vec3 Ends[2];
        const Side *Entry, *Exit; // of the piece; null where the edge itself ends
    };

    void CollectFaces(const MeshShape& mesh);
    void AddTriangle(const Triangle& triangle, bool endsPair);

    /// How unlikely it is that the piece has come in against `out`, `depth` deep. Less than 0 outside.
    float Doubt(Vec3 point, Vec3 out, float depth) const;
    static float Beside(const Face& face, Vec3 point);

    void FindCornersOnFaces(std::vector<MeshTouch>& touches);
    bool IsWayOut(const Meeting& meeting) const;

    void FindSidesOnEdges(std::vector<MeshTouch>& touches);
    void MeetEdge(const Face& face, int from, std::vector<MeshTouch>& touches);
    Vec3 FindWayOut(const Edge& edge) const;
    float Lowest(Vec3 up) const; // corner of the piece
    bool IsOuterEdge(const Edge& edge, Vec3 point) const;

    std::vector<Vec3> corners; // of the piece
    std::vector<Side> sides;
    std::vector<Face> faces;
    std::vector<Meeting> meetings;
    Vec3 center;
    Movement movement;
    float thickness = 0; // of the piece, or less: nothing true is deeper
};

} // namespace Engine
