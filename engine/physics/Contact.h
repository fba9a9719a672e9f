#pragma once

#include "engine/core/Math.h"

#include <span>

namespace Engine
{

class Collider;

struct ContactPoint
{
    Vec3 Point, Normal; // the normal points towards Own
    float Gap = 0;      // negative inside
};

/// A touch of two solid colliders, as one of them feels it. The velocities are those of Own's body before the collision
/// changed them.
struct Contact
{
    Collider& Own;
    Collider& Other;
    std::span<const ContactPoint> Points; // the deepest first
    Vec3 Velocity, AngularVelocity, RelativeVelocity;
};

/// Heard by components on the collider's object and on its body's object, after the step, once for each pair of
/// colliders. Anything may be pooled, destroyed, moved and switched from inside.
class IContactListener
{
public:
    virtual ~IContactListener() = default;

    virtual void OnContactEnter(const Contact&) {}

    virtual void OnContactStay(const Contact&) {}

    virtual void OnContactExit(const Contact&) {} // without points
};

/// Heard by both sides of a pair of which at least one is a trigger and at least one belongs to a body.
class ITriggerListener
{
public:
    virtual ~ITriggerListener() = default;

    virtual void OnTriggerEnter(Collider& /*other*/) {}

    virtual void OnTriggerStay(Collider& /*other*/) {}

    virtual void OnTriggerExit(Collider& /*other*/) {}
};

} // namespace Engine
