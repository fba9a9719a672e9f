/*
 * Declares a shell ending that holds a scripted turn, and the processor that carries it out on
 * landing.
 */
#pragma once

#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"
#include "game/rehearsal/BattleScript.h"

namespace KV
{

class Rehearsal;

/// The end of a rehearsed shell: wherever it lands, it does what the turn says.
class ScriptedEffectConfig : public BaseProjectileTerminalEffectConfig
{
public:
    // MakeShell leaves this at its default; the processor copies it when the shell lands.
    ScriptedTurn Turn;
    ResourceReference<PoolableParticles> Blast;

    // Boost.Describe knows only the members listed here, so a new field has to be added to the
    // list.
    BOOST_DESCRIBE_CLASS(ScriptedEffectConfig, (BaseProjectileTerminalEffectConfig), (Turn, Blast), (), ())
};

class ScriptedEffectProcessor : public ProjectileTerminalEffectProcessor<ScriptedEffectConfig>
{
public:
    // Both are borrowed and have to outlive the processor, late harm included.
    ScriptedEffectProcessor(CombatDamageBatch& damage, Rehearsal& rehearsal) : damage(damage), rehearsal(rehearsal) {}

protected:
    ProjectileTerminalResult ProcessTyped(const ScriptedEffectConfig& config,
                                          const ProjectileTerminalContext& context) override;

private:
    // Takes its arguments by value, because the coroutine goes on after its caller has returned.
    Task<> HarmLaterAsync(CombatActionContext action, std::vector<ScriptedHit> hits, float seconds, Token token);
    void Harm(const CombatActionContext& action, const std::vector<ScriptedHit>& hits, bool isDirectHit);

    CombatDamageBatch& damage;
    Rehearsal& rehearsal;
};

} // namespace KV
