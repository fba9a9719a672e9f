/*
 * Drives the two fills of the progress bar. Show writes them at once; Play starts a coroutine that
 * fills the bar up once for each star not yet on view and then goes to the share of the real
 * progress. actual is the goal, and shownStars is what the bar has reached; a new Show or Play
 * ends the playback before it.
 */
#include "game/hangar/vehicles/HangarUpgradeProgressAnimation.h"

#include "engine/async/Combine.h"

namespace KV
{

HangarUpgradeProgressAnimation::Fills HangarUpgradeProgressAnimation::FillsOf(const VehicleProgress& progress)
{
    if (progress.IsMax()) return {1, 1};
    const auto steps = static_cast<float>(progress.StepsToNextStar);
    const float share = static_cast<float>(progress.Step) / steps;
    // Step 2 of 5 gives 0.4 and 0.6. The clamp keeps rounding from passing 1 at the last step.
    return {share, Clamp01(share + 1 / steps)};
}

void HangarUpgradeProgressAnimation::Refresh(const VehicleProgress& progress, bool owned)
{
    // Compared with the goal, not with what shows, so a refresh in the middle of a playback to the
    // same progress leaves it running.
    if (!current.HasValue() || progress != actual || owned != isOwned) Show(progress, owned);
}

void HangarUpgradeProgressAnimation::Show(const VehicleProgress& progress, bool owned)
{
    playback.reset();
    actual = progress;
    isOwned = owned;
    shownStars = progress.Stars;
    Write(owned ? FillsOf(progress) : Fills());
}

void HangarUpgradeProgressAnimation::Play(const VehicleProgress& progress)
{
    playback.reset();
    actual = progress;
    isOwned = true;
    // shownStars is left as it is, so the playback begins from the stars on view.
    Forget(PlayAsync(playback.emplace().GetToken()), this);
}

Task<> HangarUpgradeProgressAnimation::PlayAsync(Token token)
{
    while (shownStars < actual.Stars)
    {
        co_await FillAsync({1, 1}, true, token);
        // A cancelled playback must not touch shownStars, which may by then belong to a newer one.
        if (token.IsCancelled()) co_return;
        shownStars++;
        Write(shownStars == VehicleProgressionSettings::MaxStars ? Fills{1, 1} : Fills());
    }
    if (!actual.IsMax()) co_await FillAsync(FillsOf(actual), false, token);
    if (!token.IsCancelled()) Show(actual, isOwned);
}

Task<> HangarUpgradeProgressAnimation::FillAsync(Fills target, bool holdFull, Token token)
{
    const Fills start{current.Value(), next.Value()};
    const auto play = [&](ObservableEvent<Request>& event, float from, float to, float Fills::* part) {
        const auto update = [this, from, to, part, token](float share) {
            if (token.IsCancelled()) return;
            // Both fills run side by side, so each update reads the other one afresh instead of
            // writing back an old value.
            Fills fills{current.Value(), next.Value()};
            fills.*part = Lerp(from, to, share);
            Write(fills);
        };
        const auto request = std::make_shared<ProgressFillAnimationRequest>(
            std::vector{ProgressFillAnimationSegment{std::abs(to - from), update, holdFull}}, token);
        event.Raise(request);
        return request;
    };
    const Request requests[] = {play(playCurrent, start.Current, target.Current, &Fills::Current),
                                play(playNext, start.Next, target.Next, &Fills::Next)};
    for (const Request& request : requests)
        co_await UnlessCancelled(request->Completion());
    if (!token.IsCancelled()) Write(target);
}

/// Who hears of one sees the other one, too.
void HangarUpgradeProgressAnimation::Write(Fills fills)
{
    // Compared before the silent writes, which overwrite the old values.
    const bool isCurrentNew = !current.HasValue() || current.Value() != fills.Current;
    const bool isNextNew = !next.HasValue() || next.Value() != fills.Next;
    current.SetSilently(fills.Current);
    next.SetSilently(fills.Next);
    if (isCurrentNew) current.Notify();
    if (isNextNew) next.Notify();
}

} // namespace KV
