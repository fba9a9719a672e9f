#include "game/battle/revive/RemoteReviveConfigLoader.h"

namespace KV
{

void RemoteReviveConfigLoader::LoadRemoteData(const RemoteReviveConfigData& data)
{
    RemoteFieldsLoader::LoadRemoteData(data);
    const auto limit = [this](auto... members) { ((config.*members = Limited(members, config.*members)), ...); };
    limit(&ReviveConfig::RestoredHealthPercent, &ReviveConfig::OpponentHealthPercentThreshold,
          &ReviveConfig::CountdownSeconds, &ReviveConfig::CooldownGames, &ReviveConfig::HardCurrencyCost);
}

} // namespace KV
