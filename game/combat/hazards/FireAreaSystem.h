#pragma once

#include "engine/inject/Roles.h"
#include "game/combat/hazards/BattleEffectTargetQuery.h"
#include "game/combat/hazards/FireAreaTerminalEffect.h"
#include "game/combat/hazards/ILastingEffects.h"
#include "game/common/CancellationScope.h"

namespace KV
{

class CombatActionTracker;
class CombatDamageBatch;
class EntityDamageNotificationBatch;

/// The fires that shots have lit. Each deals its share of the shot's damage to everybody within, evenly over its time,
/// and sets off what burns. All of it is credited to whoever fired the shot.
class FireAreaSystem : public Living, public ILastingEffects, public IDisposable
{
public:
    FireAreaSystem(CombatActionTracker& actions, CombatDamageBatch& damageBatch, const ShootingConfig& shooting,
                   Scope& level);

    /// It begins to harm with the next turn, or at once when its time is counted in seconds. None while combat is off.
    void DeployFire(const FireAreaTerminalEffectConfig& config, const ProjectileTerminalContext& context, int turnId);

    bool IsEmpty() const override { return fires.empty(); }

    void SetCombatActive(bool value) override { isCombatActive = value; }

    void BeginTurn(int turnId) override;
    void FixedTick(float deltaTime, int turnId) override;
    void Clear() override;
    void Dispose() override;

private:
    struct Fire;

    template <class Call>
    void ForEach(Call call);

    template <class Call>
    void Act(const Fire& fire, Call harm);

    void Burn(ProjectileEffectTimeMode mode, float elapsed, int turnId);
    void BurnAround(Fire& fire, float elapsed, EntityDamageNotificationBatch& notifications);
    void Ignite(const Fire& fire);
    void Extinguish(const std::shared_ptr<Fire>& fire);
    Task<> BurnOutAsync(std::shared_ptr<Fire> fire);

    CombatActionTracker& actions;
    CombatDamageBatch& damageBatch;
    BattleEffectTargetQuery targets;
    Scope& level;
    std::vector<std::shared_ptr<Fire>> fires; // in the order in which they were lit, and perhaps some that are out
    CancellationScope lifetime;
    bool isCombatActive = false;
};

} // namespace KV
