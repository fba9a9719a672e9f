#pragma once

#include "engine/core/AnimationCurve.h"
#include "game/combat/ledger/EntityHit.h"
#include "game/combat/projectiles/damage/ProjectileActionDamage.h"

#include <functional>
#include <memory>

namespace KV
{

class GameEntityScope;

/// What an impact deals, before the target's zone and distance count.
class ImpactDamage
{
public:
    /// A plain amount.
    explicit ImpactDamage(int amount = 0) : amount(amount) {}

    /// A share of what the shot deals in all.
    ImpactDamage(std::shared_ptr<ProjectileActionDamage> action, double amount)
        : action(std::move(action)), amount(amount)
    {}

    /// Zones don't count for it.
    static ImpactDamage FromMaxHealthPercent(int percent);

    /// Whole points to apply now. Any damage at all deals `minimumPositiveDamage` at least.
    int Resolve(int targetId, int maxHealth, float zoneMultiplier, float distanceMultiplier,
                int minimumPositiveDamage) const;

private:
    std::shared_ptr<ProjectileActionDamage> action;
    double amount = 0;
    bool isMaxHealthPercent = false;
};

/// How an impact treats those whom it reaches.
struct ImpactDamagePolicy
{
    bool DamageOwner = false;
    bool IgnoreDamageZones = false;
    const AnimationCurve* DistanceFalloff = nullptr; // over the distance, from 0 to 1; the caller keeps it
    std::function<void(GameEntityScope& entity, const EntityDamageResult& result, bool isDirectHit)> DamageApplied;

    /// Never negative.
    float GetMultiplier(float distance, float radius) const;
};

} // namespace KV
