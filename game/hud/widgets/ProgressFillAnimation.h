#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/ui/binding/Binder.h"
#include "game/common/UsingEngine.h"

#include <functional>
#include <memory>
#include <vector>

namespace KV
{

class ProgressFillAnimation;

/// One step of a bar that fills: a level of experience, an upgrade.
struct ProgressFillAnimationSegment
{
    float FillPortion = 1;             // of a whole bar; its time follows from it
    std::function<void(float)> Update; // hears how far the step is, from 0 to 1
    bool HoldFull = false;             // the bar stays full for a moment
    std::function<void()> AfterHold;   // may be empty: shows the next level, for example
};

/// A gain that a bar shows as a movement. A view model makes one, raises it on an event to which its view has bound the
/// bar, and waits for its end:
///
///     ObservableEvent<std::shared_ptr<ProgressFillAnimationRequest>> PlayProgress;
///
///     const auto request = std::make_shared<ProgressFillAnimationRequest>(segments, Activity());
///     PlayProgress.Raise(request);
///     co_await request->Completion();
///
/// Without a bar nothing is called, and the request is over at once.
class ProgressFillAnimationRequest : public Living
{
public:
    ProgressFillAnimationRequest(std::vector<ProgressFillAnimationSegment> segments, Token cancellation)
        : segments(std::move(segments)), cancellation(std::move(cancellation))
    {}

    /// Only the first bar plays it, and none once it was cancelled.
    void Play(ProgressFillAnimation& animation);

    /// Done until it is played. Cancelled with its maker's token, with its bar, and by a newer request on that bar.
    const Task<>& Completion() const { return completion; }

private:
    friend class ProgressFillAnimation;

    std::vector<ProgressFillAnimationSegment> segments;
    Token cancellation;
    bool isHandled = false;
    Task<> completion;
};

/// Plays such requests on a bar, one at a time, also while the battle's time stands still:
///
///     "ProgressFillAnimation": { "FullFillDuration": 1.2 }, "ProgressFillAnimationBinder": "{PlayProgress}"
class ProgressFillAnimation : public Component
{
public:
    float fullFillDuration = 1; // seconds for a whole bar
    float fullPause = 0.15f;    // seconds for which it stays full

    void OnDisabled() override { playing.Cancel(); }

    static void Mark(Marks<ProgressFillAnimation>& marks)
    {
        marks[&ProgressFillAnimation::fullPause].Formerly("levelPause");
    }

private:
    friend class ProgressFillAnimationRequest;

    Task<> PlayAsync(std::shared_ptr<ProgressFillAnimationRequest> request);
    Task<> HoldFull(Token playback) const;

    CancellationSource playing;

    BOOST_DESCRIBE_CLASS(ProgressFillAnimation, (Component), (fullFillDuration, fullPause), (), ())
};

/// Hands the requests of a view model's event to the animation beside it.
class ProgressFillAnimationBinder : public Binder
{
public:
    EventSlot<std::shared_ptr<ProgressFillAnimationRequest>> play;

    static void Mark(Marks<ProgressFillAnimationBinder>& marks)
    {
        marks[&ProgressFillAnimationBinder::play].Main();
        marks.Needs<ProgressFillAnimation>();
    }

protected:
    void DeclareBindings() override;

private:
    BOOST_DESCRIBE_CLASS(ProgressFillAnimationBinder, (Binder), (play), (), ())
};

} // namespace KV
