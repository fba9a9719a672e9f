#pragma once

#include "engine/core/Living.h"
#include "game/common/UsingEngine.h"

namespace KV
{

class CombatDamageBatch;
class GameplayFlowConfig;
class LevelBounds;
class ProjectileBehaviorFactory;
class ProjectileTerminalEffectDispatcher;

/// What all projectiles of a level share.
class ProjectileServices : public Living
{
public:
    ProjectileServices(ProjectileTerminalEffectDispatcher& terminalEffects, const ProjectileBehaviorFactory& behaviors,
                       const LevelBounds& bounds, const GameplayFlowConfig& flow, CombatDamageBatch& damageBatch)
        : TerminalEffects(terminalEffects), Behaviors(behaviors), Bounds(bounds), Flow(flow), DamageBatch(damageBatch)
    {}

    ProjectileTerminalEffectDispatcher& TerminalEffects;
    const ProjectileBehaviorFactory& Behaviors;
    const LevelBounds& Bounds;
    const GameplayFlowConfig& Flow;
    CombatDamageBatch& DamageBatch;
};

} // namespace KV
