#pragma once

#include "engine/physics/Physics.h"
#include "game/battle/drive/TankController.h"
#include "game/levels/bots/BotMovementConfig.h"

#include <array>

namespace KV
{

/// Looks along the tracks of a vehicle, as far as its way is open, for what it can't or shouldn't drive over: steps,
/// holes, water, and the mines of the level.
class BotMovementSensor : public Living
{
public:
    BotMovementSensor(const TankController& tankController, const RigidBody& body, const BotMovementConfig& config)
        : tankController(tankController), body(body), config(config)
    {}

    /// How far the vehicle may go, forward or, for a negative direction, back; at most `maxDistance`.
    float GetFreeDistance(float direction, float maxDistance);

private:
    /// A line along which the ground is followed: the outer wheels on each side, and the middle.
    struct Lane
    {
        float Offset = 0; // to the right of the body
        float Height = 0; // of the ground found last
    };

    void MeasureFootprint(Vec3 forward, Vec3 right);

    /// Finds the ground there, if the lane can go on to it.
    bool TryProbe(Lane& lane, Vec3 point, float maxRise, float maxDrop);
    const Hit* FindSurface(Vec3 from, float distance);
    float GetHeadroom();
    float GetAverageHeight() const;

    /// All that is solid of the vehicle, and the safety margin.
    Box GetHull() const;
    bool IsMineAhead(const Ref<Collider>& trigger, Vec3 axis) const;
    bool OverlapsMine(const Box& hull, Vec3 axis);

    /// The share of the way on which the hull touches no mine.
    float GetMineFreeShare(const Box& hull, Vec3 way, Vec3 axis);

    const TankController& tankController;
    const RigidBody& body;
    const BotMovementConfig& config;
    std::array<Lane, 3> lanes;
    float headroom = 0;                    // above the ground, from where it looks down
    float frontExtent = 0, rearExtent = 0; // of the wheels, from the body's position
    bool isFootprintMeasured = false;
    std::vector<Ref<Collider>> colliders; // of the vehicle
    std::vector<Hit> hits;
    std::vector<Ref<Collider>> overlaps;
};

} // namespace KV
