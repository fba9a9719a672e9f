/*
 * Makes tasks that end when a phase of the frame finds them due. A wait is its own task state,
 * polled by the frame loop and listening to its token; the derived classes answer just whether it
 * is due. Begin enters it in both places, and End takes it out of both before the waiters resume.
 */
#include "engine/async/Waits.h"

#include "engine/core/Clock.h"

namespace Engine
{

namespace
{

/// A task that ends when the frame says so, or its token is cancelled.
class FrameWait : public TaskState, public Polled, public CancelListener
{
public:
    bool Poll() final
    {
        const boost::intrusive_ptr<TaskState> keepsThis(this); // a condition may cancel its own token
        try
        {
            const bool isDue = IsDue();
            // The condition has cancelled this wait, and Stop has already published that outcome.
            if (IsDone()) return false;
            if (!isDue) return true;
            NoteValue();
        }
        catch (...)
        {
            // A Cancelled thrown by the condition ends the wait as cancelled, anything else as
            // failed.
            NoteExceptionInFlight();
        }
        End();
        return false;
    }

    void OnCancelled() final { Stop(); }

    void Stop() final
    {
        // Noted before End, because the waiters read the outcome as soon as they resume.
        NoteCancelled();
        End();
    }

protected:
    virtual bool IsDue() = 0;

private:
    void End()
    {
        Polled::Leave();
        CancelListener::Leave();
        Publish().resume();
    }
};

class FrameIsOver final : public FrameWait
{
    bool IsDue() override { return Clock::Current().Frame() != frame; }

    // Taken when the wait begins: one begun in frame 7 isn't due at a later phase of frame 7, but
    // is in frame 8.
    const std::int64_t frame = Clock::Current().Frame();
};

class PhaseHasCome final : public FrameWait
{
    // The first poll ends it, even in the frame in which it began.
    bool IsDue() override { return true; }
};

class ConditionHolds final : public FrameWait
{
public:
    explicit ConditionHolds(std::move_only_function<bool()> condition) : condition(std::move(condition)) {}

private:
    bool IsDue() override { return condition(); }

    std::move_only_function<bool()> condition;
};

class MomentHasCome final : public FrameWait
{
public:
    explicit MomentHasCome(Moment moment) : moment(moment) {}

private:
    bool IsDue() override { return moment.HasCome(); }

    const Moment moment;
};

Task<> Begin(boost::intrusive_ptr<FrameWait> wait, Phase phase, const Token& token)
{
    if (token.IsCancelled())
    {
        // It hasn't joined the loop yet, so the caller gets a task that is already done.
        wait->Stop();
        return Task<>(wait);
    }
    FrameLoop::Current().Add(phase, *wait);
    token.Listen(*wait);
    return Task<>(wait);
}

} // namespace

Task<> NextFrame(Token token, Phase phase)
{
    return Begin(new FrameIsOver, phase, token);
}

Task<> Reach(Phase phase, Token token)
{
    return Begin(new PhaseHasCome, phase, token);
}

Task<> WaitUntil(std::move_only_function<bool()> condition, Token token, Phase phase)
{
    return Begin(new ConditionHolds(std::move(condition)), phase, token);
}

Task<> Delay(double seconds, Token token, Time time)
{
    return Begin(new MomentHasCome(Moment(seconds, time)), Phase::Update, token);
}

void Poll(Phase phase, Polled& item)
{
    FrameLoop::Current().Add(phase, item);
}

void Post(std::move_only_function<void()> function)
{
    FrameLoop::Post(std::move(function));
}

} // namespace Engine
