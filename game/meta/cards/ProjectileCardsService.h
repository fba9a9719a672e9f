#pragma once

#include "engine/core/Random.h"
#include "engine/inject/Roles.h"
#include "game/core/analytics/AnalyticsService.h"
#include "game/meta/cards/ProjectileCardsDataManager.h"
#include "game/meta/cards/ProjectileCardsRoller.h"
#include "game/meta/projectiles/PlayerProjectileDataManager.h"
#include "game/meta/upgrades/ProjectileUpgradeEligibility.h"

namespace KV
{

class InventoryStorage;
class PersistenceManager;
class PlayerProgressionDataManager;

/// What the player gets in cards.
struct ProjectileCardsReward
{
    std::vector<ProjectileCardsGrant> Grants;
    ItemValue Converted; // for cards that fit nowhere

    bool IsEmpty() const { return Grants.empty() && Converted.Value < 1; }

    bool operator==(const ProjectileCardsReward&) const = default;
};

/// Where cards come from, for reports.
namespace ProjectileCardsSource
{
constexpr std::string_view DailyChest = "daily_chest", DailyChestAd = "daily_chest_ad", LevelUp = "level_up",
                           CatchUp = "catch_up", Cheats = "cheats";
}

/// Gives cards and takes them. The first ones of a projectile make it the player's. Whoever calls it saves, within the
/// same SavedChange; only switching cards on or off saves by itself.
class ProjectileCardsService : public Living, public IGameEntryPointLoadable, public IDisposable
{
public:
    using Loadout = std::span<const std::string>;

    ProjectileCardsService(const ProjectileCardsRules& rules, ProjectileCardsDataManager& data,
                           const ProjectileCardsRoller& roller, AnalyticsService& analytics,
                           PlayerProjectileDataManager& projectiles, const PlayerProgressionDataManager& progression,
                           const MetaProgressionConfigProvider& settings, InventoryStorage& inventory,
                           PersistenceManager& persistence)
        : rules(rules), data(data), roller(roller), analytics(analytics), projectiles(projectiles),
          progression(progression), settings(settings), inventory(inventory), persistence(persistence)
    {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    int Priority() const override { return 150; } // the player has all projectiles that are free, and they want cards

    Task<> OnEntryPointLoading() override;

    void Dispose() override { following.Reset(); }

    /// Follows the settings, and helps lines that lag behind: each once, whenever one is new.
    void SyncFeatureState();

    ProjectileCardsLineState GetLineState(const PlayerProjectileData& projectile) const;

    /// The cards of a chest, for a player who uses these projectiles. Nothing while cards are off.
    ProjectileCardsReward GrantChest(Loadout loadout, int amount, int picks, std::span<const float> rarityWeights,
                                     std::string_view source);

    /// What a level-up will bring; and bringing it.
    ProjectileCardsReward GetLevelUpReward(const PlayerLevelUpSnapshot& levels, Loadout loadout) const;
    void GrantLevelUp(const PlayerLevelUpSnapshot& levels, Loadout loadout);

    void SpendForUpgrade(std::string_view projectileId, int amount, int newStep);

    /// The player wanted an upgrade and lacked cards; told once for each step.
    void ReportMissing(const PlayerProjectileData& projectile, const ProjectileUpgradeStatus& status);

    void AddCards(std::string_view projectileId, int amount, std::string_view source);

private:
    std::vector<ProjectileCardsRollLine> BuildLines(Loadout loadout) const;
    int GetMostCollected() const;
    bool TopUpOwnedLines();
    ItemValue Convert(std::span<const int> overflowByRarity) const;
    void Apply(const ProjectileCardsReward& reward, std::string_view source);
    void Track(std::string_view event, std::string_view tag, int first, int second, std::string_view what, int number);

    const ProjectileCardsRules& rules;
    ProjectileCardsDataManager& data;
    const ProjectileCardsRoller& roller;
    AnalyticsService& analytics;
    PlayerProjectileDataManager& projectiles;
    const PlayerProgressionDataManager& progression;
    const MetaProgressionConfigProvider& settings;
    InventoryStorage& inventory;
    PersistenceManager& persistence;

    Random random{Random(Random::Current()).Bits()}; // of its own; with the game's seed, chests come again, too
    OrderedMap<std::string, int> reportedMissingSteps;
    Subscription following;
};

} // namespace KV
