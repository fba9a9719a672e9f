/*
 * Keeps the counts of the present day and the list of chests that wait, and moves both to and from
 * the save. The end of the day doubles as its identity: a chest belongs to today while its
 * PeriodUtcTicks equals NextResetUtcTicks. So when a day ends, waiting chests stay in the list but
 * stop counting for today.
 */
#include "game/meta/chests/DailyChestsDataManager.h"

#include <algorithm>

namespace KV
{

namespace
{

/// What an old or damaged save says of a chest, as far as it can be true.
DailyChestPendingEntry Repair(DailyChestPendingEntry entry)
{
    std::erase_if(entry.Grants, [](const ProjectileCardsGrant& grant) { return grant.Amount < 1; });
    if (!entry.Converted.IsPositive()) entry.Converted = {};
    // A chest that has paid something must count as opened, or it would pay again: a closed entry
    // with a grant of 5 cards becomes an open one.
    entry.Opened = entry.Opened || !entry.Grants.empty() || entry.Converted.Value > 0;
    return entry;
}

} // namespace

bool DailyChestsDataManager::RefreshDay(UtcTime now, const DailyTimeData& resetTime)
{
    const std::int64_t timeOfDay = resetTime.ToTimeOfDay().count();
    // An end that has passed clears the counts. An end that is unknown, too far off or based on
    // another reset time is just moved, and the counts stay.
    if (data.NextResetUtcTicks > 0 && now >= NextReset())
    {
        data.OpenedToday = data.AdRoundsToday = 0;
        data.NextResetUtcTicks = FindReset(now, resetTime, NextReset()).time_since_epoch().count();
    }
    else if (data.NextResetUtcTicks == 0 || NextReset() - now > LongestDay || !data.HasResetTime ||
             data.ResetTimeTicks != timeOfDay)
        MoveNextReset(FindReset(now, resetTime));
    else
        return false;
    data.HasResetTime = true;
    data.ResetTimeTicks = timeOfDay;
    Notify();
    return true;
}

/// The day goes on, with its chests.
void DailyChestsDataManager::MoveNextReset(UtcTime next)
{
    const std::int64_t ticks = next.time_since_epoch().count();
    // Must come before the new end is stored, since IsOfToday compares with the old one. Moving
    // 500 to 800 takes along chests marked 500 and leaves those marked 200.
    for (const auto& chest : pending)
        if (IsOfToday(*chest)) chest->PeriodUtcTicks = ticks;
    data.NextResetUtcTicks = ticks;
}

void DailyChestsDataManager::AddPending(int chestIndex)
{
    data.OpenedToday++;
    // The round is noted now, because the chest may be opened after another round has begun.
    pending.push_back(std::make_shared<DailyChest>(DailyChestPendingEntry{
        .ChestIndex = chestIndex, .IsAdRound = data.AdRoundsToday > 0, .PeriodUtcTicks = data.NextResetUtcTicks}));
    Notify();
}

void DailyChestsDataManager::OpenAdRound()
{
    data.OpenedToday = 0;
    data.AdRoundsToday++;
    Notify();
}

void DailyChestsDataManager::SetAdOfferMuted(bool value)
{
    if (std::exchange(data.IsAdOfferMuted, value) != value) Notify();
}

void DailyChestsDataManager::SetOpened(DailyChest& chest, std::vector<ProjectileCardsGrant> grants,
                                       const ItemValue& converted)
{
    chest.Opened = true;
    chest.Grants = std::move(grants);
    chest.Converted = converted;
}

void DailyChestsDataManager::RemovePending(const DailyChest& chest)
{
    // Compares addresses, so chests with equal contents are told apart. The list may hold the last
    // pointer, so `chest` may be gone afterwards.
    if (std::erase_if(pending, [&](const auto& one) { return one.get() == &chest; }) > 0) Notify();
}

void DailyChestsDataManager::ResetAdRounds(int dayChests)
{
    data.OpenedToday = dayChests;
    data.AdRoundsToday = 0;
    Notify();
}

void DailyChestsDataManager::CompleteRound(int roundChests)
{
    data.OpenedToday = roundChests;
    // Chests that still wait are subtracted from the earned ones, so the round wouldn't count as
    // complete with them.
    std::erase_if(pending, [&](const auto& chest) { return IsOfToday(*chest); });
    Notify();
}

void DailyChestsDataManager::StartNewDay()
{
    data.OpenedToday = data.AdRoundsToday = 0;
    // Not 0, which means unknown and would make RefreshDay keep the counts.
    data.NextResetUtcTicks = 1; // long ago
    Notify();
}

void DailyChestsDataManager::ResetProgress()
{
    data = {};
    pending.clear();
    Notify();
}

void DailyChestsDataManager::Load(const SaveData& save)
{
    data = save.DailyChests;
    data.Pending.clear();
    data.OpenedToday = std::max(0, data.OpenedToday);
    data.AdRoundsToday = std::max(0, data.AdRoundsToday);
    data.NextResetUtcTicks = std::clamp<std::int64_t>(data.NextResetUtcTicks, 0, LastTick.count());
    pending.clear();
    for (const DailyChestPendingEntry& entry : save.DailyChests.Pending)
        pending.push_back(std::make_shared<DailyChest>(Repair(entry)));
    Notify();
}

void DailyChestsDataManager::Save(SaveData& save)
{
    // `data.Pending` is kept empty since Load, so this clears the old list in the save before the
    // chests are added.
    save.DailyChests = data;
    for (const auto& chest : pending)
        save.DailyChests.Pending.push_back(*chest);
}

} // namespace KV
