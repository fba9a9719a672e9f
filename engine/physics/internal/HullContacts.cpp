/*
 * Finds the contacts of two convex polyhedra by looking for the direction in which they are
 * farthest apart. When the pair's relative pose has changed, processCollision builds a Meeting,
 * which places the corners of both in the scratch memory; FindContacts compares the directions,
 * and Clip turns the best one into contact points. That direction is tried first the next time,
 * since it seldom changes between steps. The scratch memory is shared, so one pair must be
 * finished before the next begins.
 */
#include "engine/physics/internal/HullContacts.h"

#include <algorithm>

namespace Engine
{

namespace
{

const btConvexPolyhedron* PolyhedronOf(const btCollisionShape& shape)
{
    // A polyhedral shape still gives null here until its polyhedral features have been set up.
    if (!shape.isPolyhedral()) return nullptr;
    return static_cast<const btPolyhedralConvexShape&>(shape).getConvexPolyhedron();
}

} // namespace

/// Two pieces as they lie, and all directions that could part them.
class HullContacts::Meeting
{
public:
    /// From B to A, in the world, and how far apart they are along it.
    struct Direction
    {
        btVector3 Normal;
        btScalar Gap;
    };

    // Both polyhedra are used unchecked, so CanServe must hold for the pair. The poses and `bInA`
    // are kept as references and must outlive the meeting.
    Meeting(const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b, const btTransform& bInA,
            HullContacts::Scratch& scratch)
        : a(*PolyhedronOf(*a.getCollisionShape())), b(*PolyhedronOf(*b.getCollisionShape())),
          poseA(a.getWorldTransform()), poseB(b.getWorldTransform()), bInA(bInA), scratch(scratch)
    {
        const auto place = [](const btConvexPolyhedron& hull, const btTransform& pose,
                              btAlignedObjectArray<btVector3>& corners) {
            corners.resizeNoInitialize(hull.m_vertices.size());
            for (int i = 0; i < corners.size(); i++)
                corners[i] = pose * hull.m_vertices[i];
        };
        // With the corners in the other piece's space, a face's plane can be held against them as
        // it is stored.
        place(this->a, bInA.inverse(), scratch.CornersOfA);
        place(this->b, bInA, scratch.CornersOfB);
    }

    int SideCount() const { return a.m_faces.size() + b.m_faces.size(); }

    // Faces of A come first, then faces of B, then each edge direction of A with each of B. Two
    // boxes give 6 + 6 + 3 × 3 = 21.
    int Count() const { return SideCount() + a.m_uniqueEdges.size() * b.m_uniqueEdges.size(); }

    Direction Along(int direction) const
    {
        if (direction < a.m_faces.size())
        {
            const Direction beyond = Beyond(a.m_faces[direction], scratch.CornersOfB);
            // A's face looks from A to B, so its normal is turned round to keep Normal pointing
            // from B to A.
            return {-(poseA.getBasis() * beyond.Normal), beyond.Gap};
        }
        if (direction < SideCount())
        {
            const Direction beyond = Beyond(b.m_faces[direction - a.m_faces.size()], scratch.CornersOfA);
            return {poseB.getBasis() * beyond.Normal, beyond.Gap};
        }
        return Across((direction - SideCount()) / b.m_uniqueEdges.size(),
                      (direction - SideCount()) % b.m_uniqueEdges.size());
    }

    void Clip(const Direction& direction, btScalar most, btManifoldResult& result) const
    {
        btPolyhedralContactClipping::clipHullAgainstHull(direction.Normal, a, b, poseA, poseB,
                                                         btScalar(-BT_LARGE_FLOAT), most, scratch.Polygon,
                                                         scratch.Clipped, result);
    }

private:
    static Direction Beyond(const btFace& side, const btAlignedObjectArray<btVector3>& corners)
    {
        const btVector3 normal(side.m_plane[0], side.m_plane[1], side.m_plane[2]);
        btScalar nearest = BT_LARGE_FLOAT;
        for (int i = 0; i < corners.size(); i++)
            nearest = std::min(nearest, normal.dot(corners[i]));
        // The height of the lowest corner over the face's plane; less than 0 when that corner is
        // behind it.
        return {normal, nearest + side.m_plane[3]};
    }

