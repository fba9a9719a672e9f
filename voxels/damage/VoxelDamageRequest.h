#pragma once

#include "engine/core/Math.h"

#include <cmath>
#include <cstdint>
#include <memory>

namespace Cindrel
{

class VoxelDestructionEffectDefinition;
class VoxelScatterProfileDefinition;

/// The ball in which cells go, in world units.
struct DamageShape
{
    Engine::Vec3 WorldCenter;
    float Radius = 0;
    float PenetrationDepth = 0;         // below the exposed surface; the radius when there is no limit
    bool HasLimitedPenetration = false; // only a skin goes

    static DamageShape Sphere(Engine::Vec3 worldCenter, float radius)
    {
        radius = radius < 0 ? 0 : radius;
        return {worldCenter, radius, radius, false};
    }

    static DamageShape Sphere(Engine::Vec3 worldCenter, float radius, float penetrationDepth)
    {
        return {worldCenter, radius < 0 ? 0 : radius, penetrationDepth, true};
    }
};

/// The hit behind the damage. Only effects look at it.
struct DamageImpact
{
    DamageImpact() = default;

    DamageImpact(Engine::Vec3 worldPoint, Engine::Vec3 worldNormal, Engine::Vec3 worldDirection, float strength)
        : WorldPoint(worldPoint), WorldNormal(worldNormal), WorldDirection(worldDirection),
          Strength(strength >= 0 ? strength : 0)
    {}

    Engine::Vec3 WorldPoint, WorldNormal, WorldDirection; // as given, not made unit length
    float Strength = 0;                                   // never negative, may be infinite
};

/// The colour that creeps into the cells around a hole. White, or no distance: none.
struct DamageColorFill
{
    DamageColorFill() = default;

    DamageColorFill(Engine::Color32 color, float distance)
        : Color(color), Distance(distance > 0 && std::isfinite(distance) ? distance : 0)
    {}

    Engine::Color32 Color;
    float Distance = 0; // in world units
};

/// Everything that takes cells from a voxel object is one of these:
///
///     VoxelDamageRequest hit{.Shape = DamageShape::Sphere(point, 0.8f),
///                            .Impact = {point, normal, direction, 1},
///                            .ColorFill = {soot, 0.3f},
///                            .Effect = debris};
///     VoxelDamageReport report = co_await wall.DamageAsync(hit);
struct VoxelDamageRequest
{
    DamageShape Shape;
    DamageImpact Impact;
    DamageColorFill ColorFill;
    std::shared_ptr<VoxelDestructionEffectDefinition> Effect;              // for the removed cells; optional
    std::shared_ptr<VoxelScatterProfileDefinition> ScatterProfileOverride; // in place of the effect's own; optional
};

enum class VoxelDamageStatus : std::uint8_t
{
    Completed, // at least one cell went
    NoVoxelsRemoved,
    Cancelled, // by the caller, by a recovery, or by the end of the group
    QueueFull,
    NotReady, // inactive, recovering, detached, or without cells
    Destroyed,
    Failed // the error is in the log
};

/// The one answer to a request.
struct VoxelDamageReport
{
    VoxelDamageStatus Status = VoxelDamageStatus::NoVoxelsRemoved;
    std::int64_t RequestId = 0; // from 1, in each object
    std::int64_t BatchId = 0;   // from 1; 0 when the request never got that far
    int DirectRemovedVoxels = 0;
    int BatchCollapsedVoxels = 0; // fallen after the whole batch; the same in all its reports
    int SpawnedEffectObjects = 0;
    int DroppedEffectElements = 0;
    bool EffectFailed = false;

    bool operator==(const VoxelDamageReport&) const = default;
};

} // namespace Cindrel
