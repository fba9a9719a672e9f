/*
 * Holds the rules that decide whether a combat outcome earns a toast. Each overrides the judging
 * method for the kind of event it cares about and answers with the moment to praise, or with
 * nothing. They keep only their settings; whatever spans several events comes in through the deeds
 * or the shot's accuracy before and after. RegisterToastRules makes the types known to the
 * registry.
 */
#include "game/hud/toasts/GameplayToastRules.h"

#include <algorithm>

namespace KV
{

namespace
{

using Moment = IGameplayToastRuleConfig::Moment;

Moment When(bool isEarned, float moment)
{
    return isEarned ? Moment(moment) : std::nullopt;
}

/// A projectile of the player has struck an opponent itself.
bool IsDirectHit(const EntityDamageOutcome& outcome)
{
    // The damage must have been applied, so a projectile that strikes without effect earns
    // nothing.
    return outcome.Damage.WasApplied() && !outcome.Target.IsPlayer && outcome.IsDirectHit &&
           outcome.Context.Cause().Type == CombatCauseType::Projectile;
}

bool IsWeakSpot(const EntityDamageOutcome& outcome)
{
    // A hit without zone information isn't a weak spot, so it can still count for one of the part
    // rules.
    return outcome.ZoneInfo && outcome.ZoneInfo->ZoneClass == EntityDamageZoneClass::Weak;
}

bool IsBlastOf(const EntityDamageOutcome& outcome, ExplosiveObjectType type)
{
    const CombatCause& cause = outcome.Context.Cause();
    return outcome.Damage.WasApplied() && !outcome.Target.IsPlayer && cause.Type == CombatCauseType::ExplosiveObject &&
           cause.ExplosiveObjectType == type;
}

} // namespace

class GameplayToastCriticalHitRuleConfig : public IGameplayToastRuleConfig
{
public:
    Moment JudgeDamage(const EntityDamageOutcome& outcome, const PlayerDeeds&) const override
    {
        // The part rules demand the opposite about the weak spot, so a single hit never earns both
        // this toast and a part's.
        return When(IsDirectHit(outcome) && IsWeakSpot(outcome), outcome.OccurredAt);
    }

    BOOST_DESCRIBE_CLASS(GameplayToastCriticalHitRuleConfig, (IGameplayToastRuleConfig), (), (), ())
};

/// Any hit of one part that isn't a critical one.
template <VehiclePartType Part>
class VehiclePartHitRule : public IGameplayToastRuleConfig
{
public:
    using DescribedAs = IGameplayToastRuleConfig;

    Moment JudgeDamage(const EntityDamageOutcome& outcome, const PlayerDeeds&) const override
    {
        // The part information may be absent, and then no part rule applies.
        const bool isPart = outcome.VehiclePartHitInfo && outcome.VehiclePartHitInfo->PartType == Part;
        return When(isPart && IsDirectHit(outcome) && !IsWeakSpot(outcome), outcome.OccurredAt);
    }
};

// Each part has a class of its own because GameplayToastsConfig::GetFault tells rules apart by
// their type and wants one toast for each.
class GameplayToastWeaponHitRuleConfig : public VehiclePartHitRule<VehiclePartType::Weapon>
{};

class GameplayToastTurretHitRuleConfig : public VehiclePartHitRule<VehiclePartType::Turret>
{};

class GameplayToastHullHitRuleConfig : public VehiclePartHitRule<VehiclePartType::Hull>
{};

class GameplayToastTracksHitRuleConfig : public VehiclePartHitRule<VehiclePartType::Tracks>
{};

class GameplayToastArmorPenetrationRuleConfig : public IGameplayToastRuleConfig
{
public:
    Moment JudgeZone(const EntityDamageZoneDestroyedOutcome& outcome) const override
    {
        // The cause isn't asked for: a protected zone of an opponent counts however it was
        // destroyed.
        const bool isArmor = outcome.ZoneInfo.ZoneClass == EntityDamageZoneClass::Protected;
        return When(isArmor && !outcome.Target.IsPlayer, outcome.OccurredAt);
    }

    BOOST_DESCRIBE_CLASS(GameplayToastArmorPenetrationRuleConfig, (IGameplayToastRuleConfig), (), (), ())
};

/// Consoles once, when the accuracy falls below the threshold.
class GameplayToastLowAccuracyRuleConfig : public IGameplayToastRuleConfig
{
public:
    int minimumAttempts = 5;
    float threshold = 0.2f;

    Moment JudgeShot(const PlayerShotResult& shot) const override
    {
        // Only the crossing counts. With the defaults, 1 hit in 5 is 0.2 and not yet low; a miss
        // on the sixth makes 0.167 and earns the toast, and a seventh miss is silent because
        // Before was low already. If the accuracy recovers and falls again, the toast is earned
        // again.
        return When(IsLow(shot.After) && !IsLow(shot.Before), shot.OccurredAt);
    }

private:
    bool IsLow(const PlayerShotAccuracy& accuracy) const
    {
        // Keeps the division valid when minimumAttempts is set to 0 and nothing has been fired
        // yet.
        const int attempts = std::max(accuracy.Attempts, 1);
        return accuracy.Attempts >= minimumAttempts &&
               static_cast<float>(accuracy.Hits) / static_cast<float>(attempts) < threshold;
    }

    BOOST_DESCRIBE_CLASS(GameplayToastLowAccuracyRuleConfig, (IGameplayToastRuleConfig), (minimumAttempts, threshold),
                         (), ())
};

class GameplayToastHighAccuracyRuleConfig : public IGameplayToastRuleConfig
{
public:
    int requiredStreak = 5;

