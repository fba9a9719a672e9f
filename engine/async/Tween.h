#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/AnimationCurve.h"
#include "engine/core/Ease.h"
#include "engine/core/Math.h"

#include <memory>

namespace Engine
{

struct TweenOptions
{
    Ease Easing = Ease::Linear;
    bool Scaled = false;  // by the battle's time instead of the screen's
    int Loops = 1;        // each from the beginning; -1: for ever
    Token Until;          // ends the motion with its component
    AnimationCurve Curve; // for Ease::Custom
};

/// What a tween moves.
class Motion : public Pooled
{
public:
    virtual ~Motion() = default;

    /// `share` is 0 at the one end and 1 at the other, and beyond them where the ease swings over.
    virtual void Apply(float share) = 0;
};

/// A motion that runs by itself, with the frame's task waits, whether or not somebody holds this handle.
class Tween
{
public:
    /// One that is over.
    Tween() = default;

    /// What Animate does, for other kinds of motion.
    Tween(std::unique_ptr<Motion> motion, double seconds, TweenOptions options);

    bool IsActive() const { return state && !state->IsDone(); }

    /// Leaves the value where it stands. Whoever waits gets a cancellation.
    void Cancel();

    /// Until the motion is over. Cancelling the token stops the motion as well.
    Task<> Wait(Token token = {}) const;

private:
    boost::intrusive_ptr<TaskState> state;
};

/// Moves a value from one end to the other and hands it to `apply`: the first one inside this call, the last one
/// exactly `to`, and with no time to run only that. An error of `apply` ends the motion and reaches the waiter; without
/// one it is logged. `apply` may cancel its own motion or start others.
///
///     fade = Animate(0.f, 1.f, 0.2, [this](float alpha) { group.SetAlpha(alpha); }, {.Easing = Ease::OutQuad});
template <class T, std::invocable<const T&> Call>
Tween Animate(T from, std::type_identity_t<T> to, double seconds, Call apply, TweenOptions options = {})
{
    struct Way final : Motion
    {
        Way(T from, T to, Call apply) : from(std::move(from)), to(std::move(to)), apply(std::move(apply)) {}

        void Apply(float share) override
        {
            apply(share == 0 ? from : share == 1 ? to : static_cast<T>(LerpUnclamped(from, to, share)));
        }

        T from, to;
        Call apply;
    };

    return Tween(std::make_unique<Way>(std::move(from), std::move(to), std::move(apply)), seconds, std::move(options));
}

struct PunchOptions
{
    float Frequency = 10; // swings to either side within the whole time
    float Damping = 1;    // 0: they fade evenly; more: they fade sooner
};

/// How far out a punch is at a share of its time: 0 at both ends, never more than 1 to either side.
float PunchStrength(float share, PunchOptions punch);

/// Shakes a value around its place of rest, by `amplitude` at most. It ends exactly there.
template <class T, std::invocable<const T&> Call>
Tween Punch(T rest, std::type_identity_t<T> amplitude, double seconds, Call apply, PunchOptions punch = {},
            TweenOptions options = {})
{
    auto swing = [=, apply = std::move(apply)](float share) mutable {
        const float strength = PunchStrength(share, punch);
        apply(strength == 0 ? rest : static_cast<T>(rest + amplitude * strength));
    };
    return Animate(0.f, 1.f, seconds, std::move(swing), std::move(options));
}

} // namespace Engine
