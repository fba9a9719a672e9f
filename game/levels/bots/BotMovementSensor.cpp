#include "game/levels/bots/BotMovementSensor.h"

#include "engine/scene/Transform.h"
#include "game/battle/water/WaterSystem.h"
#include "game/combat/hazards/PersistentProjectileHazard.h"

namespace KV
{

float BotMovementSensor::GetFreeDistance(float direction, float maxDistance)
{
    if (maxDistance <= 0) return 0;
    const Vec3 forward = tankController.MovementForward();
    const Vec3 right = NormalizeOrZero(Cross(Axis::Up, forward));
    if (!std::exchange(isFootprintMeasured, true)) MeasureFootprint(forward, right);

    const Vec3 origin = body.Position();
    for (Lane& lane : lanes)
    {
        lane.Height = origin.y;
        if (!TryProbe(lane, origin + right * lane.Offset, config.ProbeHeight, config.ProbeHeight)) return 0;
    }

    const Vec3 axis = direction >= 0 ? forward : -forward;
    const float reserve = (direction >= 0 ? frontExtent : rearExtent) + config.SafetyMargin;
    const int steps = ToInt32(std::ceil((maxDistance + reserve) / config.SampleSpacing));
    for (int step = 1; step <= steps; step++)
    {
        const float way = config.SampleSpacing * static_cast<float>(step);
        for (Lane& lane : lanes)
            if (!TryProbe(lane, origin + axis * way + right * lane.Offset, config.MaxStepUp, config.MaxStepDown))
                return std::clamp(way - config.SampleSpacing - reserve, 0.f, maxDistance);
    }
    return maxDistance;
}

void BotMovementSensor::MeasureFootprint(Vec3 forward, Vec3 right)
{
    for (const Ref<RaycastWheel>& wheel : tankController.Wheels())
    {
        const Vec3 place = wheel->GetTransform().Position() - body.Position();
        frontExtent = std::max(frontExtent, Dot(place, forward));
        rearExtent = std::max(rearExtent, -Dot(place, forward));
        lanes.front().Offset = std::min(lanes.front().Offset, Dot(place, right));
        lanes.back().Offset = std::max(lanes.back().Offset, Dot(place, right));
    }
}

bool BotMovementSensor::TryProbe(Lane& lane, Vec3 point, float maxRise, float maxDrop)
{
    const Vec3 from(point.x, lane.Height + config.ProbeHeight, point.z);
    const Hit* surface = FindSurface(from, config.ProbeHeight + maxDrop);
    if (!surface || surface->Collider->Get<WaterSystem>() || surface->Point.y - lane.Height > maxRise) return false;
    lane.Height = surface->Point.y;
    return true;
}

/// Mines that somebody has shot are there to be driven onto.
const Hit* BotMovementSensor::FindSurface(Vec3 from, float distance)
{
    Physics::Current().RayCastAll(from, -Axis::Up, distance, {config.SurfaceMask, Triggers::Include}, hits);
    const auto surface = std::ranges::find_if(hits, [this](const Hit& hit) {
        if (hit.Collider->IsTrigger()) return hit.Collider->Get<WaterSystem>() != nullptr;
        return !hit.Body || (hit.Body.Get() != &body && !hit.Body->Get<PersistentProjectileHazard>());
    });
    return surface == hits.end() ? nullptr : &*surface;
}

} // namespace KV
