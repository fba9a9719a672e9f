/*
 * Moves a difficulty between 0 and 1 after each battle and turns it into a tier and an opponent.
 */
#include "game/levels/opponents/AdaptiveDifficulty.h"

#include "game/common/WeightedRandom.h"
#include "game/levels/bots/Limits.h"

namespace KV
{

float AdaptiveDifficulty::Advance(float current, bool won, float targetWinRate, float stepDown)
{
    // The steps cancel out at the wished rate. With 0.6 and a step down of 0.1, a win adds about
    // 0.067, and six wins weigh as much as four losses. The rate must not be 0.
    const float change = won ? (1 - targetWinRate) * stepDown / targetWinRate : -stepDown;
    return std::clamp(current + change, 0.0f, 1.0f);
}

AdaptiveDifficulty::Choice AdaptiveDifficulty::Pick(std::span<const BotDifficultyTier> tiers, float difficulty)
{
    if (tiers.empty()) return {};
    const int last = static_cast<int>(tiers.size()) - 1;
    // Four tiers and 0.6 give 1.8: tier 1, or tier 2 with a chance of 0.8.
    const float place = std::clamp(difficulty, 0.0f, 1.0f) * static_cast<float>(last);
    int tier = static_cast<int>(place);
    if (tier < last && Random::Current().Value() < place - static_cast<float>(tier)) tier++;
    const auto* picked = WeightedRandom::Pick(tiers[tier].Difficulties, &WeightedBotDifficultyConfig::Weight);
    return {picked ? picked->Config : nullptr, tier};
}

bool IsValid(const std::vector<WeightedBotDifficultyConfig>& difficulties)
{
    return !difficulties.empty() && std::ranges::all_of(difficulties, [](const WeightedBotDifficultyConfig& one) {
        return one.Config && IsWeight(one.Weight);
    });
}

} // namespace KV
