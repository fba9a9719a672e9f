#pragma once

#include "engine/scene/Transform.h"
#include "game/combat/entities/EntityTarget.h"
#include "game/combat/entities/GameEntityScope.h"

namespace KV
{

/// What the camera shows of an entity: its aim point, where it has one.
inline Transform& PresentationAnchorOf(const GameEntityScope& entity)
{
    const auto* target = entity.TryResolve<EntityTarget>();
    return target && target->AimPoint() ? *target->AimPoint() : entity.GetTransform();
}

} // namespace KV
