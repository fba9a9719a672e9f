#pragma once

#include "engine/inject/Roles.h"
#include "engine/ui/UIFrame.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/common/CancellationScope.h"

namespace KV
{

class CommandsFactory;
class PvpBattleSession;

/// Leads from the end of a duel back to the player's vehicles: result, league, advert. What fails on the way is
/// skipped.
class PvpFinishSystem : public Living, public IGameplaySubSystem, public IDisposable
{
public:
    PvpFinishSystem(UIFrame& uiFrame, CommandsFactory& commands, const PvpBattleSession& session)
        : uiFrame(uiFrame), commands(commands), session(session)
    {}

    void OnGameplayFinished(MatchOutcome outcome) override;

    void Dispose() override { lifetime.Cancel(); }

private:
    Task<> RunAsync(Token token);

    /// Ends as cancelled when the level goes meanwhile.
    Task<> TryAsync(Task<> step, Token token);

    UIFrame& uiFrame;
    CommandsFactory& commands;
    const PvpBattleSession& session;
    bool isFinishing = false;
    CancellationScope lifetime;
};

} // namespace KV
