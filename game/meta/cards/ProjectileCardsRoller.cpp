/*
 * Deals the cards of a chest: it settles one rarity, chooses lines of it, and splits whole stacks
 * among them. The first line that isn't owned and has room fixes the rarity; without one,
 * DrawRarity draws it. PickLines fills the places that are left, and cards beyond a line's room
 * are counted as overflow. Nothing is kept between calls; only the caller's random generator moves
 * on.
 */
#include "game/meta/cards/ProjectileCardsRoller.h"

#include "engine/core/Random.h"

#include <algorithm>
#include <numeric>

namespace KV
{

namespace
{

/// The place of one of the weights, likelier the greater it is; rounding may lead past the last one, which then counts.
std::size_t Draw(std::span<const double> weights, Random& random)
{
    // With weights 1 and 3 and a random number of 0.5, left starts at 2, falls to 1 and then to
    // -2, so the second place wins.
    double left = random.Double() * std::accumulate(weights.begin(), weights.end(), 0.0);
    std::size_t last = 0;
    for (std::size_t i = 0; i < weights.size(); i++)
    {
        if (weights[i] <= 0) continue;
        last = i;
        left -= weights[i];
        if (left < 0) break;
    }
    return last;
}

} // namespace

ProjectileCardsRollResult ProjectileCardsRoller::Roll(std::span<const ProjectileCardsRollLine> lines, int amount,
                                                      int picks, std::span<const float> rarityWeights,
                                                      Random& random) const
{
    ProjectileCardsRollResult result;
    if (amount < 1 || picks < 1) return result;
    const auto isNew = [](const ProjectileCardsRollLine& line) { return !line.IsOwned && line.Room > 0; };
    const auto newLine = std::ranges::find_if(lines, isNew);
    Lines chosen;
    std::optional<ProjectileRarity> rarity;
    if (newLine != lines.end())
    {
        // Lines are held by address, so the caller's span must stay unchanged until the roll ends.
        chosen.push_back(&*newLine);
        rarity = newLine->Rarity;
    }
    else
        rarity = DrawRarity(lines, rarityWeights, random);
    if (!rarity)
    {
        // No line can take a card, so the whole amount, unscaled, counts as overflow of the first
        // rarity.
        result.OverflowByRarity.front() = amount;
        return result;
    }

    // At least one stack, as GetChestCards never pays less. No more lines are picked than there
    // are stacks, so each gets one or more.
    const int stacks = rules.GetChestCards(*rarity, amount) / ProjectileCardsRules::StackUnit;
    PickLines(lines, *rarity, std::min(picks, stacks) - static_cast<int>(chosen.size()), random, chosen);
    const int count = static_cast<int>(chosen.size());
    for (int i = 0; i < count; i++)
    {
        const ProjectileCardsRollLine& line = *chosen[static_cast<std::size_t>(i)];
        // Seven stacks for three lines make 15, 10 and 10 cards: the first lines get what is left
        // over, and a new line is first.
        int cards = (stacks / count + (i < stacks % count ? 1 : 0)) * ProjectileCardsRules::StackUnit;
        // This may add cards beyond the chest's own amount.
        if (!line.IsOwned) cards = std::max(cards, line.StarterCards - line.Collected);
        const int granted = std::min(cards, line.Room);
        if (granted > 0) result.Grants.push_back({line.Id, granted});
        result.OverflowByRarity[static_cast<std::size_t>(*rarity)] += cards - granted;
    }
    return result;
}

/// Only rarities of which some line can take cards.
std::optional<ProjectileRarity> ProjectileCardsRoller::DrawRarity(std::span<const ProjectileCardsRollLine> lines,
                                                                  std::span<const float> weights, Random& random)
{
    std::array<double, ProjectileRarityCount> possible{};
    // A rarity without room or without a weight stays at zero and can't be drawn.
    for (const ProjectileCardsRollLine& line : lines)
        if (const auto place = static_cast<std::size_t>(line.Rarity); line.Room > 0 && place < weights.size())
            possible[place] = std::max(0.f, weights[place]);
    if (std::ranges::all_of(possible, [](double weight) { return weight <= 0; })) return std::nullopt;
    return static_cast<ProjectileRarity>(Draw(possible, random));
}

void ProjectileCardsRoller::PickLines(std::span<const ProjectileCardsRollLine> lines, ProjectileRarity rarity,
                                      int count, Random& random, Lines& chosen) const
{
    Lines candidates;
    int mostCollected = 0;
    for (const ProjectileCardsRollLine& line : lines)
    {
        if (line.Rarity != rarity || line.Room < 1 || std::ranges::count(chosen, &line) > 0) continue;
        candidates.push_back(&line);
        mostCollected = std::max(mostCollected, line.Collected);
    }
    std::vector<double> weights;
    for (; count > 0 && !candidates.empty(); count--)
    {
        weights.clear();
        for (const ProjectileCardsRollLine* line : candidates)
            weights.push_back((static_cast<double>(mostCollected) - line->Collected + 1) *
                              (line->InLoadout ? rules.Settings().LoadoutWeight : 1));
        const auto picked = candidates.begin() + static_cast<std::ptrdiff_t>(Draw(weights, random));
        chosen.push_back(*picked);
        candidates.erase(picked);
    }
}

} // namespace KV
