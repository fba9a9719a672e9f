#pragma once

#include "engine/async/Task.h"
#include "engine/inject/Roles.h"
#include "game/common/CancellationScope.h"

namespace KV
{

class AsyncOperationLocker;
class CommandsFactory;
class LevelEntryPoint;
class PvpBattleSession;

/// Begins the duel as soon as its place is loaded and the player has seen who comes. When it can't begin, or breaks
/// off, the player is back among his vehicles.
class PvpBattleStartSystem : public Living, public IStartable, public IDisposable
{
public:
    PvpBattleStartSystem(const AsyncOperationLocker& loadingLocker, LevelEntryPoint& levelEntryPoint,
                         const PvpBattleSession& session, CommandsFactory& commands)
        : loadingLocker(loadingLocker), levelEntryPoint(levelEntryPoint), session(session), commands(commands)
    {}

    void Start() override;

    void Dispose() override { lifetime.Cancel(); }

private:
    Task<> RunAsync(Token token);
    Task<> FightAsync(Token token);

    const AsyncOperationLocker& loadingLocker;
    LevelEntryPoint& levelEntryPoint;
    const PvpBattleSession& session;
    CommandsFactory& commands;
    CancellationScope lifetime;
};

} // namespace KV
