#pragma once

#include "game/core/MatchOutcome.h"

namespace KV
{

class GameplaySystem;

/// Follows the life of a battle. Every registered one hears each callback, in the order of registration: those of the
/// battle's scope first, then those of the scopes around it.
class IGameplaySubSystem
{
public:
    virtual ~IGameplaySubSystem() = default;

    /// The battle can be prepared. An error that leaves this callback ends the battle's scope; those of the callbacks
    /// below are logged.
    virtual void OnGameplayInitialized(GameplaySystem&) {}

    /// The player may drive and choose a weapon. Comes again when a preparation was cancelled.
    virtual void OnGameplayPreparing() {}

    virtual void OnGameplayPreparationCanceled() {}

    /// Once. It never comes when the battle is decided before it starts.
    virtual void OnGameplayStarted() {}

    virtual void OnGameplayTurnCompleted() {}

    /// Once: the outcome is fixed, and the end still to be shown.
    virtual void OnGameplayOutcomeLatched(MatchOutcome) {}

    /// Once, and the last callback.
    virtual void OnGameplayFinished(MatchOutcome) {}
};

} // namespace KV
