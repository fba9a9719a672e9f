#pragma once

#include "game/core/GameConfig.h"
#include "game/core/remote/RemoteConfigLoader.h"

namespace KV
{

struct RemoteGameConfigData
{
    std::optional<Restrictions> MovementAvailabilityRestrictions, StartGameplayScreenRestrictions,
        LevelEndInterstitialRestrictions;
    bool AllowMoveDuringOpponentShotPhase = false; // decided by every document, also by one that doesn't name it
};
BOOST_DESCRIBE_STRUCT(RemoteGameConfigData, (),
                      (MovementAvailabilityRestrictions, StartGameplayScreenRestrictions,
                       LevelEndInterstitialRestrictions, AllowMoveDuringOpponentShotPhase))

class RemoteGameConfigLoader : public RemoteConfigLoader<RemoteGameConfigData>
{
public:
    explicit RemoteGameConfigLoader(GameConfig& config) : config(config) {}

    std::string DataSource() const override { return Documents().Game; }

protected:
    RemoteGameConfigData GetDefaultConfig() const override
    {
        return {config.MovementAvailabilityRestrictions, config.StartGameplayScreenRestrictions,
                config.LevelEndInterstitialRestrictions, config.MovementDuringOpponentShotEnabled};
    }

    void LoadRemoteData(const RemoteGameConfigData& data) override
    {
        Override(config.MovementAvailabilityRestrictions, data.MovementAvailabilityRestrictions);
        Override(config.StartGameplayScreenRestrictions, data.StartGameplayScreenRestrictions);
        Override(config.LevelEndInterstitialRestrictions, data.LevelEndInterstitialRestrictions);
        config.MovementDuringOpponentShotEnabled = data.AllowMoveDuringOpponentShotPhase;
    }

private:
    GameConfig& config;
};

} // namespace KV
