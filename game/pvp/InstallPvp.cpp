#include "game/pvp/InstallPvp.h"

#include "engine/data/Assets.h"
#include "game/pvp/PvpService.h"
#include "game/pvp/RemotePvpConfigLoader.h"
#include "game/pvp/leagues/PvpTopPlayers.h"
#include "game/pvp/matchmaking/PvpLeagueOpponentProvider.h"
#include "game/pvp/matchmaking/PvpMatchmaker.h"
#include "game/pvp/screens/PvpResultScreen.h"
#include "game/pvp/screens/PvpScreen.h"
#include "game/pvp/screens/PvpSearchScreen.h"
#include "game/pvp/server/PvpPlayerReports.h"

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
    types.Add<PvpVersusProjectileViewModel>();
    types.Add<PvpVersusCardViewModel>();
    types.Add<PvpTrophiesRewardViewModel>();
    types.Add<PvpAbsenceDefeatScreen>();
    types.Add<PvpSearchScreenViewModel>();
    types.Add<PvpSearchScreen>();
    types.Add<PvpScreenViewModel>();
    types.Add<PvpScreen>();
}

void InstallPvpProgress(Builder& builder)
{
    Assets& assets = Assets::Current();
    builder.Use(assets.Load<PvpConfig>("Configs/Pvp"));
    builder.Use(assets.Load<PvpRewardsConfig>("Configs/PvpRewards"));
    builder.Use(assets.Load<PvpMatchmakingConfig>("Configs/PvpMatchmaking"));
    builder.Use(assets.Load<PvpLeaguesConfig>("Configs/PvpLeagues"));
    builder.Use(assets.Load<PvpLeaderboardConfig>("Configs/PvpLeaderboard"));
    builder.Add<PvpDataManager>().As<ISavable>();
    builder.Add<PvpAnalytics>();
    builder.Add<PvpServerHttpAdapter>();
    builder.Add<PvpServerClient>();
    builder.Add<PvpSnapshotSync>().As<IGameEntryPointLoadable>();
    builder.Add<PvpLeagueCache>().As<IGameEntryPointLoadable>();
    builder.Add<PvpPlayerReports>();
    builder.Add<PvpService>().As<ITrophies, IGameEntryPointLoadable>();
    builder.Add<PvpLeagueRoster>();
    builder.Add<PvpTopPlayers>();
    builder.Add<GeneratedPvpOpponentProvider>();
    builder.Add<PvpLeagueOpponentProvider>().As<IPvpOpponentProvider>();
}

void InstallPvp(Builder& builder)
{
    InstallPvpProgress(builder);
    builder.Add<RemotePvpConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<PvpMatchmaker>();
    builder.Add<PvpVersusCardFactory>();
    builder.Add<PvpScreenViewModel>();
}

} // namespace KV
