/*
 * Makes the duels known to the rest of the game in two ways. RegisterPvpTypes enters their
 * configs, view models, screens and binders in a TypeRegistry, while the install functions load
 * the configs and add the services to a Builder. InstallPvp runs InstallPvpProgress first and then
 * adds matchmaking, alerts and screen models on top of it.
 */
#include "game/pvp/InstallPvp.h"

#include "engine/data/Assets.h"
#include "game/pvp/PvpService.h"
#include "game/pvp/RemotePvpConfigLoader.h"
#include "game/pvp/leagues/AppearWhenSeen.h"
#include "game/pvp/leagues/PvpLeagueChangeScreen.h"
#include "game/pvp/leagues/PvpLeagueScreen.h"
#include "game/pvp/leagues/PvpLeagueTableBinder.h"
#include "game/pvp/leagues/PvpLeaguesRoadBinder.h"
#include "game/pvp/leagues/PvpLeaguesScreen.h"
#include "game/pvp/leagues/PvpPlayerActionsPopup.h"
#include "game/pvp/leagues/PvpTopPlayers.h"
#include "game/pvp/matchmaking/PvpLeagueOpponentProvider.h"
#include "game/pvp/matchmaking/PvpMatchmaker.h"
#include "game/pvp/screens/PvpAlertsSystem.h"
#include "game/pvp/screens/PvpLockedPopup.h"
#include "game/pvp/screens/PvpResultScreen.h"
#include "game/pvp/screens/PvpScreen.h"
#include "game/pvp/screens/PvpSearchScreen.h"
#include "game/pvp/server/PvpPlayerReports.h"

namespace KV
{

void RegisterPvpTypes(TypeRegistry& types)
{
    // Configs with a GetFault hand it to Check; it returns a text that is empty when nothing is
    // wrong. A config that gains such a method has to be given to Check here as well, or the
    // registry won't know of it.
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
    types.Add<PvpLeagueWidgetViewModel>();
    types.Add<PvpTankViewModel>();
    types.Add<PvpScreenViewModel>();
    types.Add<PvpScreen>();
    types.Add<PvpLockedPopupViewModel>();
    types.Add<PvpLockedPopup>();
    types.Add<PvpLeagueRowViewModel>();
    types.Add<PvpLeaguePlayerRowViewModel>();
    types.Add<PvpLeagueScreenViewModel>();
    types.Add<PvpLeagueScreen>();
    types.Add<PvpLeagueTableBinder>();
    types.Add<PvpLeagueChangeScreenViewModel>();
    types.Add<PvpLeagueChangeScreen>();
    types.Add<PvpLeagueDemotionScreen>();
    types.Add<PvpLeaguesRewardViewModel>();
    types.Add<PvpLeaguesLeagueViewModel>();
    types.Add<PvpLeaguesScreenViewModel>();
    types.Add<PvpLeaguesScreen>();
    types.Add<PvpLeaguesRoadBinder>();
    types.Add<AppearWhenSeen>();
    types.Add<PvpPlayerActionsPopupViewModel>();
    types.Add<PvpPlayerActionsPopup>();
    types.Add<PvpReportSentPopup>();
}

void InstallPvpProgress(Builder& builder)
{
    Assets& assets = Assets::Current();
    // The configs are loaded right here, from the Assets that are current at the time of the call,
    // whereas the services below are only named by their types.
    builder.Use(assets.Load<PvpConfig>("Configs/Pvp"));
    builder.Use(assets.Load<PvpRewardsConfig>("Configs/PvpRewards"));
    builder.Use(assets.Load<PvpMatchmakingConfig>("Configs/PvpMatchmaking"));
    builder.Use(assets.Load<PvpLeaguesConfig>("Configs/PvpLeagues"));
    builder.Use(assets.Load<PvpLeaderboardConfig>("Configs/PvpLeaderboard"));
    // The progress of duels is part of the saved game, hence ISavable: its Load takes over the
    // duels' part of the save.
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
    // The generated provider is registered under its own type only. PvpLeagueOpponentProvider
    // alone stands for IPvpOpponentProvider, so the two don't compete for the interface.
    builder.Add<GeneratedPvpOpponentProvider>();
    builder.Add<PvpLeagueOpponentProvider>().As<IPvpOpponentProvider>();
}

void InstallPvp(Builder& builder)
{
    // Whoever calls InstallPvp must not call InstallPvpProgress as well, or everything in it would
    // be registered twice.
    InstallPvpProgress(builder);
    builder.Add<RemotePvpConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<PvpMatchmaker>();
    builder.Add<PvpVersusCardFactory>();
    builder.Add<PvpAlertsSystem>().As<IGameEntryPointLoadable>();
    // These two view models are added as services besides being registered as types; the other
    // view models are only registered as types here.
    builder.Add<PvpLeagueScreenViewModel>();
    builder.Add<PvpScreenViewModel>();
}

} // namespace KV