    Moment JudgeShot(const PlayerShotResult& shot) const override
    {
        // Equality praises a streak once: the fifth hit in a row earns it, the sixth doesn't, and
        // after a miss the count starts anew. IsHit matters if requiredStreak is 0, which a miss
        // would match.
        return When(shot.IsHit() && shot.After.HitStreak == requiredStreak, shot.OccurredAt);
    }

private:
    BOOST_DESCRIBE_CLASS(GameplayToastHighAccuracyRuleConfig, (IGameplayToastRuleConfig), (requiredStreak), (), ())
};

class GameplayToastSkyStrikeRuleConfig : public IGameplayToastRuleConfig
{
public:
    float minimumPitch = 45; // degrees

    Moment JudgeShot(const PlayerShotResult& shot) const override
    {
        // The moment is that of the first hit on an opponent, not the end of the shot; without
        // such a hit it is empty and nothing is earned. A pitch that was never set is minus
        // infinity and stays below any finite minimum.
        return shot.Deeds.LaunchPitch >= minimumPitch ? shot.Deeds.ProjectileHitAt : std::nullopt;
    }

private:
    BOOST_DESCRIBE_CLASS(GameplayToastSkyStrikeRuleConfig, (IGameplayToastRuleConfig), (minimumPitch), (), ())
};

/// Whoever has torn down a house didn't shoot badly.
class GameplayToastDestroyerRuleConfig : public IGameplayToastRuleConfig
{
public:
    float minimumVolume = 20; // cubic metres

    Moment JudgeDestruction(const VoxelDamageOutcome& outcome, const PlayerDeeds& deeds) const override
    {
        // The action's total is judged, not this outcome alone: 12 and then 9 cubic metres make
        // 21, which passes the default of 20. Later outcomes of the action pass as well, and the
        // queue refuses the repeats. The check against 0 keeps a minimum of 0 from praising an
        // action that destroyed nothing.
        return When(deeds.DestroyedVolume > 0 && deeds.DestroyedVolume >= minimumVolume, outcome.OccurredAt);
    }

    bool Suppresses(const IGameplayToastRuleConfig& other) const override
    {
        // The cast gives null for any other rule, so only the low accuracy toast is held back.
        return dynamic_cast<const GameplayToastLowAccuracyRuleConfig*>(&other);
    }

private:
    BOOST_DESCRIBE_CLASS(GameplayToastDestroyerRuleConfig, (IGameplayToastRuleConfig), (minimumVolume), (), ())
};

class GameplayToastChainReactionRuleConfig : public IGameplayToastRuleConfig
{
public:
    Moment JudgeDetonation(const ExplosiveDetonationOutcome& outcome) const override
    {
        // A parent id of 0 means that no other explosive set this one off.
        return When(outcome.Context.Cause().ParentExplosiveInstanceId != 0, outcome.OccurredAt);
    }

    BOOST_DESCRIBE_CLASS(GameplayToastChainReactionRuleConfig, (IGameplayToastRuleConfig), (), (), ())
};

class GameplayToastBarrelDamageRuleConfig : public IGameplayToastRuleConfig
{
public:
    Moment JudgeDamage(const EntityDamageOutcome& outcome, const PlayerDeeds&) const override
    {
        return When(IsBlastOf(outcome, ExplosiveObjectType::Barrel), outcome.OccurredAt);
    }

    BOOST_DESCRIBE_CLASS(GameplayToastBarrelDamageRuleConfig, (IGameplayToastRuleConfig), (), (), ())
};

/// A vehicle was knocked onto a mine, which harmed it.
class GameplayToastMinerRuleConfig : public IGameplayToastRuleConfig
{
public:
    float attributionWindow = 4; // seconds from the push to the mine

    Moment JudgeDamage(const EntityDamageOutcome& outcome, const PlayerDeeds& deeds) const override
    {
        if (!IsBlastOf(outcome, ExplosiveObjectType::Mine)) return {};
        const auto mine = deeds.Mines.find(outcome.Context.Cause().SourceInstanceId);
        // The harmed vehicle must be the one that was pushed onto this very mine; others caught in
        // the blast earn nothing. With the default window, 4 seconds after the push still counts
        // and 4.1 doesn't.
        return When(mine != deeds.Mines.end() && mine->second.Actor == outcome.Target.InstanceId &&
                        mine->second.SecondsAfterPush <= attributionWindow,
                    outcome.OccurredAt);
    }

private:
    BOOST_DESCRIBE_CLASS(GameplayToastMinerRuleConfig, (IGameplayToastRuleConfig), (attributionWindow), (), ())
};

// GetFault asks the registry for the types derived from the base, so a new rule has to be added
// here and then needs a toast in the config.
void RegisterToastRules(Engine::TypeRegistry& types)
{
    types.Add<IGameplayToastRuleConfig>();
    types.Add<GameplayToastCriticalHitRuleConfig>();
    types.Add<GameplayToastWeaponHitRuleConfig>();
    types.Add<GameplayToastTurretHitRuleConfig>();
    types.Add<GameplayToastHullHitRuleConfig>();
    types.Add<GameplayToastTracksHitRuleConfig>();
    types.Add<GameplayToastArmorPenetrationRuleConfig>();
    types.Add<GameplayToastLowAccuracyRuleConfig>();
    types.Add<GameplayToastHighAccuracyRuleConfig>();
    types.Add<GameplayToastSkyStrikeRuleConfig>();
    types.Add<GameplayToastDestroyerRuleConfig>();
    types.Add<GameplayToastChainReactionRuleConfig>();
    types.Add<GameplayToastBarrelDamageRuleConfig>();
    types.Add<GameplayToastMinerRuleConfig>();
}

} // namespace KV
