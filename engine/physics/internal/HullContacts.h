#pragma once

#include "engine/physics/internal/BulletTypes.h"

#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include <BulletCollision/NarrowPhaseCollision/btPolyhedralContactClipping.h>

namespace Engine
{

/// Contacts of two pieces with few edges, such as crates and the boxes that debris is made of. It looks along all
/// directions that could part them, the last one first: for such pieces several times faster than the general search.
class HullContacts final : public btCollisionAlgorithm
{
public:
    /// Memory for the work on one pair, shared by all pairs of a world.
    struct Scratch
    {
        btAlignedObjectArray<btVector3> CornersOfA, CornersOfB; // each in the other one's space
        btVertexArray Polygon, Clipped;
    };

    /// False when the pair has too many edges, or isn't made of flat sides.
    static bool CanServe(const btCollisionShape& a, const btCollisionShape& b);

    HullContacts(btDispatcher& dispatcher, Scratch& scratch, PointCompleter complete);
    ~HullContacts() override;

    void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo&,
                          btManifoldResult* result) override;

    btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                   btManifoldResult*) override
    {
        return 1;
    }

    void getAllContactManifolds(btManifoldArray& all) override;

private:
    class Meeting;

    void FindContacts(const Meeting& meeting, btManifoldResult& result);

    Scratch& scratch;
    PointCompleter complete;
    btPersistentManifold* manifold = nullptr;
    RelativePose lastPose;
    int lastDirection = 0; // along which they were farthest apart
};

} // namespace Engine
