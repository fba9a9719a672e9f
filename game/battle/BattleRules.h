#pragma once

#include <boost/describe/class.hpp>

namespace KV
{

/// How a battle is played. Times are seconds; what isn't above zero sets no limit.
struct BattleRules
{
    bool PlayerStarts = true;
    bool ReviveEnabled = true;
    float TurnDurationSeconds = 0;
    float TurnWarningSeconds = 0; // before the end of a turn
    int MaxRounds = 0;
    float SkippedTurnDurationSeconds = 0; // for a player who let the last turn pass; otherwise as long as any
    int MaxSkippedTurns = 0;              // in a row; then the player's vehicle is destroyed

    bool HasTurnTimeLimit() const { return TurnDurationSeconds > 0; }

    bool HasRoundLimit() const { return MaxRounds > 0; }

    bool HasSkippedTurnsLimit() const { return MaxSkippedTurns > 0; }
};

BOOST_DESCRIBE_STRUCT(BattleRules, (),
                      (PlayerStarts, ReviveEnabled, TurnDurationSeconds, TurnWarningSeconds, MaxRounds,
                       SkippedTurnDurationSeconds, MaxSkippedTurns))

} // namespace KV
