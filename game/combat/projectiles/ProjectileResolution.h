/*
 * Describes the end of a projectile as a plain value. The two factory functions keep its fields in
 * agreement: an impact carries the entities it affected and no reason, while a deactivation
 * carries its reason and an empty list. A value made without them is an impact on nobody.
 */
#pragma once

#include "engine/core/Ref.h"
#include "game/common/UsingEngine.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace KV
{

class GameEntityScope;

enum class ProjectileDeactivationReason : std::uint8_t
{
    Water,
    LevelBounds,
    Lifetime
};

enum class ProjectileResolutionType : std::uint8_t
{
    Impacted,
    Deactivated
};

/// How a projectile ended.
struct ProjectileResolution
{
    ProjectileResolutionType Type = ProjectileResolutionType::Impacted;
    std::vector<Ref<GameEntityScope>> AffectedEntities;
    std::optional<ProjectileDeactivationReason> DeactivationReason;

    static ProjectileResolution Impacted(std::vector<Ref<GameEntityScope>> affectedEntities)
    {
        return {.AffectedEntities = std::move(affectedEntities)};
    }

    static ProjectileResolution Deactivated(ProjectileDeactivationReason reason)
    {
        return {.Type = ProjectileResolutionType::Deactivated, .DeactivationReason = reason};
    }
};

} // namespace KV
