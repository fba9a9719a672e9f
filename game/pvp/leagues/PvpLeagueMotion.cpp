/*
 * Works out how the player's row looks at a given time: it rests, grows or shrinks, travels, and
 * returns to its size. Nothing is remembered between calls, so time may jump ahead.
 */
#include "game/pvp/leagues/PvpLeagueMotion.h"

namespace KV
{

float PvpLeagueMotion::Eased(float from, float to, float progress, Ease ease)
{
    return from + (to - from) * KV::Evaluate(ease, std::clamp(progress, 0.0f, 1.0f));
}

PvpLeagueMotion PvpLeagueMotion::Evaluate(const PvpLeaderboardConfig& config, float elapsed, bool descending)
{
    const float scale = descending ? config.PlayerDownScale : config.PlayerScale;
    const float lift = descending ? 0 : config.PlayerFlightOffsetY;
    if (elapsed < config.StartHold) return {};

    // Time is counted anew in each phase. With a hold of 0.5 and a first scaling of 0.2 seconds,
    // 0.6 is halfway through the scaling. A phase of length 0 is passed over, so nothing is
    // divided by it.
    float time = elapsed - config.StartHold;
    if (const float length = config.InitialScaleDuration; time < length)
        return {0, Eased(1, scale, time / length, config.InitialScaleEase), false,
                Eased(0, lift, time / length, config.FlightOffsetEase)};
    time -= config.InitialScaleDuration;
    if (const float length = config.MovementDuration; time < length)
        return {Eased(0, 1, time / length, config.MovementEase), scale, false, lift};
    time -= config.MovementDuration;
    if (const float length = config.FinalScaleDuration; time < length)
        return {1, Eased(scale, 1, time / length, config.FinalScaleEase), false,
                Eased(lift, 0, time / length, config.FlightReturnEase)};
    return {.Movement = 1, .Finished = true};
}

} // namespace KV
