/*
 * Runs the life of a daily chest: TryEarn adds a closed one, TryGetNextPending hands out the
 * oldest, OpenPending pays it, TryMarkChecked ticks it off and ConsumePending removes it. The
 * counts live in the data manager, and its changes are passed on through Changed. Most changes are
 * made under a SavedChange, which is told to leave things unsaved when nothing has happened.
 * RefreshDay comes before decisions that depend on the day.
 */
#include "game/meta/chests/DailyChestsService.h"

#include "engine/core/Log.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/core/save/SavedChange.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr std::string_view SavingFailed = "Daily chests have changed, but saving failed: {0}";

struct DailyChestEarnedEvent
{
    int ChestIndex = 0;
    std::string Round; // "day" or "ad"
    int TotalCards = 0, ConvertedValue = 0;
    std::string ClockSource;
};
// A new field has to be named here too, or reflection won't see it.
BOOST_DESCRIBE_STRUCT(DailyChestEarnedEvent, (), (ChestIndex, Round, TotalCards, ConvertedValue, ClockSource))

} // namespace

ProjectileCardsReward ChestsService::Open(const ChestSettings& chest, ProjectileCardsService::Loadout loadout,
                                          std::string_view source)
{
    // The level is read when the chest is opened, not when it was earned.
    return cards.GrantChest(loadout, chest.GetCards(progression.Level()), chest.Picks, chest.RarityWeights, source);
}

DailyChestsService::DailyChestsService(std::shared_ptr<DailyChestsConfig> config, DailyChestsDataManager& data,
                                       ChestsService& chests, const ProjectileCardsRules& rules,
                                       ProjectileCardsDataManager& cards, PlayerProjectileDataManager& projectiles,
                                       const PlayerVehicleDataManager& vehicles, InventoryStorage& inventory,
                                       TrustedClock& clock, const RestrictionsProcessor& restrictions,
                                       AnalyticsService& analytics, PersistenceManager& persistence)
    : config(std::move(config)), data(data), chests(chests), rules(rules), cards(cards), projectiles(projectiles),
      vehicles(vehicles), inventory(inventory), clock(clock), restrictions(restrictions), analytics(analytics),
      persistence(persistence), following(data.Changed.Subscribe([this] { Changed.Raise(); }))
{}

Task<> DailyChestsService::OnEntryPointLoading()
{
    const std::string error = config->GetError();
    // Has to be set before Refresh, which does nothing while the feature is off.
    isConfigValid = error.empty();
    if (!isConfigValid) Log::Error(fmt::format("Daily chests config: {} The feature stays off.", error));
    Refresh();
    return {};
}

bool DailyChestsService::IsEnabled() const
{
    return isConfigValid && rules.IsEnabled();
}

bool DailyChestsService::IsAvailable() const
{
    return IsEnabled() && restrictions.IsPassed(config->ActivityRestrictions);
}

int DailyChestsService::CountPendingToday(bool uncheckedOnly) const
{
    return static_cast<int>(std::ranges::count_if(data.Pending(), [&](const auto& chest) {
        return data.IsOfToday(*chest) && !(uncheckedOnly && chest->IsChecked);
    }));
}

int DailyChestsService::OpenedCount() const
{
    // Chests that are earned but not yet ticked off are held back: with 3 earned, 2 waiting and 1
    // of these checked, 3 - 1 gives 2. The clamp covers a saved count that doesn't fit the present
    // row.
    return std::clamp(data.OpenedToday() - CountPendingToday(true), 0, static_cast<int>(Chests().size()));
}

bool DailyChestsService::IsDayComplete() const
{
    // Here a checked chest still counts as waiting until it is consumed. With 3 earned of 3 and 1
    // waiting, 2 >= 3 fails.
    return data.OpenedToday() - CountPendingToday(false) >= std::ssize(Chests());
}

bool DailyChestsService::CanOpenAdRound() const
{
    return IsAvailable() && IsDayComplete() && data.AdRoundsToday() < AdRoundsPerDay();
}

void DailyChestsService::SetAdOfferMuted(bool value)
{
    const SavedChange change(persistence, SavingFailed, data);
    data.SetAdOfferMuted(value);
}

void DailyChestsService::Refresh()
{
    if (!IsEnabled()) return;
    SavedChange change(persistence, SavingFailed, data);
    // The bubble calls this every second, so a save is due only when the day has really changed.
    if (!RefreshDay()) change.LeaveUnsaved();
}

/// By the player's own clock no day ever ends.
bool DailyChestsService::RefreshDay()
{
    // With the device's clock the stored day isn't touched at all, so a full row stays full.
    return clock.Source() != TrustedClockSource::Device && data.RefreshDay(clock.UtcNow(), config->ResetTime);
}

bool DailyChestsService::TryEarn()
{
    if (!IsAvailable()) return false;
    // A victory after the reset must count for the new day, so the day is ended before the row is
    // checked for room.
    RefreshDay();
    if (data.OpenedToday() >= std::ssize(Chests())) return false;
    // The count before adding is the index of the new chest: after 1 earned chest, the next gets
    // index 1 and the count becomes 2.
    data.AddPending(data.OpenedToday());
    return true;
}

