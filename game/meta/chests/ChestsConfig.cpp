/*
 * Validates chest settings and answers lookups on them. Each GetError returns the first problem it
 * meets, or an empty text; the daily settings check their rows through GetRowError, which asks
 * every chest in turn.
 */
#include "game/meta/chests/ChestsConfig.h"

#include "game/meta/cards/ProjectileCardsRules.h"

#include <cmath>
#include <fmt/format.h>
#include <numeric>

namespace KV
{

namespace
{

bool AreValidWeights(std::span<const float> weights)
{
    // Infinity passes the first comparison, so isfinite is needed as well; NaN fails both.
    const auto isSound = [](float weight) { return weight >= 0 && std::isfinite(weight); };
    // The start value must be a float: with an integer 0 each partial sum would be cut, and
    // weights of 0.5 and 0.4 would add up to 0.
    return weights.size() == ProjectileRarityCount && std::ranges::all_of(weights, isSound) &&
           std::accumulate(weights.begin(), weights.end(), 0.f) > 0;
}

/// `owner` is what has the row.
std::string GetRowError(std::span<const std::shared_ptr<ChestConfig>> chests, std::string_view owner)
{
    if (chests.empty()) return fmt::format("{} needs at least one chest.", owner);
    for (const auto& chest : chests)
    {
        if (!chest) return fmt::format("Every chest of {} must refer to the chest catalog.", ToLower(owner));
        if (const std::string error = chest->GetError(); !error.empty())
            return fmt::format("Chest {}: {}", chest->Id(), error);
    }
    return "";
}

} // namespace

std::string ChestSettings::GetError() const
{
    if (Picks < 1 || !AreValidWeights(RarityWeights))
        return "A chest needs at least one pick and a positive weight for some rarity, one weight per rarity.";
    if (CardsByLevel.empty()) return "A chest needs its cards by level.";
    // Starting at 0 forces the first level to be at least 1, and the strict comparison refuses
    // duplicates: levels 1, 5, 5 fail at the third row.
    int last = 0;
    for (const ChestCardsRow& row : CardsByLevel)
    {
        if (row.MinLevel <= last || row.Cards < 1)
            return "Cards by level need ascending levels and at least one card in every row.";
        last = row.MinLevel;
    }
    return CardsByLevel.front().MinLevel == 1 ? "" : "Cards by level must start at level one.";
}

// The last row that the player has reached wins: with 5 cards from level 1 and 8 from level 10,
// level 9 gives 5 and level 10 gives 8. The table must not be empty and must ascend, as GetError
// demands.
int ChestSettings::GetCards(int playerLevel) const
{
    int cards = CardsByLevel.front().Cards;
    for (const ChestCardsRow& row : CardsByLevel)
        if (row.MinLevel <= playerLevel) cards = row.Cards;
    return cards;
}

std::shared_ptr<ChestConfig> ChestsConfig::Find(std::string_view id) const
{
    // Empty entries are skipped, and the first match wins when an id occurs twice.
    const auto found = std::ranges::find_if(Configs, [&](const auto& chest) { return chest && chest->Id() == id; });
    return found == Configs.end() ? nullptr : *found;
}

std::string DailyChestsSettings::GetError() const
{
    if (!ResetTime.IsTimeOfDay()) return "The reset time must be a time of day.";
    if (const std::string error = GetRowError(Chests, "The day"); !error.empty()) return error;
    if (AdRoundsPerDay < 0) return "The rewarded rounds per day must not be negative.";
    // With no rewarded rounds AdChests is not looked at, so it may stay empty.
    return AdRoundsPerDay > 0 ? GetRowError(AdChests, "A rewarded round") : "";
}

} // namespace KV
