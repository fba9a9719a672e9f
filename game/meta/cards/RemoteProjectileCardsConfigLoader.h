/*
 * Describes the card settings that can come from remote data and the loader that applies them to
 * the shared config and then has the rules rebuilt. The loader keeps only a reference to the
 * rules, so they must outlive it.
 */
#pragma once

#include "game/core/remote/RemoteFieldsLoader.h"
#include "game/meta/cards/ProjectileCardsRules.h"
#include "game/meta/remote/MetaJson.h"

namespace KV
{

/// The publisher's figures for cards. They count as a whole or not at all.
struct RemoteProjectileCardsConfigData
{
    // Optional, so that a figure left out can be told from one that was sent as false or zero.
    std::optional<bool> Enabled;
    std::optional<float> GateOverhangMin, GateOverhangMax, LoadoutWeight;
    std::optional<int> TopUpRevision;
    std::optional<ItemType> OverflowItem;
    std::optional<std::vector<ProjectileCardsRarityConfig>> Rarities;
    // The first two must be as long as the local tables, or the whole set is refused.
    std::optional<std::vector<int>> RequiredLevelByStep, CardsByStep, LevelUpCardsByLevel;
};
// Reflection sees only the members listed here, so a new field must be added to this list too.
BOOST_DESCRIBE_STRUCT(RemoteProjectileCardsConfigData, (),
                      (Enabled, GateOverhangMin, GateOverhangMax, LoadoutWeight, TopUpRevision, OverflowItem, Rarities,
                       RequiredLevelByStep, CardsByStep, LevelUpCardsByLevel))

class RemoteProjectileCardsConfigLoader
    : public RemoteFieldsLoader<RemoteProjectileCardsConfigData, ProjectileCardsSettings>
{
public:
    RemoteProjectileCardsConfigLoader(ProjectileCardsConfig& config, ProjectileCardsRules& rules)
        : RemoteFieldsLoader(config), rules(rules)
    {}

    std::string DataSource() const override { return Documents().ProjectileCards; }

protected:
    void LoadRemoteData(const RemoteProjectileCardsConfigData& data) override;

private:
    ProjectileCardsRules& rules;
};

} // namespace KV