    Direction Across(int edgeOfA, int edgeOfB) const
    {
        btVector3 across = a.m_uniqueEdges[edgeOfA].cross(bInA.getBasis() * b.m_uniqueEdges[edgeOfB]);
        const btScalar length2 = across.length2();
        // Nearly parallel edges span no direction. The hugely negative gap lets other directions
        // win and avoids dividing by almost 0.
        if (length2 < btScalar(1e-4)) return {across, -BT_LARGE_FLOAT};
        across /= btSqrt(length2);
        // A cross product may point either way; the gap below is only right when it points from B
        // to A.
        if (across.dot(a.m_localCenter - bInA * b.m_localCenter) < 0) across = -across;
        btScalar ownLowest = BT_LARGE_FLOAT, otherHighest = -BT_LARGE_FLOAT;
        for (int i = 0; i < a.m_vertices.size(); i++)
            ownLowest = std::min(ownLowest, across.dot(a.m_vertices[i]));
        for (int i = 0; i < scratch.CornersOfB.size(); i++)
            otherHighest = std::max(otherHighest, across.dot(scratch.CornersOfB[i]));
        return {poseA.getBasis() * across, ownLowest - otherHighest};
    }

    const btConvexPolyhedron &a, &b;
    const btTransform &poseA, &poseB;
    const btTransform& bInA;
    HullContacts::Scratch& scratch;
};

// Each pair of edges costs a pass over the corners of both pieces, hence the limit: two boxes have
// 3 × 3 = 9 pairs and pass, 6 × 7 = 42 is too many.
bool HullContacts::CanServe(const btCollisionShape& a, const btCollisionShape& b)
{
    constexpr int mostPairs = 36;
    const btConvexPolyhedron *one = PolyhedronOf(a), *other = PolyhedronOf(b);
    return one && other && one->m_uniqueEdges.size() * other->m_uniqueEdges.size() <= mostPairs;
}

HullContacts::HullContacts(btDispatcher& dispatcher, Scratch& scratch, PointCompleter complete)
    : scratch(scratch), complete(complete)
{
    m_dispatcher = &dispatcher;
}

HullContacts::~HullContacts()
{
    if (manifold) m_dispatcher->releaseManifold(manifold);
}

void HullContacts::getAllContactManifolds(btManifoldArray& all)
{
    if (manifold) all.push_back(manifold);
}

void HullContacts::processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                                    const btDispatcherInfo&, btManifoldResult* result)
{
    if (!manifold) manifold = m_dispatcher->getNewManifold(a->getCollisionObject(), b->getCollisionObject());
    const btTransform pose = a->getWorldTransform().inverseTimes(b->getWorldTransform());
    // An unmoved pair keeps the points in its manifold. They are completed below even so, which
    // keeps friction and bounce up to date.
    if (!lastPose.IsStill(pose))
    {
        // The result needs the manifold before clipping adds points to it; the refresh afterwards
        // drops old points that no longer fit the new pose.
        result->setPersistentManifold(manifold);
        FindContacts(Meeting(*a, *b, pose, scratch), *result);
        result->refreshContactPoints();
    }
    CompletePoints(*manifold, *a, *b, complete);
}

void HullContacts::FindContacts(const Meeting& meeting, btManifoldResult& result)
{
    constexpr btScalar preferSides = btScalar(0.001); // they give steadier contacts than edges
    const btScalar reach = manifold->getContactBreakingThreshold();
    Meeting::Direction best = meeting.Along(lastDirection);
    // One gap beyond reach proves that nothing touches, so the search stops there, often before
    // its first round.
    for (int i = 0; i < meeting.Count() && best.Gap <= reach; i++)
    {
        if (i == lastDirection) continue;
        const Meeting::Direction other = meeting.Along(i);
        // An edge pair must win by more than `preferSides`: against a face at -0.010, an edge pair
        // at -0.0095 loses and one at -0.008 wins.
        if (other.Gap - (i < meeting.SideCount() ? 0 : preferSides) <= best.Gap) continue;
        best = other;
        lastDirection = i;
    }
    if (best.Gap <= reach) meeting.Clip(best, reach, result);
}

} // namespace Engine
