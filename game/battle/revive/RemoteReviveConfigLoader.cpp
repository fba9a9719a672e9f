/*
 * Passes a remote document to the base class first, and only then limits the five numeric settings
 * it may have changed.
 */
#include "game/battle/revive/RemoteReviveConfigLoader.h"

namespace KV
{

void RemoteReviveConfigLoader::LoadRemoteData(const RemoteReviveConfigData& data)
{
    RemoteFieldsLoader::LoadRemoteData(data);
    Limit(&ReviveConfig::RestoredHealthPercent, &ReviveConfig::OpponentHealthPercentThreshold,
          &ReviveConfig::CountdownSeconds, &ReviveConfig::CooldownGames, &ReviveConfig::HardCurrencyCost);
}

} // namespace KV
