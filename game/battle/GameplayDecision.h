#pragma once

#include "game/battle/GameplaySystem.h"

namespace KV
{

/// The span in which one side aims, drives and may fire. Where the rules set a limit its time runs, until the vehicle
/// fires. It ends with the block in which it stands.
class GameplaySystem::Decision
{
public:
    Decision(GameplaySystem& battle, const GameEntityScope& participant, Token token);
    ~Decision();
    Decision(const Decision&) = delete;
    Decision& operator=(const Decision&) = delete;

    Token GetToken() const { return lifetime.GetToken(); }

    bool HasTimedOut() const { return hasTimedOut; }

    /// The turn goes on inside this call, and ends the decision.
    void TimeOut();

private:
    void StartTimer(const GameEntityScope& participant);

    GameplaySystem& battle;
    CancellationScope lifetime;
    Subscription shotStarted;
    bool hasTimedOut = false;
};

} // namespace KV
