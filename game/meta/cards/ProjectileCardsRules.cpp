/*
 * Turns the card settings into costs, ceilings and payouts. Rebuild checks the settings and caches
 * the running sums of the step costs, on which the step count and the ceilings rest, so it must
 * run again after each change of the settings. The other figures are read from the settings at
 * each call. Amounts are kept within the range of int by wide sums, clamps and the check of the
 * total cost.
 */
#include "game/meta/cards/ProjectileCardsRules.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Text.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <numeric>

namespace KV
{

namespace
{

constexpr int Most = std::numeric_limits<int>::max();

bool IsShare(float value)
{
    return value >= 0 && value <= 1; // false for what is no number, too
}

bool IsSound(const ProjectileCardsRarityConfig& rarity)
{
    return rarity.CardsScale > 0 && std::isfinite(rarity.CardsScale) && IsShare(rarity.StarterShare) &&
           rarity.OverflowPerCard >= 0 && std::isfinite(rarity.OverflowPerCard);
}

} // namespace

std::string ProjectileCardsSettings::GetError() const
{
    // This must come first, as the next check reads the front of the table.
    if (RequiredLevelByStep.empty() || RequiredLevelByStep.size() != CardsByStep.size())
        return "Step tables must have one length and must not be empty.";
    if (RequiredLevelByStep.front() != 1) return "The first step must be open at level one.";
    // Written as a negation so that a weight that is no number fails, too.
    if (!(LoadoutWeight >= 1) || !std::isfinite(LoadoutWeight) || !IsCurrency(OverflowItem) ||
        !IsShare(GateOverhangMin) || !IsShare(GateOverhangMax) || GateOverhangMin > GateOverhangMax)
        return "Distribution parameters are out of range.";
    if (std::ranges::any_of(CardsByStep, [](int cards) { return cards < 0; }) ||
        !std::ranges::is_sorted(RequiredLevelByStep))
        return "Card costs must not be negative and required levels must not fall.";
    // Summed in 64 bits, so the check itself can't overflow; Rebuild may then add in int.
    if (std::accumulate(CardsByStep.begin(), CardsByStep.end(), std::int64_t(0)) > Most)
        return "Total cards exceed the supported range.";
    if (std::ranges::any_of(LevelUpCardsByLevel, [](int cards) { return cards < 0; }))
        return "Level-up cards must not be negative.";
    if (Rarities.size() != ProjectileRarityCount) return "Every rarity needs one entry.";
    if (!std::ranges::all_of(Rarities, IsSound)) return "Rarity values are out of range.";
    return "";
}

ProjectileCardsRules::ProjectileCardsRules(std::shared_ptr<ProjectileCardsConfig> config) : config(std::move(config))
{
    Rebuild();
}

void ProjectileCardsRules::Rebuild()
{
    const std::string error = config->GetError();
    isValid = error.empty();
    // With broken settings this lone zero remains, so StepCount() is 0 and GetCeiling gives 0 at
    // every level.
    cumulativeCards = {0};
    if (!isValid) return Log::Error(fmt::format("Projectile cards config: {} The feature stays off.", error));
    // Costs of 10, 20 and 40 become 0, 10, 30 and 70: entry n is the price of the first n steps.
    for (const int cards : config->CardsByStep)
        cumulativeCards.push_back(cumulativeCards.back() + cards);
}

int ProjectileCardsRules::GetCardsForStep(int step) const
{
    const auto place = static_cast<std::size_t>(step);
    return step >= 0 && place < config->CardsByStep.size() ? config->CardsByStep[place] : 0;
}

int ProjectileCardsRules::GetCumulativeCards(int step) const
{
    return cumulativeCards[static_cast<std::size_t>(std::clamp(step, 0, StepCount()))];
}

int ProjectileCardsRules::GetGateStep(int level) const
{
    const std::vector<int>& levels = config->RequiredLevelByStep;
    // Levels 1, 3 and 5 give step 2 at player level 3. When all steps are open, the result is the
    // length of the table. The search relies on levels that don't fall, which GetError checks.
    return static_cast<int>(std::ranges::find_if(levels, [&](int needed) { return level < needed; }) - levels.begin());
}

int ProjectileCardsRules::GetCeiling(std::string_view projectileId, int level) const
{
    const int gate = GetGateStep(level);
    if (gate >= StepCount()) return GetCumulativeCards(StepCount());
    const int cards = GetCardsForStep(gate);
    const float share = config->GateOverhangMin +
                        (config->GateOverhangMax - config->GateOverhangMin) * Clamp01(GetSpread(projectileId, gate));
    // With 30 cards before the gate, a step cost of 40 and a share of 0.5, the ceiling is 50. Even
    // a full share stops at 39 extra, so the closed step can't be collected whole; a free step
    // adds nothing.
    const int extra = std::max(0, std::min(ToInt32(share * static_cast<float>(cards)), cards - 1));
    return GetCumulativeCards(gate) + extra;
}

ProjectileCardsLineState ProjectileCardsRules::GetLineState(std::string_view projectileId, int step, int stock,
                                                            int level) const
{
    const std::int64_t collected = std::int64_t(GetCumulativeCards(step)) + stock;
    // A line may already be above its ceiling, for instance after the settings were lowered; it
    // then has no room, not a negative one.
    const std::int64_t room = GetCeiling(projectileId, level) - collected;
    return {static_cast<int>(std::min<std::int64_t>(collected, Most)),
            static_cast<int>(std::clamp<std::int64_t>(room, 0, Most))};
}

int ProjectileCardsRules::GetStarterCards(ProjectileRarity rarity, int mostCollected) const
{
    return RoundDownToStack(Of(rarity).StarterShare * static_cast<float>(mostCollected));
}

int ProjectileCardsRules::GetLevelUpCards(int level) const
{
    const auto place = static_cast<std::size_t>(level - 1);
    return level > 0 && place < config->LevelUpCardsByLevel.size() ? config->LevelUpCardsByLevel[place] : 0;
}

int ProjectileCardsRules::GetChestCards(ProjectileRarity rarity, int amount) const
{
    // Half a stack is added before rounding down, which gives the nearest stack: at a scale of 1,
    // 12 cards make 10 and 13 make 15. The lower bound of one stack keeps the roller from having
    // nothing to deal.
    return std::max(StackUnit, RoundDownToStack(Of(rarity).CardsScale * static_cast<float>(amount) + 2.5f));
}

int ProjectileCardsRules::GetOverflowValue(ProjectileRarity rarity, int cards) const
{
    if (cards < 1) return 0;
    // Halves go to the even number: at 0.5 items per card, 5 cards bring 2 and 7 bring 4. Even a
    // rate of zero brings one item.
    return std::max(1, ToInt32(RoundHalfEven(Of(rarity).OverflowPerCard * static_cast<float>(cards))));
}

int ProjectileCardsRules::RoundDownToStack(float cards)
{
    // The number of stacks is capped before multiplying, so the product stays within int.
    return std::min(ToInt32(cards / StackUnit), Most / StackUnit) * StackUnit;
}

float ProjectileCardsRules::GetSpread(std::string_view projectileId, int gate)
{
    // An FNV-1a style mix over UTF-16 units, with unsigned arithmetic that wraps by design. It
    // uses no seed or saved state, so a line keeps its number between runs; changing anything here
    // moves the ceilings of existing players.
    constexpr std::uint32_t basis = 2166136261, prime = 16777619, parts = 1000;
    std::uint32_t mixed = basis;
    for (const char16_t unit : ToUtf16(projectileId))
        mixed = (mixed ^ unit) * prime;
    mixed = (mixed ^ static_cast<std::uint32_t>(gate)) * prime;
    // The remainder runs from 0 to 999, so dividing by 999 reaches both 0 and 1.
    return static_cast<float>(mixed % parts) / (parts - 1);
}

} // namespace KV
