/*
 * Finds how far a vehicle can drive in a straight line before the ground or a mine stops it.
 * GetFreeDistance follows the ground along three lanes in steps of SampleSpacing, each probe
 * starting from the height that the last one left in its lane. The same steps carry the hull along
 * the slope and sweep it for mines, which shortens the way. Headroom, lane heights and the hit
 * buffers are shared between the methods and overwritten by each call, so calls must not overlap.
 */
#include "game/levels/bots/BotMovementSensor.h"

#include "engine/scene/Transform.h"
#include "game/battle/water/WaterSystem.h"
#include "game/combat/hazards/ExplosiveObject.h"
#include "game/combat/hazards/PersistentProjectileHazard.h"

namespace KV
{

float BotMovementSensor::GetFreeDistance(float direction, float maxDistance)
{
    const Vec3 forward = tankController.MovementForward();
    const Vec3 axis = direction >= 0 ? forward : -forward;
    maxDistance = std::min(maxDistance, tankController.GetOpenWay(direction));
    if (maxDistance <= 0) return 0;
    const Vec3 right = NormalizeOrZero(Cross(Axis::Up, forward));
    // Offsets and extents are measured on the first call only and kept from then on.
    if (!std::exchange(isFootprintMeasured, true)) MeasureFootprint(forward, right);

    const Box hull = GetHull();
    if (OverlapsMine(hull, axis)) return 0;
    const Vec3 origin = body.Position();
    headroom = GetHeadroom();
    for (Lane& lane : lanes)
    {
        // The body's height is only a first guess. Any ground from the headroom above it to
        // ProbeHeight below is accepted, and becomes the height from which the steps are judged.
        lane.Height = origin.y;
        if (!TryProbe(lane, origin + right * lane.Offset, headroom, config.ProbeHeight)) return 0;
    }

    // From the body's position to its outermost wheel in this direction, and the margin. The
    // ground must be good this far beyond the place where the body stops.
    const float reserve = (direction >= 0 ? frontExtent : rearExtent) + config.SafetyMargin;
    const float startHeight = GetAverageHeight();
    float free = maxDistance, travelled = 0, height = startHeight;
    Vec3 displacement;
    // With 4 m to go, a reserve of 3 and a spacing of 0.5 there are 14 steps. If a lane fails at
    // step 10, 5 m ahead, the last good ground is at 4.5, and 1.5 m remain free. The limit is
    // worked out anew each time, so a mine that shortens the way also ends the loop sooner.
    for (int step = 1; step <= std::ceil((free + reserve) / config.SampleSpacing); step++)
    {
        const float way = config.SampleSpacing * static_cast<float>(step);
        for (Lane& lane : lanes)
            if (!TryProbe(lane, origin + axis * way + right * lane.Offset, config.MaxStepUp, config.MaxStepDown))
                return std::clamp(way - config.SampleSpacing - reserve, 0.f, free);

        // The rest of the steps only look at the ground for the reserve; the hull itself won't go
        // there. This also keeps the sweep below from having no length.
        if (travelled >= free) continue;
        const float next = std::min(way, free);
        // The last piece may be shorter than a step: from 1 m to 1.2 m at a spacing of 0.5, the
        // height moves 0.4 of the way to the new average.
        height = Lerp(height, GetAverageHeight(), (next - travelled) / config.SampleSpacing);
        const Vec3 nextDisplacement = axis * next + Axis::Up * (height - startHeight);
        const float share =
            GetMineFreeShare({hull.Min + displacement, hull.Max + displacement}, nextDisplacement - displacement, axis);
        // If the sweep from 1 m to 1.5 m is free for a share of 0.4, the way ends at 1.2 m. As
        // travelled then lies beyond free, no further sweep follows.
        if (share < 1) free = travelled + (next - travelled) * share;
        travelled = next;
        displacement = nextDisplacement;
    }
    return free;
}

float BotMovementSensor::GetAverageHeight() const
{
    return (lanes[0].Height + lanes[1].Height + lanes[2].Height) / 3;
}

void BotMovementSensor::MeasureFootprint(Vec3 forward, Vec3 right)
{
    std::vector<Collider*> parts;
    // Inactive parts are collected too, because this runs once and they may be switched on later;
    // GetHull picks those that count at the time.
    body.Object().GetAllInChildren<Collider>(parts, Inactive::Include);
    colliders.assign(parts.begin(), parts.end());
    for (const Ref<RaycastWheel>& wheel : tankController.Wheels())
    {
        const Vec3 place = wheel->GetTransform().Position() - body.Position();
        frontExtent = std::max(frontExtent, Dot(place, forward));
        rearExtent = std::max(rearExtent, -Dot(place, forward));
        // The first lane moves out to the leftmost wheel and the last to the rightmost, while the
        // middle one stays at 0.
        lanes.front().Offset = std::min(lanes.front().Offset, Dot(place, right));
        lanes.back().Offset = std::max(lanes.back().Offset, Dot(place, right));
    }
}

bool BotMovementSensor::TryProbe(Lane& lane, Vec3 point, float maxRise, float maxDrop)
{
    // With ground at 10, a headroom of 6 and a drop of 2, it looks from 16 down to 8. Finding
    // nothing means a hole; ground at 10.6 is too high for a rise of 0.5. The lane keeps its old
    // height unless the probe succeeds.
    const Vec3 from(point.x, lane.Height + headroom, point.z);
    const Hit* surface = FindSurface(from, headroom + maxDrop);
    if (!surface || surface->Collider->Get<WaterSystem>() || surface->Point.y - lane.Height > maxRise) return false;
    lane.Height = surface->Point.y;
    return true;
}

/// Whoever stands below a bridge looks at the ground there, and not at the bridge.
float BotMovementSensor::GetHeadroom()
{
    Physics::Current().RayCastAll(body.Position(), Axis::Up, config.ProbeHeight, {config.SurfaceMask}, hits);
    // The ray starts at the vehicle, so its own parts are skipped. The first other hit is taken
    // for the nearest, which needs hits in order of distance.
    const auto ceiling = std::ranges::find_if(hits, [this](const Hit& hit) { return hit.Body.Get() != &body; });
    return ceiling == hits.end() ? config.ProbeHeight : ceiling->Distance;
}

/// Mines that somebody has shot are there to be driven onto.
const Hit* BotMovementSensor::FindSurface(Vec3 from, float distance)
{
    Physics::Current().RayCastAll(from, -Axis::Up, distance, {config.SurfaceMask, Triggers::Include}, hits);
    const auto surface = std::ranges::find_if(hits, [this](const Hit& hit) {
        // Of the triggers only water counts as a surface; others, such as those of mines, are
        // looked through. A hit without a body counts as ground.
        if (hit.Collider->IsTrigger()) return hit.Collider->Get<WaterSystem>() != nullptr;
        return !hit.Body || (hit.Body.Get() != &body && !hit.Body->Get<PersistentProjectileHazard>());
    });
    return surface == hits.end() ? nullptr : &*surface;
}

Box BotMovementSensor::GetHull() const
{
    // Grows from a single point, so the box is valid even without a usable part. The parts are
    // asked anew on each call, as they may have been destroyed, switched off or moved to another
    // body.
    Box hull{body.Position(), body.Position()};
    for (const Ref<Collider>& part : colliders)
        if (part && part->IsActive() && !part->IsTrigger() && part->Body().Get() == &body)
            hull.Encapsulate(part->Bounds());
    return {hull.Min - Vec3(config.SafetyMargin), hull.Max + Vec3(config.SafetyMargin)};
}

/// Whoever was pushed too near to a mine may drive away from it.
bool BotMovementSensor::IsMineAhead(const Ref<Collider>& trigger, Vec3 axis) const
{
    // Only a mine that has not gone off and whose center lies on the side of the drive counts.
    const auto* explosive = trigger->Get<ExplosiveObject>();
    return explosive && explosive->ObjectType == ExplosiveObjectType::Mine && !explosive->IsDetonated() &&
           Dot(trigger->Bounds().Center() - body.Position(), axis) > 0;
}

bool BotMovementSensor::OverlapsMine(const Box& hull, Vec3 axis)
{
    // The hull is made of bounds along the world's axes, so the box is tested without a rotation.
    Physics::Current().OverlapBox(hull.Center(), hull.Size() / 2, {}, {config.SurfaceMask, Triggers::Only}, overlaps);
    return std::ranges::any_of(overlaps, [&](const Ref<Collider>& trigger) { return IsMineAhead(trigger, axis); });
}

float BotMovementSensor::GetMineFreeShare(const Box& hull, Vec3 way, Vec3 axis)
{
    const float length = Length(way);
    Physics::Current().BoxCastAll(hull.Center(), hull.Size() / 2, {}, way, length, {config.SurfaceMask, Triggers::Only},
                                  hits);
    const auto mine = std::ranges::find_if(hits, [&](const Hit& hit) { return IsMineAhead(hit.Collider, axis); });
    // A mine met after 0.2 m of a 0.5 m way leaves a share of 0.4; without one the whole way is
    // free.
    return mine == hits.end() ? 1 : Clamp01(mine->Distance / length);
}

} // namespace KV
