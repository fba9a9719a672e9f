/*
 * Declares a debug page titled Cards that works on the running game's card rules, service and
 * data, all handed in by reference. AddTo and Clear take only a flag, so which projectile and how
 * many cards must come from the members.
 */
#pragma once

#include "game/core/debug/DebugOptions.h"

namespace KV
{

// Names are enough here, as the class holds only references; code that calls into these types
// needs their headers.
class PersistenceManager;
class PlayerProgressionDataManager;
class PlayerProjectileData;
class PlayerProjectileDataManager;
class ProjectileCardsConfig;
class ProjectileCardsDataManager;
class ProjectileCardsRules;
class ProjectileCardsService;
class ProjectileUpgradeService;

/// Lets developers give and take cards.
class ProjectileCardsDebugOptions : public DebugOptions
{
public:
    ProjectileCardsDebugOptions(ProjectileCardsConfig& config, const ProjectileCardsRules& rules,
                                ProjectileCardsService& cards, ProjectileCardsDataManager& data,
                                ProjectileUpgradeService& upgrades, PlayerProjectileDataManager& projectiles,
                                const PlayerProgressionDataManager& progression, PersistenceManager& persistence)
        : DebugOptions("Cards"), config(config), rules(rules), cards(cards), data(data), upgrades(upgrades),
          projectiles(projectiles), progression(progression), persistence(persistence)
    {}

protected:
    void AddOptions(DebugPage& page) override;

private:
    std::string Describe(const PlayerProjectileData& projectile) const;
    const PlayerProjectileData& Selected() const;

    /// Of one, or of all.
    void AddTo(bool all);
    void Clear(bool all);
    void LogLines() const;

    // The page owns none of these, so they must outlive it. The rules are const here, so Rebuild
    // can't be called through them.
    ProjectileCardsConfig& config;
    const ProjectileCardsRules& rules;
    ProjectileCardsService& cards;
    ProjectileCardsDataManager& data;
    ProjectileUpgradeService& upgrades;
    PlayerProjectileDataManager& projectiles;
    const PlayerProgressionDataManager& progression;
    PersistenceManager& persistence;
    // The amount starts at two stacks of StackUnit.
    int selected = 0, amount = 10;
};

} // namespace KV
