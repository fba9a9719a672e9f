#pragma once

#include "engine/core/Math.h"
#include "engine/render/particles/ParticleValue.h"

#include <boost/describe/enum.hpp>
#include <optional>

namespace Engine
{

/// One living particle. Its place, speed and direction are those of the world, or of its system's object.
struct Particle
{
    Vec3 Position, Velocity;
    float Lifetime = 0; // seconds left; one that is below 0 goes in the next step
    float StartLifetime = 0;
    Vec3 Size{1, 1, 1};
    Vec3 Rotation;    // degrees, as FromEuler takes them; billboards use z
    float Turned = 0; // degrees, since its birth
    float Place = 0;  // between the two ends of each ParticleValue, from 0 to 1
    Color32 Color;
};

/// A particle to be. What isn't said here follows from its system's settings.
struct ParticleEmission
{
    std::optional<Vec3> Position; // else that of the object
    std::optional<Vec3> Velocity; // else the system's start speed, in a direction that its shape gives
    std::optional<Vec3> Size;
    std::optional<Vec3> Rotation;
    std::optional<Color32> Color;
    std::optional<float> Lifetime;

    /// Moves the place to somewhere in the system's shape.
    bool UsesShape = false;
};

/// So many particles at once, at a moment of each round.
struct ParticleBurst
{
    float Time = 0;
    ParticleValue Count = 10;

    bool operator==(const ParticleBurst&) const = default;
    BOOST_DESCRIBE_CLASS(ParticleBurst, (), (Time, Count), (), ())
};

enum class ParticleShapeKind
{
    Point,      // forward
    Sphere,     // away from the middle
    Hemisphere, // the half in front
    Cone,       // forward, up to Angle away from it, from a disc
    Box,        // forward, from anywhere in Size
    Disc        // away from the middle, across the forward axis
};
BOOST_DESCRIBE_ENUM(ParticleShapeKind, Point, Sphere, Hemisphere, Cone, Box, Disc)

/// Where particles begin, and in which direction. It stands and turns with the object.
struct ParticleShape
{
    ParticleShapeKind Kind = ParticleShapeKind::Cone;
    float Radius = 0.5f;
    float Angle = 25;
    Vec3 Size{1, 1, 1};

    bool operator==(const ParticleShape&) const = default;
    BOOST_DESCRIBE_CLASS(ParticleShape, (), (Kind, Radius, Angle, Size), (), ())
};

} // namespace Engine
