#pragma once

#include "engine/data/TypeRegistry.h"
#include "game/combat/ledger/CombatOutcomes.h"

#include <limits>
#include <map>
#include <optional>
#include <set>
#include <tuple>

namespace KV
{

/// How well the player has shot so far, his latest shot included.
struct PlayerShotAccuracy
{
    int Attempts = 0, Hits = 0, HitStreak = 0;

    void Record(bool isHit)
    {
        Attempts++;
        Hits += isHit ? 1 : 0;
        HitStreak = isHit ? HitStreak + 1 : 0;
    }
};

/// What one action of the player has done until now.
struct PlayerDeeds
{
    float LaunchPitch = -std::numeric_limits<float>::infinity(); // of the shot, in degrees above the horizon
    std::optional<float> ProjectileHitAt;                        // an opponent, for the first time
    bool HasHitInteractiveObject = false;

    struct MineTrigger
    {
        int Actor = 0; // the vehicle that was pushed onto it
        float SecondsAfterPush = 0;
    };

    std::map<int, MineTrigger> Mines; // by their ids

    float DestroyedVolume = 0;                                        // of the surroundings, in cubic metres
    std::set<std::tuple<int, std::int64_t, bool>> CountedDestruction; // requests and collapses by target
};

/// A shot that can be judged: it is over.
struct PlayerShotResult
{
    const PlayerDeeds& Deeds;
    PlayerShotAccuracy Before, After; // this shot
    float OccurredAt = 0;

    bool IsHit() const { return After.HitStreak > 0; }
};

/// When a toast is earned. Rules keep nothing: what an action did before is in its deeds. They hear of the player's own
/// actions only, and give the moment for which they praise.
class IGameplayToastRuleConfig
{
public:
    using Moment = std::optional<float>;

    virtual ~IGameplayToastRuleConfig() = default;

    virtual Moment JudgeDamage(const EntityDamageOutcome&, const PlayerDeeds&) const { return {}; }

    virtual Moment JudgeZone(const EntityDamageZoneDestroyedOutcome&) const { return {}; }

    virtual Moment JudgeDestruction(const VoxelDamageOutcome&, const PlayerDeeds&) const { return {}; }

    virtual Moment JudgeDetonation(const ExplosiveDetonationOutcome&) const { return {}; }

    virtual Moment JudgeShot(const PlayerShotResult&) const { return {}; }

    /// Where both are earned by one action, the other isn't shown.
    virtual bool Suppresses(const IGameplayToastRuleConfig&) const { return false; }

    BOOST_DESCRIBE_CLASS(IGameplayToastRuleConfig, (), (), (), ())
};

void RegisterToastRules(Engine::TypeRegistry& types);

} // namespace KV
