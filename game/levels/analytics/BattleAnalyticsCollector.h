#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/GameplayRoster.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/combat/entities/DeathContext.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/shots/ArmamentEntry.h"
#include "game/levels/analytics/BattleAnalyticsData.h"

#include <array>

namespace KV
{

class IBattleParticipants;
class MetaProgressionConfigProvider;
class PlayerProfileDataManager;
class PlayerProgressionDataManager;
class PlayerProjectileDataManager;
class PlayerVehicleDataManager;
class ProjectileCardsDataManager;
class ProjectileCardsRules;
class ProjectileUpgradeEligibility;
struct ShotOperation;

/// Keeps the books of one battle, from its start until somebody freezes them: what each weapon of the player and of the
/// first opponent has done, and what harm came to them. A shot counts for the weapon that fired it, together with what
/// it left behind; one with a weapon that wasn't on board at the start counts for none.
class BattleAnalyticsCollector : public Living, public IGameplaySubSystem, public IDisposable
{
public:
    BattleAnalyticsCollector(const GameplayRoster& roster, CombatActionTracker& tracker,
                             IBattleParticipants& participants, const MetaProgressionConfigProvider& meta,
                             const PlayerProfileDataManager& profile, const PlayerProgressionDataManager& progression,
                             const PlayerVehicleDataManager& vehicles, const PlayerProjectileDataManager& projectiles,
                             const ProjectileUpgradeEligibility& upgrades, const ProjectileCardsRules& cardsRules,
                             const ProjectileCardsDataManager& cards);

    void OnGameplayStarted() override;

    /// The battle as it stands at the first call.
    const BattleAnalyticsData& Freeze();

    void Dispose() override { Freeze(); }

private:
    enum class DamageSource
    {
        Water,
        OutOfBounds,
        Self,
        Enemy,
        Ally,
        Other
    };

    static constexpr std::array<const char*, 6> SourceNames{"water", "out_of_bounds", "self", "enemy", "ally", "other"};

    struct Side
    {
        CombatActor Actor;
        Ref<GameEntityScope> Entity;
        BattleParticipantAnalyticsData* Data = nullptr;
        std::vector<ArmamentEntryPointer> Weapons;             // those of the data, in the same order
        std::array<std::int64_t, SourceNames.size()> Damage{}; // taken
        std::array<int, SourceNames.size()> Deaths{};
    };

    /// An action that a side has begun by itself. It counts once a weapon is known to have fired it.
    struct Shot
    {
        CombatActionId Id;
        Side* By = nullptr;
        BattleWeaponAnalyticsData* Weapon = nullptr;
        std::int64_t Damage = 0, RawDamage = 0;
        bool IsOpen = true; // until the ledger has completed the action
        bool IsResolved = false, IsCancelled = false, HasHit = false;
    };

    void Follow(Side& side, const Ref<GameEntityScope>& entity, BattleParticipantAnalyticsData& data);
    void DescribePlayer();
    void DescribeOpponent();

    void OnActionStarted(const CombatActionContext& action);
    void OnShot(Side& side, const ShotOperation& operation);
    void OnDamage(const EntityDamageOutcome& damage);
    void OnHarm(Side& side, const EntityDamageResult& damage, const DeathContext& context);
    void Cancel(Shot& shot);
    void Resolve(Shot& shot);

    static DamageSource SourceOf(const Side& side, const DeathContext& context);
    Shot* Find(CombatActionId id);
    Shot* FindOpen(CombatActionId id);

    const GameplayRoster& roster;
    CombatActionTracker& tracker;
    IBattleParticipants& participants;
    const MetaProgressionConfigProvider& meta;
    const PlayerProfileDataManager& profile;
    const PlayerProgressionDataManager& progression;
    const PlayerVehicleDataManager& vehicles;
    const PlayerProjectileDataManager& projectiles;
    const ProjectileUpgradeEligibility& upgrades;
    const ProjectileCardsRules& cardsRules;
    const ProjectileCardsDataManager& cards;

    BattleAnalyticsData data;
    Side player, opponent;
    std::vector<Shot> shots; // by number
    bool isStarted = false, isFrozen = false;
    std::vector<Subscription> subscriptions;
};

} // namespace KV
