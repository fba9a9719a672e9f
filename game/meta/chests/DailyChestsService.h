#pragma once

#include "game/core/adverts/IAdsService.h"
#include "game/core/analytics/AnalyticsService.h"
#include "game/core/clock/TrustedClock.h"
#include "game/meta/cards/ProjectileCardsService.h"
#include "game/meta/chests/ChestsConfig.h"
#include "game/meta/chests/DailyChestsDataManager.h"

namespace KV
{

class PlayerVehicleDataManager;
class RestrictionsProcessor;

/// Opens chests: deals their cards at the player's level.
class ChestsService
{
public:
    ChestsService(ProjectileCardsService& cards, const PlayerProgressionDataManager& progression)
        : cards(cards), progression(progression)
    {}

    /// Whoever calls it saves.
    ProjectileCardsReward Open(const ChestSettings& chest, ProjectileCardsService::Loadout loadout,
                               std::string_view source);

private:
    ProjectileCardsService& cards;
    const PlayerProgressionDataManager& progression;
};

/// Victories earn the chests of the day, one each; once all are open, adverts bring more rounds. In every save a chest
/// is either closed and unpaid, or open and paid.
class DailyChestsService : public Living, public IGameEntryPointLoadable
{
public:
    static constexpr AdsPlacement AdPlacement = AdsPlacement::DailyChest;

    DailyChestsService(std::shared_ptr<DailyChestsConfig> config, DailyChestsDataManager& data, ChestsService& chests,
                       const ProjectileCardsRules& rules, ProjectileCardsDataManager& cards,
                       PlayerProjectileDataManager& projectiles, const PlayerVehicleDataManager& vehicles,
                       InventoryStorage& inventory, TrustedClock& clock, const RestrictionsProcessor& restrictions,
                       AnalyticsService& analytics, PersistenceManager& persistence);

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override;

    /// There are chests only while there are cards.
    bool IsEnabled() const;

    /// Victories earn some now.
    bool IsAvailable() const;

    /// The row of the present round. Always the configuration's own, so its address tells rounds apart.
    const std::vector<std::shared_ptr<ChestConfig>>& Chests() const { return GetChests(data.AdRoundsToday() > 0); }

    /// How many of them are shown as ticked off.
    int OpenedCount() const;

    /// All of them were earned and taken.
    bool IsDayComplete() const;

    int AdRoundsPerDay() const { return IsEnabled() ? config->AdRoundsPerDay : 0; }

    int AdRoundsToday() const { return std::min(data.AdRoundsToday(), AdRoundsPerDay()); }

    bool CanOpenAdRound() const;

    std::shared_ptr<Sprite> AdRoundIcon() const { return GetChests(true).front()->Icon; }

    bool IsAdOfferMuted() const { return data.IsAdOfferMuted(); }

    void SetAdOfferMuted(bool value);

    const DailyChestsConfig& Config() const { return *config; }

    /// Ends the day when it is over.
    void Refresh();

    /// For a victory. Whoever calls it saves.
    bool TryEarn();

    /// The player has watched the advert.
    bool TryOpenAdRound();

    std::shared_ptr<ChestConfig> GetChest(const DailyChest& chest) const;

    /// Pays what is in it, once. False when there was nothing, and the chest is gone.
    bool OpenPending(DailyChest& chest);

    /// The oldest one, or null.
    std::shared_ptr<DailyChest> TryGetNextPending();

    /// The player has seen it ticked off; true the first time.
    bool TryMarkChecked(DailyChest& chest);

    /// The player has taken what was in it.
    void ConsumePending(const DailyChest& chest);

    /// Nothing while that isn't known.
    std::optional<TimeSpan> TimeUntilReset() const;

    /// Chests were earned, ticked off, opened or taken, or a day has ended.
    Event<> Changed;

    // For developers.
    void DebugEarn();
    void DebugStartNewDay();
    void DebugResetAdRounds();
    void DebugLockChests();

private:
    const std::vector<std::shared_ptr<ChestConfig>>& GetChests(bool isAdRound) const
    {
        return isAdRound && !config->AdChests.empty() ? config->AdChests : config->Chests;
    }

    int CountPendingToday(bool uncheckedOnly) const;
    bool RefreshDay();
    void TrackOpened(const DailyChest& chest);

    std::shared_ptr<DailyChestsConfig> config;
    DailyChestsDataManager& data;
    ChestsService& chests;
    const ProjectileCardsRules& rules;
    ProjectileCardsDataManager& cards;
    PlayerProjectileDataManager& projectiles;
    const PlayerVehicleDataManager& vehicles;
    InventoryStorage& inventory;
    TrustedClock& clock;
    const RestrictionsProcessor& restrictions;
    AnalyticsService& analytics;
    PersistenceManager& persistence;
    bool isConfigValid = false;
    Subscription following;
};

} // namespace KV
