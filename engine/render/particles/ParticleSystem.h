#pragma once

#include "engine/async/Link.h"
#include "engine/core/Event.h"
#include "engine/core/Gradient.h"
#include "engine/core/Random.h"
#include "engine/render/particles/Particle.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

namespace Engine
{

enum class ParticleSpace
{
    World, // particles fly on when the object moves
    Local  // they move, turn and grow with it
};
BOOST_DESCRIBE_ENUM(ParticleSpace, World, Local)

/// What happens to the object when a system has nothing more to show.
enum class ParticleStopAction
{
    None,
    Deactivate,
    Destroy
};
BOOST_DESCRIBE_ENUM(ParticleStopAction, None, Deactivate, Destroy)

/// Makes and moves many small things: debris, smoke, sparks, fire, wind. A ParticleRenderer beside it shows them;
/// others, such as controls, may read and draw them themselves.
///
/// It moves once a frame, after the cameras, in the battle's time, seen or not. Play, Stop and Clear include the
/// systems on all objects below, and so does IsAlive. Deactivating the object removes its particles.
class ParticleSystem : public Component, private Link
{
public:
    ParticleSystem();

    /// One round, in seconds. Rates, bursts and the curves of the start values go by it.
    float Duration = 5;
    bool Loop = true;
    bool PlayOnAwake = true;
    int MaxParticles = 1000; // a full system takes no more
    ParticleSpace Space = ParticleSpace::World;
    ParticleStopAction StopAction = ParticleStopAction::None;

    /// Off: particles come from Emit only.
    bool EmissionEnabled = true;
    ParticleValue RateOverTime = 10; // a second
    std::vector<ParticleBurst> Bursts;
    ParticleShape Shape;

    ParticleValue StartLifetime = 5;
    ParticleValue StartSpeed = 5;
    ParticleValue StartSize = 1;
    ParticleValue StartRotation = 0; // degrees
    Gradient StartColor;             // each particle takes one of these

    float Gravity = 0; // downwards, in units per second squared
    float Drag = 0;    // the share of the speed that is lost in a second, while that is little

    ParticleValue SizeOverLife = 1; // a factor
    Gradient ColorOverLife;         // likewise
    ParticleValue Spin = 0;         // degrees a second

    void Play();

    /// Emits no more by itself. Living particles stay.
    void Stop();

    /// Removes all particles.
    void Clear();

    void StopAndClear();

    /// From Play until it is stopped, or has played its round and shown all of it.
    bool IsPlaying() const { return isPlaying; }

    /// Particles live, or more can come without Emit.
    bool IsAlive() const;

    /// A system that played has nothing more to show. Before the stop action.
    Event<> Stopped;

    int ParticleCount() const { return static_cast<int>(particles.size()); }

    /// Adds one particle at once. False when the system is full.
    bool Emit(const ParticleEmission& emission);

    /// Adds so many of its own kind, as a burst does.
    void Emit(int count);

    /// Copies the living particles to the beginning of `buffer`, as far as they fit, and tells how many.
    int GetParticles(std::span<Particle> buffer) const;

    /// Replaces all particles.
    void SetParticles(std::span<const Particle> replacement);

    std::span<const Particle> Particles() const { return particles; }

    /// As it looks now, in its own space.
    float SizeOf(const Particle& particle) const; // a factor
    Color32 ColorOf(const Particle& particle) const;

    /// Differs after each change of what it shows.
    std::uint64_t Version() const { return version; }

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class MovingParticles;

    void Begin();

    bool IsInRound() const { return isPlaying && !isRoundOver; }

    void Step(float seconds);
    void Move(float seconds);
    void Advance(float seconds);
    void EmitDuring(float seconds, float ago);
    bool EmitAged(float age);
    void End();

    float Draw(const ParticleValue& value);
    Color32 DrawColor();
    std::pair<Vec3, Vec3> DrawFromShape(); // a place and a direction, both as the object sees them

    std::vector<Particle> particles;
    Random random;          // its own: nobody else's draws depend on particles
    float time = 0;         // of the round
    float debt = 0;         // the part of a particle that is due
    Vec3 lastPosition, way; // of the object: in the last step, and a second
    std::uint64_t version = 0;
    bool isPlaying = false, isRoundOver = false, isFirstStep = false;
    bool hasPlayed = false; // and nobody has heard of its end

    BOOST_DESCRIBE_CLASS(ParticleSystem, (Component),
                         (Duration, Loop, PlayOnAwake, MaxParticles, Space, StopAction, EmissionEnabled, RateOverTime,
                          Bursts, Shape, StartLifetime, StartSpeed, StartSize, StartRotation, StartColor, Gravity, Drag,
                          SizeOverLife, ColorOverLife, Spin, Play, Stop, Clear, StopAndClear),
                         (), ())
};

} // namespace Engine
