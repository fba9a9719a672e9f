/*
 * Picks who drives an opponent, by weight alone or by a stored difficulty that follows wins and
 * losses, and tells whether a pool can be used. The selectors don't change when they are asked:
 * Pick reads the stored difficulty and Advance returns the next one, which the caller has to keep.
 * A pool's check goes from the manual entity to the selector and then to the arsenals of its bots,
 * and stops at the first fault.
 */
#include "game/levels/opponents/OpponentPoolConfig.h"

#include "engine/core/Text.h"
#include "game/common/WeightedRandom.h"

#include <fmt/format.h>
#include <set>

namespace KV
{

std::vector<std::shared_ptr<BotDifficultyConfig>> WeightedOpponentBotSelector::Configs() const
{
    std::vector<std::shared_ptr<BotDifficultyConfig>> configs;
    for (const WeightedBotDifficultyConfig& one : Difficulties)
        configs.push_back(one.Config);
    return configs;
}

// The stored difficulty is ignored here. Null comes back when the draw finds nothing.
std::shared_ptr<BotDifficultyConfig> WeightedOpponentBotSelector::Pick(std::optional<float>) const
{
    const auto* picked = WeightedRandom::Pick(Difficulties, &WeightedBotDifficultyConfig::Weight);
    return picked ? picked->Config : nullptr;
}

std::string WeightedOpponentBotSelector::GetFault() const
{
    return IsValid(Difficulties) ? "" : "Weighted bots require at least one config with a finite positive weight.";
}

std::vector<std::shared_ptr<BotDifficultyConfig>> AdaptiveOpponentBotSelector::Configs() const
{
    std::vector<std::shared_ptr<BotDifficultyConfig>> configs;
    for (const BotDifficultyTier& tier : Tiers)
        for (const WeightedBotDifficultyConfig& one : tier.Difficulties)
            configs.push_back(one.Config);
    return configs;
}

std::shared_ptr<BotDifficultyConfig> AdaptiveOpponentBotSelector::Pick(std::optional<float> difficulty) const
{
    return AdaptiveDifficulty::Pick(Tiers, difficulty.value_or(StartDifficulty)).Config;
}

// Before the first battle nothing is stored, so the first result moves StartDifficulty: with the
// defaults it goes on from 0.5.
std::optional<float> AdaptiveOpponentBotSelector::Advance(std::optional<float> difficulty, bool won) const
{
    return AdaptiveDifficulty::Advance(difficulty.value_or(StartDifficulty), won, TargetWinRate, DifficultyStepDown);
}

std::string AdaptiveOpponentBotSelector::GetFault() const
{
    const bool isValid =
        !Tiers.empty() && std::ranges::all_of(Tiers, [](const auto& tier) { return IsValid(tier.Difficulties); });
    return isValid ? "" : "Adaptive bots require tiers, each with at least one config with a finite positive weight.";
}

void AdaptiveOpponentBotSelector::Mark(Marks<AdaptiveOpponentBotSelector>& marks)
{
    // RemoteOpponentPoolsConfigLoader clamps to these same bounds, so change them in both places.
    marks[&AdaptiveOpponentBotSelector::TargetWinRate].Range(0.05, 0.95);
    marks[&AdaptiveOpponentBotSelector::DifficultyStepDown].Range(0.001, 1);
    marks[&AdaptiveOpponentBotSelector::StartDifficulty].Range(0, 1);
}

std::string OpponentNamesPoolConfig::GetFault() const
{
    // Trimmed for this test alone: the set below compares names as they are written.
    const auto isBlank = [](const std::string& name) { return Trim(name).empty(); };
    const bool isUsable = !Names.empty() && std::ranges::none_of(Names, isBlank) &&
                          std::set(Names.begin(), Names.end()).size() == Names.size();
    return isUsable ? "" : "Names must be different and not blank.";
}

std::string OpponentPoolConfig::GetFault() const
{
    if (IsManual() && (!ManualEntity || ManualHealth < 1)) return "Manual opponents require an entity and positive HP.";
    if (!BotSelector) return "";
    if (std::string fault = BotSelector->GetFault(); !fault.empty()) return fault;
    // The entity can't be null from here on, as the first check refuses that for manual pools.
    // Arsenals are checked for vehicles alone.
    if (!IsManual() || !dynamic_cast<const VehicleConfig*>(ManualEntity.get())) return "";
    for (const auto& config : BotSelector->Configs())
        if (const std::string fault = config->GetArsenalFault(); !fault.empty())
            return fmt::format("{} / {}: {}", ManualEntity->Id(), config->Id(), fault);
    return "";
}

} // namespace KV
