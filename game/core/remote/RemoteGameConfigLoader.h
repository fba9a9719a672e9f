/*
 * Lays the publisher's game document over GameConfig. RemoteFieldsLoader copies the restrictions
 * by name. AllowMoveDuringOpponentShotPhase belongs to a field with another name, so it is listed
 * as the loader's own member and copied by hand, once in each direction.
 */
#pragma once

#include "game/core/GameConfig.h"
#include "game/core/remote/RemoteFieldsLoader.h"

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

class RemoteGameConfigLoader : public RemoteFieldsLoader<RemoteGameConfigData, GameConfig,
                                                         &RemoteGameConfigData::AllowMoveDuringOpponentShotPhase>
{
public:
    using RemoteFieldsLoader::RemoteFieldsLoader;

    std::string DataSource() const override { return Documents().Game; }

protected:
    RemoteGameConfigData GetDefaultConfig() const override
    {
        RemoteGameConfigData data = RemoteFieldsLoader::GetDefaultConfig();
        // Without this line the logged default would show false whatever the configuration says.
        data.AllowMoveDuringOpponentShotPhase = config.MovementDuringOpponentShotEnabled;
        return data;
    }

    void LoadRemoteData(const RemoteGameConfigData& data) override
    {
        RemoteFieldsLoader::LoadRemoteData(data);
        // There is no test for a missing value: a document with only
        // LevelEndInterstitialRestrictions turns a true here into false. An empty document doesn't
        // get this far, since TryDeserialize refuses it.
        config.MovementDuringOpponentShotEnabled = data.AllowMoveDuringOpponentShotPhase;
    }
};

} // namespace KV