bool DailyChestsService::TryOpenAdRound()
{
    SavedChange change(persistence, SavingFailed, data);
    // The day may end while the advert runs. Then the new day's chests come first and no round
    // opens, but the new day still has to be saved.
    const bool isNewDay = RefreshDay();
    const bool canOpen = CanOpenAdRound();
    if (canOpen) data.OpenAdRound();
    if (!canOpen && !isNewDay) change.LeaveUnsaved();
    return canOpen;
}

std::shared_ptr<ChestConfig> DailyChestsService::GetChest(const DailyChest& chest) const
{
    const auto& row = GetChests(chest.IsAdRound);
    // The saved index may lie outside a row that has become shorter: index 4 in a row of 3 gives
    // the last chest, 2.
    return row[static_cast<std::size_t>(std::clamp(chest.ChestIndex, 0, static_cast<int>(row.size()) - 1))];
}

bool DailyChestsService::OpenPending(DailyChest& chest)
{
    if (chest.Opened) return true;
    // One change spans all four stores, so that the payment and the opened mark get into the same
    // save.
    const SavedChange change(persistence, SavingFailed, inventory, projectiles, cards, data);
    const ProjectileCardsReward reward =
        chests.Open(*GetChest(chest), vehicles.GetLoadout(),
                    chest.IsAdRound ? ProjectileCardsSource::DailyChestAd : ProjectileCardsSource::DailyChest);
    // The chest goes without having been opened, but its place in the day stays used, as the
    // earned count isn't lowered.
    if (reward.IsEmpty())
    {
        data.RemovePending(chest);
        return false;
    }
    // Must come before TrackOpened, which reads the grants from the chest.
    DailyChestsDataManager::SetOpened(chest, reward.Grants, reward.Converted);
    TrackOpened(chest);
    return true;
}

void DailyChestsService::TrackOpened(const DailyChest& chest)
{
    int cardsInAll = 0;
    for (const ProjectileCardsGrant& grant : chest.Grants)
        cardsInAll += grant.Amount;
    // Sent when the chest is opened, despite the name; OpenPending returns early for an open
    // chest, so it isn't sent again.
    analytics.TrackEvent("daily_chest_earned",
                         DailyChestEarnedEvent{chest.ChestIndex, chest.IsAdRound ? "ad" : "day", cardsInAll,
                                               chest.Converted.Value, ToLower(EnumText(clock.Source()))});
}

/// An open chest may hold cards of projectiles that have left the game.
std::shared_ptr<DailyChest> DailyChestsService::TryGetNextPending()
{
    SavedChange change(persistence, SavingFailed, data);
    bool hasDropped = false;
    std::shared_ptr<DailyChest> next;
    while (!data.Pending().empty())
    {
        // A copy of the pointer, not a reference into the list: RemovePending below erases that
        // element.
        const std::shared_ptr<DailyChest> oldest = data.Pending().front();
        std::erase_if(oldest->Grants, [&](const ProjectileCardsGrant& grant) {
            return projectiles.TryGet(grant.ProjectileId) == nullptr;
        });
        // A closed chest is kept as it is, since its contents are dealt later. An open one needs a
        // grant or a converted value left to show.
        if (!oldest->Opened || !oldest->Grants.empty() || oldest->Converted.Value > 0)
        {
            next = oldest;
            break;
        }
        Log::Error(fmt::format("Daily chest {} holds nothing this build knows and is dropped.", oldest->ChestIndex));
        data.RemovePending(*oldest);
        hasDropped = true;
    }
    if (!hasDropped) change.LeaveUnsaved();
    return next;
}

bool DailyChestsService::TryMarkChecked(DailyChest& chest)
{
    if (std::exchange(chest.IsChecked, true)) return false;
    // The mark lives on the chest alone and the data manager doesn't report it, so it is announced
    // here. OpenedCount then rises, and the bubble's slot starts its check mark.
    Changed.Raise();
    return true;
}

void DailyChestsService::ConsumePending(const DailyChest& chest)
{
    const SavedChange change(persistence, SavingFailed, data);
    data.RemovePending(chest);
}

std::optional<TimeSpan> DailyChestsService::TimeUntilReset() const
{
    if (data.NextReset() == UtcTime()) return std::nullopt;
    // The end may already have passed, as the day ends only with a refresh; the countdown then
    // stands at zero.
    return std::max(TimeSpan(0), data.NextReset() - clock.UtcNow());
}

void DailyChestsService::DebugEarn()
{
    SavedChange change(persistence, SavingFailed, data);
    if (!TryEarn()) change.LeaveUnsaved();
}

void DailyChestsService::DebugStartNewDay()
{
    const SavedChange change(persistence, SavingFailed, data);
    data.StartNewDay();
    // Ends the day within the same change, unless the clock is the device's; then the past end
    // stays until a later refresh.
    RefreshDay();
}

void DailyChestsService::DebugResetAdRounds()
{
    const SavedChange change(persistence, SavingFailed, data);
    // Takes the day's own row, as Chests() may still give the advert row until the rounds are
    // cleared.
    data.ResetAdRounds(static_cast<int>(config->Chests.size()));
}

void DailyChestsService::DebugLockChests()
{
    const SavedChange change(persistence, SavingFailed, data);
    data.CompleteRound(static_cast<int>(Chests().size()));
}

} // namespace KV
