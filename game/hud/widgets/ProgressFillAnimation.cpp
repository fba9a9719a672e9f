/*
 * Runs the segments of a request one after another as tweens, and stores the running task in the
 * request so that its maker can wait for it. The binder passes a request to its Play, which starts
 * PlayAsync on the bar.
 */
#include "game/hud/widgets/ProgressFillAnimation.h"

#include "engine/async/Tween.h"
#include "engine/async/Waits.h"
#include "engine/scene/SceneObject.h"

namespace KV
{

void ProgressFillAnimationRequest::Play(ProgressFillAnimation& animation)
{
    if (isHandled || cancellation.IsCancelled()) return;
    // An inactive bar uses the request up too, since PlayAsync looks at IsActive only afterwards.
    isHandled = true;
    completion = animation.PlayAsync(std::static_pointer_cast<ProgressFillAnimationRequest>(shared_from_this()));
}

Task<> ProgressFillAnimation::PlayAsync(std::shared_ptr<ProgressFillAnimationRequest> request)
{
    if (!IsActive()) co_return;
    // The new source is in place before the old one is cancelled, so whatever reacts to the
    // cancellation already finds the new playback.
    CancellationSource previous = std::exchange(playing, CancellationSource::Linked({request->cancellation}));
    const Token playback = playing.GetToken();
    previous.Cancel();

    for (const ProgressFillAnimationSegment& segment : request->segments)
    {
        playback.ThrowIfCancelled();
        // At 1.2 seconds for a whole bar, a portion of 0.5 takes 0.6 seconds.
        const float seconds = std::max(fullFillDuration, 0.f) * segment.FillPortion;
        const auto report = [request, &segment](float share) { segment.Update(share); };
        co_await Animate(0.f, 1.f, seconds, report, {.Until = playback}).Wait(playback);
        if (segment.HoldFull) co_await HoldFull(playback);
        playback.ThrowIfCancelled();
        if (segment.AfterHold) segment.AfterHold();
    }
}

Task<> ProgressFillAnimation::HoldFull(Token playback) const
{
    return fullPause > 0 ? Delay(fullPause, playback, Time::Unscaled) : NextFrame(playback);
}

void ProgressFillAnimationBinder::DeclareBindings()
{
    On(play, [this](const std::shared_ptr<ProgressFillAnimationRequest>& request) {
        request->Play(*Get<ProgressFillAnimation>());
    });
}

} // namespace KV
