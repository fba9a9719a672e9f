/*
 * Connects the start screen's commands to what they open, and leads from the start command to the
 * battle. The daily chest offer comes first, and its result decides whether the mission is asked
 * to start or the player may choose again.
 */
#include "game/campaign/StartGameplayScreen.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hud/OpenScreenCommand.h"
#include "game/hud/settings/SettingsScreen.h"
#include "game/meta/chests/DailyChestCommands.h"
#include "game/pvp/screens/OpenPvpCommand.h"

namespace KV
{

void StartGameplayScreenViewModel::OnEnabled()
{
    Chests.Value()->Enable();
    WhileEnabled(StartGameplay.Subscribe([this] {
        // Blocks a second start while the offer is still open.
        SetStartAllowed(false);
        Forget(StartAsync(Activity()), this);
    }));
    WhileEnabled(OpenSettings.Subscribe([this] { commands.Create<OpenScreenCommand<SettingsScreen>>()->Execute(); }));
    WhileEnabled(OpenPvp.Subscribe([this] { commands.Create<OpenPvpCommand>()->Execute(); }));
}

/// An offer that fails holds no battle back.
Task<> StartGameplayScreenViewModel::StartAsync(Token activity)
{
    // Cancelled as soon as either the screen's activity or the frame's lifetime ends.
    const CancellationSource end = CancellationSource::Linked({activity, uiFrame.Lifetime()});
    const auto offer = commands.Create<TryShowDailyChestAdPopupCommand>()->WithCancellation(end.GetToken());
    const Outcome<> offered = co_await Settle(offer->ExecuteAsync());
    if (offered.IsFailed()) Log::Error("Daily chests warning failed: " + DescribeError(offered.Failure()), this);
    // Only an offer that ended without failing and without a confirmed battle counts as a refusal.
    // A failed one goes on to the mission, unless the start was cancelled.
    if (end.IsCancelled() || (!offered.IsFailed() && !offer->IsBattleConfirmed()))
    {
        SetStartAllowed(true);
        co_return;
    }
    IPreBattle& mission = *preBattle; // fails when the mission has gone meanwhile: then nothing may stay blocked
    // Held in a member, so the block outlasts this coroutine until LetGo releases it.
    starting = uiFrame.BlockInteraction();
    mission.RequestStart();
}

} // namespace KV
