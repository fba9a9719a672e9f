/*
 * Describes the remote document for the opponents' progression and the loader that applies it.
 * Each part is optional, and the loader fills a missing one from the present config before the
 * whole is checked and taken over. The loader holds references, so the config and the catalogue
 * must outlive it.
 */
#pragma once

#include "game/core/remote/RemoteConfigLoader.h"
#include "game/levels/opponents/OpponentProgressionConfig.h"
#include "game/meta/MetaProgressionConfigProvider.h"

namespace KV
{

struct RemoteOpponentProjectileEntry
{
    std::string ProjectileId;
    // At 0 the entry is refused by the config's check, which wants a stage of at least 1.
    int StartStage = 0;
    float InclusionWeight = 0, ShotWeight = 0;
};
BOOST_DESCRIBE_STRUCT(RemoteOpponentProjectileEntry, (), (ProjectileId, StartStage, InclusionWeight, ShotWeight))

/// Projectiles go by their ids in the player's catalogue.
struct RemoteOpponentProgressionConfigData
{
    // Empty isn't the same as missing: without a list the present points stay, but an empty one is
    // refused.
    std::optional<std::vector<OpponentProgressionPoint>> Points;
    std::optional<std::string> BasicProjectileId;
    std::optional<std::vector<RemoteOpponentProjectileEntry>> ProjectileSchedule;
};
BOOST_DESCRIBE_STRUCT(RemoteOpponentProgressionConfigData, (), (Points, BasicProjectileId, ProjectileSchedule))

/// Changes from afar how the campaign's opponents grow: all that the document says, or nothing.
class RemoteOpponentProgressionConfigLoader : public RemoteConfigLoader<RemoteOpponentProgressionConfigData>
{
public:
    RemoteOpponentProgressionConfigLoader(OpponentProgressionConfig& config, MetaProgressionConfigProvider& catalog)
        : RemoteConfigLoader(Json::Strict), config(config), catalog(catalog)
    {}

    std::string DataSource() const override { return Documents().OpponentProgression; }

protected:
    RemoteOpponentProgressionConfigData GetDefaultConfig() const override;
    void LoadRemoteData(const RemoteOpponentProgressionConfigData& data) override;

private:
    // Throws for an unknown id instead of returning null.
    std::shared_ptr<PlayerProjectileConfig> FindProjectile(const std::string& id) const;

    OpponentProgressionConfig& config;
    MetaProgressionConfigProvider& catalog;
};

} // namespace KV
