#pragma once

#include "engine/physics/internal/HullOnMesh.h"
#include "engine/physics/internal/MeshShape.h"

#include <vector>

namespace Engine
{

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
            bool Edge = false; // or a corner: `Offset` means nothing
        };

        struct Point
        {
            int Plane;
            float Gap;
            Vec3 OnBall; // in the mesh's space, like everything here
        };

        struct Face
        {
            int Plane;
            Triangle Corners;
        };

        std::vector<Plane> Planes; // these three for balls
        std::vector<Point> Points;
        std::vector<Face> Faces;
        HullOnMesh Hull;
        std::vector<MeshTouch> Touches;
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
    /// The touches of one direction, kept from step to step so that the solver finds its old answers.
    struct Kept
    {
        btPersistentManifold* Manifold;
        Vec3 Normal{0};
        bool Used = false;
    };

    void FindBallContacts(const MeshShape& mesh, Vec3 center, float radius);
    int PlaneOf(Vec3 normal, float offset);
    void DropFalseDepths(Vec3 center, float radius);
    bool IsOverPlane(int plane, Vec3 point) const;
    void Publish(const btCollisionObjectWrapper& piece, const btCollisionObjectWrapper& mesh);
    void Publish(std::span<const MeshTouch> group, const btCollisionObjectWrapper& piece,
                 const btCollisionObjectWrapper& mesh);
    Kept& Keep(Vec3 normal, const btCollisionObjectWrapper& piece, const btCollisionObjectWrapper& mesh);

    Scratch& scratch;
    PointCompleter complete;
    std::vector<Kept> kept;
    RelativePose lastPose;
};

} // namespace Engine
