#pragma once

#include "engine/async/Tween.h"
#include "engine/data/CoreTypes.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/layout/RectTransform.h"

#include <optional>

namespace Engine
{

/// One motion of a TweenAnimation. Derive from TweenTrack for a motion of one's own, or from ValueTrack for a value
/// that goes from one end to the other.
class TweenTrack : public Living
{
public:
    float Delay = 0; // seconds from the animation's start

    /// Before the animation begins: brings the target to where this track will begin.
    virtual void Prepare() {}

    /// Begins the motion. One that is over at once gives an empty tween.
    virtual Tween Play() = 0;

    /// The animation was stopped while this track ran.
    virtual void OnStopped() {}

    BOOST_DESCRIBE_CLASS(TweenTrack, (), (Delay), (), ())
};

/// What moving tracks have in common.
class MotionTrack : public TweenTrack
{
public:
    float Duration = 0.3f;
    Engine::Ease Ease = Engine::Ease::OutQuad;
    AnimationCurve Curve; // for the ease Custom
    int Loops = 1;        // -1: for ever
    bool Scaled = false;  // by the battle's time instead of the screen's

protected:
    TweenOptions Options() const { return {.Easing = Ease, .Scaled = Scaled, .Loops = Loops, .Curve = Curve}; }

private:
    BOOST_DESCRIBE_CLASS(MotionTrack, (TweenTrack), (Duration, Ease, Curve, Loops, Scaled), (), ())
};

/// Moves a value that a derived class reads and writes.
template <class T>
class ValueTrack : public MotionTrack
{
public:
    std::optional<T> From; // none: from where it is at that moment
    T To{};

    void Prepare() override
    {
        if (From) SetValue(*From);
    }

    Tween Play() override
    {
        const T from = From ? *From : GetValue();
        return Animate(from, To, Duration, [this](const T& value) { SetValue(value); }, Options());
    }

protected:
    virtual T GetValue() const = 0;
    virtual void SetValue(const T& value) = 0;

private:
    BOOST_DESCRIBE_CLASS(ValueTrack, (MotionTrack), (From, To), (), ())
};

/// In the space of the target's parent.
class PositionTrack : public ValueTrack<Vec3>
{
public:
    Ref<Transform> Target;

protected:
    Vec3 GetValue() const override { return Target ? Target->LocalPosition() : Vec3(); }

    void SetValue(const Vec3& value) override
    {
        if (Target) Target->SetLocalPosition(value);
    }

private:
    BOOST_DESCRIBE_CLASS(PositionTrack, (ValueTrack<Vec3>), (Target), (), ())
};

/// In degrees, as FromEuler takes them. More than half a turn is possible.
class RotationTrack : public ValueTrack<Vec3>
{
public:
    Ref<Transform> Target;

protected:
    Vec3 GetValue() const override { return Target ? ToEuler(Target->LocalRotation()) : Vec3(); }

    void SetValue(const Vec3& value) override
    {
        if (Target) Target->SetLocalRotation(FromEuler(value));
    }

private:
    BOOST_DESCRIBE_CLASS(RotationTrack, (ValueTrack<Vec3>), (Target), (), ())
};

class ScaleTrack : public ValueTrack<Vec3>
{
public:
    Ref<Transform> Target;

protected:
    Vec3 GetValue() const override { return Target ? Target->LocalScale() : Vec3(1); }

    void SetValue(const Vec3& value) override
    {
        if (Target) Target->SetLocalScale(value);
    }

private:
    BOOST_DESCRIBE_CLASS(ScaleTrack, (ValueTrack<Vec3>), (Target), (), ())
};

/// The opacity of an element with all below it.
class AlphaTrack : public ValueTrack<float>
{
public:
    Ref<RectTransform> Target;

protected:
    float GetValue() const override;
    void SetValue(const float& value) override;

private:
    BOOST_DESCRIBE_CLASS(AlphaTrack, (ValueTrack<float>), (Target), (), ())
};

/// Of a single image or text.
class ColorTrack : public ValueTrack<Color>
{
public:
    Ref<RectTransform> Target;

protected:
    Color GetValue() const override;
    void SetValue(const Color& value) override;

private:
    BOOST_DESCRIBE_CLASS(ColorTrack, (ValueTrack<Color>), (Target), (), ())
};

/// Switches an object on or off at its moment.
class ActiveTrack : public TweenTrack
{
public:
    Ref<SceneObject> Target;
    bool IsActive = true;

    Tween Play() override
    {
        if (Target) Target->SetActive(IsActive);
        return {};
    }

    BOOST_DESCRIBE_CLASS(ActiveTrack, (TweenTrack), (Target, IsActive), (), ())
};

/// Raises an event at its moment: { "$type": "CallTrack", "Delay": 0.4, "Do": ["Sparks/ParticleSystem.Play"] }
class CallTrack : public TweenTrack
{
public:
    AuthoredEvent Do;

    Tween Play() override
    {
        Do.Raise();
        return {};
    }

    BOOST_DESCRIBE_CLASS(CallTrack, (TweenTrack), (Do), (), ())
};

} // namespace Engine
