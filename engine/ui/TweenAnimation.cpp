/*
 * Plays a list of tracks together and counts those that still run. Restart stops the former round,
 * prepares the tracks and starts a Run for each; all of a round share one token, by which Stop
 * ends them.
 */
#include "engine/ui/TweenAnimation.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"

#include <ranges>

namespace Engine
{

void TweenAnimation::OnEnabled()
{
    if (PlayOnEnable) Restart();
}

void TweenAnimation::OnDisabled()
{
    Stop();
}

void TweenAnimation::Play()
{
    if (!IsPlaying()) Restart();
}

void TweenAnimation::Restart()
{
    Stop();
    for (const auto& track : std::views::reverse(Tracks)) // of two for one target, the first one counts
        if (track) track->Prepare();
    // A copy, since a track may raise an event that changes Tracks during the loop. The count is
    // set before the first start, as a track can end within it.
    const std::vector<std::shared_ptr<TweenTrack>> tracks = Tracks;
    running = static_cast<int>(tracks.size());
    const Token token = playing.GetToken();
    for (const auto& track : tracks)
        Forget(Run(track, token), this);
}

void TweenAnimation::Stop()
{
    running = 0;
    std::exchange(playing, {}).Cancel();
}

Task<> TweenAnimation::Run(std::shared_ptr<TweenTrack> track, Token token)
{
    const Outcome<> outcome = co_await Settle(PlayTrack(track, token));
    // After a stop, the count belongs to a later round.
    if (!token.IsCancelled()) running--;
    outcome.Rethrow();
}

Task<> TweenAnimation::PlayTrack(std::shared_ptr<TweenTrack> track, Token token)
{
    if (!track) co_return;
    if (track->Delay > 0) co_await Delay(track->Delay, token, Time::Unscaled);
    token.ThrowIfCancelled();
    try
    {
        const Tween motion = track->Play();
        if (motion.IsActive()) co_await motion.Wait(token);
    }
    catch (const Cancelled&)
    {
        track->OnStopped();
        throw;
    }
}

} // namespace Engine
