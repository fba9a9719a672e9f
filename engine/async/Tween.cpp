/*
 * Runs a motion as a task that the frame loop polls. Start applies the first share and joins the
 * Update phase; Poll turns elapsed ticks into a share until the loops are through, an error comes
 * or the tween is cancelled. End then leaves the loop and the token and publishes the outcome. A
 * Tween handle shares the task's state, while the task holds itself.
 */
#include "engine/async/Tween.h"

#include "engine/async/FrameLoop.h"

#include <cmath>
#include <numbers>

namespace Engine
{

namespace
{

/// The task that ends with the motion. It keeps itself until then.
class RunningTween final : public TaskState, public Polled, public CancelListener
{
public:
    RunningTween(std::unique_ptr<Motion> motion, double seconds, TweenOptions options)
        : motion(std::move(motion)), options(std::move(options)), duration(Clock::ToTicks(seconds))
    {}

    void Start()
    {
        // Without time or loops, share 1 is applied and the task ends here. This also keeps Poll
        // from dividing by zero.
        const bool hasTime = duration > 0 && options.Loops != 0;
        if (!options.Until.IsCancelled()) motion->Apply(ShareAt(hasTime ? 0 : 1));
        // Asked again, since Apply may have cancelled the token.
        if (options.Until.IsCancelled()) return Cancel();
        if (!hasTime)
        {
            NoteValue();
            return End();
        }
        self = this;
        FrameLoop::Current().Add(Phase::Update, *this);
        options.Until.Listen(*this);
    }

    void Cancel()
    {
        if (IsDone()) return;
        NoteCancelled();
        End();
    }

    bool Poll() override
    {
        // Start has already applied the first share in this frame.
        if (Clock::Current().Frame() == firstFrame) return true;
        const std::int64_t elapsed = Now() - start;
        // With 100 ticks and 2 loops, 150 ticks give share 0.5 of the second loop, and 250 / 100 =
        // 2 ends it. Negative loops go on for ever.
        const bool isOver = options.Loops > 0 && elapsed / duration >= options.Loops;
        const double time = static_cast<double>(elapsed % duration) / static_cast<double>(duration);

        // End lets go of self, but members are still read after Apply and after End.
        const auto keepsThis = self;
        std::unique_ptr<Motion> moving = std::move(motion); // stays whole when it cancels its own tween
        std::exception_ptr error;
        try
        {
            moving->Apply(ShareAt(isOver ? 1 : static_cast<float>(time)));
        }
        catch (...)
        {
            error = std::current_exception();
        }

        // Asked before End, which empties the list of waiters.
        const bool isHeard = HasWaiters();
        if (!IsDone())
        {
            if (!error && !isOver)
            {
                motion = std::move(moving);
                return true;
            }
            // What the motion captured is gone before the waiters resume.
            moving.reset();
            error ? NoteFailure(error) : NoteValue();
            End();
        }
        if (error && !isHeard) std::rethrow_exception(error); // the frame logs it
        return false;
    }

    void Stop() override { Cancel(); }

    void OnCancelled() override { Cancel(); }

private:
    float ShareAt(float time) const { return Evaluate(options.Easing, time, &options.Curve); }

    std::int64_t Now() const { return Clock::Current().Ticks(options.Scaled ? Time::Scaled : Time::Unscaled); }

    void End()
    {
        const auto keepsThis = std::move(self);
        Polled::Leave();
        CancelListener::Leave();
        motion.reset();
        Publish().resume();
    }

    boost::intrusive_ptr<RunningTween> self;
    std::unique_ptr<Motion> motion;
    const TweenOptions options;
    // Now reads options, so these must stay declared after it.
    const std::int64_t duration, start = Now(), firstFrame = Clock::Current().Frame();
};

Task<> WaitOrCancel(Tween tween, Token token)
{
    const Subscription cancel = token.OnCancel([&tween] { tween.Cancel(); });
    token.ThrowIfCancelled();
    co_await tween.Wait();
}

} // namespace

Tween::Tween(std::unique_ptr<Motion> motion, double seconds, TweenOptions options)
{
    const boost::intrusive_ptr tween(new RunningTween(std::move(motion), seconds, std::move(options)));
    tween->Start();
    state = tween;
}

void Tween::Cancel()
{
    // A resumed waiter may reassign this handle, so a copy holds the state meanwhile.
    if (const auto keepsIt = state) static_cast<RunningTween&>(*keepsIt).Cancel();
}

Task<> Tween::Wait(Token token) const
{
    return token == Token() ? Task<>(state) : WaitOrCancel(*this, std::move(token));
}

float PunchStrength(float share, PunchOptions punch)
{
    // Exactly 0, where the sine of a rounded pi would leave a trace.
    if (share <= 0 || share >= 1) return 0;
    // With frequency 10 and damping 1, share 0.05 gives 0.95 * exp(-0.5), about 0.58, at the top
    // of the first swing.
    const float fading = (1 - share) * std::exp(-punch.Damping * punch.Frequency * share);
    return fading * std::sin(std::numbers::pi_v<float> * punch.Frequency * share);
}

} // namespace Engine
