#pragma once

#include "engine/ui/Transition.h"
#include "engine/ui/TweenAnimation.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// True once the animation plays no more, false when the token was cancelled before. Asked once in each frame.
Task<bool> WaitForCompletionAsync(Ref<TweenAnimation> animation, Token cancellation = {});

/// Lets a view come or go by an authored animation:
///
///     "TweenAnimation": { "Tracks": […] }, "EaselineAnimationTransition": { "Animation": "." }
class EaselineAnimationTransition : public Transition
{
public:
    Ref<TweenAnimation> animation;

    void Prepare() override;
    Task<> Animate() override;

    void CleanUp() override { Prepare(); }

private:
    BOOST_DESCRIBE_CLASS(EaselineAnimationTransition, (Transition), (animation), (), ())
};

/// Moves an element measured from its anchors.
class RectTransformAnchoredPositionAnimation : public ValueTrack<Vec2>
{
public:
    Ref<RectTransform> Target;

protected:
    Vec2 GetValue() const override { return Target ? Target->Offset() : Vec2(); }

    void SetValue(const Vec2& value) override
    {
        if (Target) Target->SetOffset(value);
    }

private:
    BOOST_DESCRIBE_CLASS(RectTransformAnchoredPositionAnimation, (ValueTrack<Vec2>), (Target), (), ())
};

/// Lets the children of a row or grid pop up, one after another:
///
///     { "$type": "PopUpTrack", "Target": "../Rewards", "Delay": 0.4, "Step": 0.08,
///       "Each": ["SoundEventBehaviour.Play"] }
///
/// Those that come later are simply there.
class PopUpTrack : public TweenTrack
{
public:
    Ref<Transform> Target;
    float Step = 0.08f;     // seconds from one to the next
    float Duration = 0.25f; // for each
    AuthoredEvent Each;

    void Prepare() override;
    Tween Play() override;
    void OnStopped() override;

private:
    void Show(float seconds);

    int shown = 0; // so many have begun

    BOOST_DESCRIBE_CLASS(PopUpTrack, (TweenTrack), (Target, Step, Duration, Each), (), ())
};

/// Leads an object round and round its place, to which it returns when the animation is stopped.
class TransformOrbitAnimation : public TweenTrack
{
public:
    Ref<Transform> target;
    float radius = 20;
    float period = 1.5f; // seconds for one turn
    bool clockwise = true;
    bool ignoreTimeScale = true;

    Tween Play() override;
    void OnStopped() override;

private:
    void Apply(float angle);

    Vec3 center;

    BOOST_DESCRIBE_CLASS(TransformOrbitAnimation, (TweenTrack), (target, radius, period, clockwise, ignoreTimeScale),
                         (), ())
};

} // namespace KV
