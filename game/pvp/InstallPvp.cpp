#include "game/pvp/InstallPvp.h"

#include "engine/data/Assets.h"
#include "game/pvp/PvpDataManager.h"
#include "game/pvp/RemotePvpConfigLoader.h"

namespace KV
{

void RegisterPvpTypes(TypeRegistry& types)
{
    types.Add<PvpConfig>().Check(&PvpConfig::GetFault);
    types.Add<PvpRewardsConfig>().Check(&PvpRewardsConfig::GetFault);
    types.Add<PvpMatchmakingConfig>().Check(&PvpMatchmakingConfig::GetFault);
    types.Add<PvpLeagueConfig>();
    types.Add<PvpLeaguesConfig>().Check(&PvpLeaguesConfig::GetFault);
    types.Add<PvpLeaderboardConfig>();
}

void InstallPvp(Builder& builder)
{
    Assets& assets = Assets::Current();
    builder.Use(assets.Load<PvpConfig>("Configs/Pvp"));
    builder.Use(assets.Load<PvpRewardsConfig>("Configs/PvpRewards"));
    builder.Use(assets.Load<PvpMatchmakingConfig>("Configs/PvpMatchmaking"));
    builder.Use(assets.Load<PvpLeaguesConfig>("Configs/PvpLeagues"));
    builder.Use(assets.Load<PvpLeaderboardConfig>("Configs/PvpLeaderboard"));
    builder.Add<RemotePvpConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<PvpDataManager>().As<ISavable>();
}

} // namespace KV
