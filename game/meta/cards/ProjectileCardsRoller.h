#pragma once

#include "game/core/save/DailyChestsSaveData.h"
#include "game/meta/cards/ProjectileCardsRules.h"

#include <array>
#include <span>

namespace Engine
{
class Random;
}

namespace KV
{

/// A projectile as a chest sees it.
struct ProjectileCardsRollLine
{
    std::string Id;
    ProjectileRarity Rarity = ProjectileRarity::Common;
    bool IsOwned = false, InLoadout = false;
    int Collected = 0, Room = 0;
    int StarterCards = 0; // that it has at least when it opens
};

struct ProjectileCardsRollResult
{
    std::vector<ProjectileCardsGrant> Grants;
    std::array<int, ProjectileRarityCount> OverflowByRarity{}; // cards that fit nowhere
};

/// Deals the cards of a chest. One that opens a new projectile comes first; otherwise a rarity is drawn, and among its
/// lines those that lag behind and those that the player uses are likelier. They share the cards by stacks.
class ProjectileCardsRoller
{
public:
    explicit ProjectileCardsRoller(const ProjectileCardsRules& rules) : rules(rules) {}

    /// The line that opens earliest comes first among `lines`. At most `picks` of them share the cards.
    ProjectileCardsRollResult Roll(std::span<const ProjectileCardsRollLine> lines, int amount, int picks,
                                   std::span<const float> rarityWeights, Random& random) const;

private:
    using Lines = std::vector<const ProjectileCardsRollLine*>;

    static std::optional<ProjectileRarity> DrawRarity(std::span<const ProjectileCardsRollLine> lines,
                                                      std::span<const float> weights, Random& random);
    void PickLines(std::span<const ProjectileCardsRollLine> lines, ProjectileRarity rarity, int count, Random& random,
                   Lines& chosen) const;

    const ProjectileCardsRules& rules;
};

} // namespace KV
