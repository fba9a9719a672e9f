#pragma once

#include "game/core/MatchOutcome.h"

namespace KV
{

/// What a battle means outside itself: rewards, trophies, saves.
class IBattleSession
{
public:
    virtual ~IBattleSession() = default;

    /// Whether the battle may begin.
    virtual bool TryBegin() = 0;

    /// Once, before anybody else hears of the outcome.
    virtual void Complete(MatchOutcome outcome, MatchEndReason reason) = 0;
};

} // namespace KV
