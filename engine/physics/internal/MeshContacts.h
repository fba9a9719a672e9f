#pragma once

#include "engine/physics/internal/MeshShape.h"

#include <vector>

namespace Engine
{

/// Fills in what a new contact point has from the two colliders: friction, bounce, how hard it pushes.
using PointCompleter = void (*)(btManifoldPoint& point, const btCollisionObjectWrapper& a,
                                const btCollisionObjectWrapper& b);

/// Contacts of balls, boxes and hulls with meshes. Whatever rectangles a plane is made of, a piece meets it as one: it
/// rolls, slides and rests as on a single flat box, and no inner edge gets in its way.
class MeshContacts final : public btCollisionAlgorithm
{
public:
    /// Memory for the work on one pair, shared by all pairs of a world.
    struct Scratch
    {
        struct Plane
        {
            Vec3 Normal;
            float Offset = 0;
            float Gap = 0;     // of its deepest point
            bool Edge = false; // a ball against an edge or a corner: `Offset` means nothing
        };

        struct Point
        {
            int Plane;
            float Gap;
            Vec3 OnPiece; // in the mesh's space, like everything here
        };

        struct Face
        {
            int Plane;
            Triangle Corners;
        };

        std::vector<Plane> Planes;
        std::vector<Point> Points;
        std::vector<Face> Faces;
        std::vector<Vec3> Side, Polygon, Clipped;
    };

    MeshContacts(btDispatcher& dispatcher, Scratch& scratch, PointCompleter complete);
    ~MeshContacts() override;

    void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo&,
                          btManifoldResult*) override;

    btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                   btManifoldResult*) override
    {
        return 1;
    }

    void getAllContactManifolds(btManifoldArray& all) override;

private:
    /// The points of one plane, kept from step to step so that the solver finds its old answers.
    struct Kept
    {
        btPersistentManifold* Manifold;
        Vec3 Normal;
        float Offset;
        bool Used;
    };

    void FindBallContacts(const MeshShape& mesh, Vec3 center, float radius);
    void FindHullContacts(const MeshShape& mesh, const btConvexPolyhedron& hull, const btTransform& pose);

    /// The side of the piece that looks most against a plane of that normal.
    void FindSideAgainst(Vec3 normal, const btConvexPolyhedron& hull, const btTransform& pose);
    int PlaneOf(Vec3 normal, float offset);
    void Add(int plane, Vec3 onPiece, float gap);
    void DropFalseDepths(float ballRadius, Vec3 ballCenter);
    bool IsOverPlane(int plane, Vec3 point) const;
    void Publish(const btCollisionObjectWrapper& piece, const btCollisionObjectWrapper& mesh);
    Kept& Keep(const Scratch::Plane& plane, const btCollisionObjectWrapper& piece,
               const btCollisionObjectWrapper& mesh);

    Scratch& scratch;
    PointCompleter complete;
    std::vector<Kept> kept;
};

} // namespace Engine
