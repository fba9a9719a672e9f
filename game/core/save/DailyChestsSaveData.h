#pragma once

#include "game/core/inventory/ItemValue.h"

#include <string>
#include <vector>

namespace KV
{

/// So many cards of a projectile.
struct ProjectileCardsGrant
{
    std::string ProjectileId;
    int Amount = 0;

    bool operator==(const ProjectileCardsGrant&) const = default;
};
BOOST_DESCRIBE_STRUCT(ProjectileCardsGrant, (), (ProjectileId, Amount))

/// A chest that was earned and not yet taken: closed and unpaid, or open and paid.
struct DailyChestPendingEntry
{
    int ChestIndex = 0;              // in its row
    bool IsAdRound = false;          // of a row that an advert has opened
    std::int64_t PeriodUtcTicks = 0; // when the day ends in which it was earned; 0 when that wasn't known yet
    bool Opened = false;
    std::vector<ProjectileCardsGrant> Grants; // what it has paid
    ItemValue Converted;                      // for cards that fitted nowhere

    bool operator==(const DailyChestPendingEntry&) const = default;
};
BOOST_DESCRIBE_STRUCT(DailyChestPendingEntry, (), (ChestIndex, IsAdRound, PeriodUtcTicks, Opened, Grants, Converted))

struct DailyChestsSaveData
{
    int OpenedToday = 0;
    std::int64_t NextResetUtcTicks = 0;
    bool HasResetTime = false;
    std::int64_t ResetTimeTicks = 0;
    std::vector<DailyChestPendingEntry> Pending;
    int AdRoundsToday = 0;
    bool IsAdOfferMuted = false;
};
BOOST_DESCRIBE_STRUCT(DailyChestsSaveData, (),
                      (OpenedToday, NextResetUtcTicks, HasResetTime, ResetTimeTicks, Pending, AdRoundsToday,
                       IsAdOfferMuted))

} // namespace KV
