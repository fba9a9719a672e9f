/*
 * Bundles references to the services of a level, so that a launch can pass one object on to its
 * flight. It owns none of them and can't be pointed at others later, so each has to outlive it.
 */
#pragma once

#include "engine/core/Living.h"
#include "game/common/UsingEngine.h"

namespace KV
{

class CombatDamageBatch;
class GameplayFlowConfig;
class ImpactEffectExecutor;
class LevelBounds;
class ProjectileBehaviorFactory;
class ProjectileTerminalEffectDispatcher;

/// What all projectiles of a level share.
class ProjectileServices : public Living
{
public:
    ProjectileServices(ProjectileTerminalEffectDispatcher& terminalEffects, const ProjectileBehaviorFactory& behaviors,
                       const LevelBounds& bounds, const GameplayFlowConfig& flow, CombatDamageBatch& damageBatch,
                       ImpactEffectExecutor& impacts)
        : TerminalEffects(terminalEffects), Behaviors(behaviors), Bounds(bounds), Flow(flow), DamageBatch(damageBatch),
          Impacts(impacts)
    {}

    ProjectileTerminalEffectDispatcher& TerminalEffects;
    // Behaviors, Bounds and Flow are const: flights read them through here but can't change them.
    const ProjectileBehaviorFactory& Behaviors;
    const LevelBounds& Bounds;
    const GameplayFlowConfig& Flow;
    CombatDamageBatch& DamageBatch;
    ImpactEffectExecutor& Impacts;
};

} // namespace KV
