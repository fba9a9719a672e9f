/*
 * Checks the settings of the aim and driving styles group by group and returns the text of the
 * first fault, or an empty string when every test passes.
 */
#include "game/levels/bots/BotAimStyleConfig.h"
#include "game/levels/bots/BotDrivingStyleConfig.h"
#include "game/levels/bots/Limits.h"

namespace KV
{

std::string BotAimStyleSettings::GetFault() const
{
    if (!IsNonnegative(ReactionDelay) || !IsNonnegative(StrokeDuration) || !IsNonnegative(StrokePause))
        return "ReactionDelay, StrokeDuration and StrokePause must contain finite nonnegative seconds.";
    if (!IsCount(StrokeCount)) return "StrokeCount must contain finite values of at least 1.";
    if (!IsNonnegative(StrokeCoverage) || !IsNonnegative(StrokeError))
        return "StrokeCoverage and StrokeError must contain finite nonnegative shares.";
    if (!IsChance(SingleAxisChance)) return "SingleAxisChance must be within [0, 1].";
    // NaN compares false with 0.1 and infinity lies above it, so the comparison alone would let
    // both through.
    if (!std::isfinite(MaxAimDuration) || MaxAimDuration < 0.1f)
        return "MaxAimDuration must be finite and at least 0.1 seconds.";
    return "";
}

std::string BotDrivingStyleSettings::GetFault() const
{
    if (!IsCount(NudgeCount)) return "NudgeCount must contain finite values of at least 1.";
    // Zero passes here: TryDriveAsync raises the lower end to 0.1 metres and drives nowhere when
    // the upper end lies below that.
    if (!IsNonnegative(NudgeDistance) || !IsNonnegative(EvasionDistance))
        return "NudgeDistance and EvasionDistance must contain finite nonnegative distances in metres.";
    if (!IsNonnegative(NudgePause) || !IsNonnegative(EvasionDelay))
        return "NudgePause and EvasionDelay must contain finite nonnegative seconds.";
    if (!IsChance(ReverseChance)) return "ReverseChance must be within [0, 1].";
    return "";
}

} // namespace KV
