/*
 * Emits, moves and ages particles. Once per frame MovingParticles calls Step on each enabled
 * system, which moves the living ones, lets the round go on and emit, and ends the system when
 * nothing is left. Emission goes through Emit, which draws from the settings what the caller left
 * open. Changes to the particles raise `version`, by which a renderer knows that its shapes are
 * out of date. Play, Stop, Clear and IsAlive reach the systems of child objects too.
 */
#include "engine/render/particles/ParticleSystem.h"

#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <cmath>

namespace Engine
{

namespace
{

/// Calls each system on the object and below until one gives true.
template <class Call>
bool AnyBelow(const SceneObject& object, Call call)
{
    // Goes depth first, the object before its children. Calls that must reach all systems return
    // false.
    ParticleSystem* const system = object.Get<ParticleSystem>();
    if (system && call(*system)) return true;
    const Transform& place = object.GetTransform();
    for (int i = 0; i < place.ChildCount(); i++)
        if (AnyBelow(place.Child(i).Object(), call)) return true;
    return false;
}

/// How much of its life is over, from 0 to 1.
float AgeOf(const Particle& particle)
{
    // With a quarter of its lifetime left, the age is 0.75. A start lifetime of 0 counts as fully
    // aged instead of dividing by zero.
    return particle.StartLifetime > 0 ? Clamp01(1 - particle.Lifetime / particle.StartLifetime) : 1;
}

} // namespace

/// All systems that are switched on, in a list that they form by themselves: dozens come and go with each explosion.
class MovingParticles
{
public:
    void Add(ParticleSystem& system) { system.JoinBefore(systems); }

private:
    void Step()
    {
        const auto seconds = static_cast<float>(Clock::Current().Delta());
        // Two markers in the list itself bound this frame's work. Systems that join meanwhile go
        // in before `systems`, thus behind `end`, and wait for the next frame.
        Link next, end; // the systems between them haven't moved yet
        next.JoinBefore(*systems.Next());
        end.JoinBefore(systems);
        while (next.Next() != &end)
        {
            auto& system = static_cast<ParticleSystem&>(*next.Next());
            // The marker moves past the system before its step, as that step may take the system
            // out of the list or destroy it.
            next.JoinBefore(*system.Next());
            system.Step(seconds);
        }
    }

    Link systems;
    // Declared after the list, so it is destroyed first and no step can meet a list that is gone.
    Subscription step = Application::Current().On(FrameStep::Particles, [this] { Step(); });
};

ParticleSystem::ParticleSystem() : random(static_cast<std::uint64_t>(InstanceId())) {}

void ParticleSystem::OnEnabled()
{
    Application::Current().Shared<MovingParticles>().Add(*this);
    if (PlayOnAwake) Begin();
}

void ParticleSystem::OnDisabled()
{
    Leave();
    particles.clear();
    // With hasPlayed reset, switching off doesn't lead to End, so Stopped isn't raised.
    isPlaying = hasPlayed = false;
    version++;
}

void ParticleSystem::Play()
{
    AnyBelow(Object(), [](ParticleSystem& system) {
        system.Begin();
        return false;
    });
}

// Living particles fly on until their time is over; only then does Step end the system.
void ParticleSystem::Stop()
{
    AnyBelow(Object(), [](ParticleSystem& system) {
        system.isPlaying = false;
        return false;
    });
}

void ParticleSystem::Clear()
{
    AnyBelow(Object(), [](ParticleSystem& system) {
        system.particles.clear();
        system.version++;
        return false;
    });
}

void ParticleSystem::StopAndClear()
{
    Stop();
    Clear();
}

bool ParticleSystem::IsAlive() const
{
    return AnyBelow(Object(), [](const ParticleSystem& system) {
        // With emission off, a round without particles doesn't count as alive, as nothing more
        // would come of it.
        return !system.particles.empty() || (system.EmissionEnabled && system.IsInRound());
    });
}

void ParticleSystem::Begin()
{
    // A round that is under way goes on and isn't started over.
    if (!IsActive() || IsInRound()) return;
    isPlaying = hasPlayed = isFirstStep = true;
    isRoundOver = false;
    time = debt = 0;
}

// Returns false, with nothing changed, when the system is full.
bool ParticleSystem::Emit(const ParticleEmission& emission)
{
    if (ParticleCount() >= MaxParticles) return false;
    const bool isLocal = Space == ParticleSpace::Local;
    const Transform& object = GetTransform();
    Particle particle;
    particle.Position = emission.Position ? *emission.Position : isLocal ? Vec3() : object.Position();
    // Only a given velocity without use of the shape spares the draw from it. With UsesShape the
    // place still comes from the shape, even if the velocity is given.
    if (emission.Velocity && !emission.UsesShape)
        particle.Velocity = *emission.Velocity;
    else
    {
        const auto [place, direction] = DrawFromShape();
        if (emission.UsesShape) particle.Position += isLocal ? place : object.ToWorldVector(place);
        const float speed = Draw(StartSpeed);
        particle.Velocity = emission.Velocity ? *emission.Velocity
                            : isLocal         ? direction * speed
                                              : object.ToWorldDirection(direction) * speed;
    }
    particle.Lifetime = particle.StartLifetime = emission.Lifetime ? *emission.Lifetime : Draw(StartLifetime);
    particle.Size = emission.Size ? *emission.Size : Vec3(Draw(StartSize));
    particle.Rotation = emission.Rotation ? *emission.Rotation : Vec3(0, 0, Draw(StartRotation));
    particle.Color = emission.Color ? *emission.Color : DrawColor();
    // Drawn once, so the particle keeps its place between the two ends of the values for life.
    particle.Place = random.Value();
    particles.push_back(particle);
    version++;
    return true;
}

void ParticleSystem::Emit(int count)
{
    // Ends at the first refusal, since a full system would refuse the rest as well.
    for (int i = 0; i < count && Emit({.UsesShape = true}); i++)
    {
    }
}

float ParticleSystem::Draw(const ParticleValue& value)
{
    // A constant value takes no random number. Curves are read at the share of the round that has
    // passed: 1.5 of 5 seconds is 0.3.
    const float place = value.From == value.To && value.CurveOfTo.Keys.empty() ? 0 : random.Value();
    return value.Evaluate(Duration > 0 ? time / Duration : 0, place);
}

Color32 ParticleSystem::DrawColor()
{
    const bool isOneColor = StartColor.ColorKeys.size() <= 1 && StartColor.AlphaKeys.size() <= 1;
    return ToColor32(StartColor.Evaluate(isOneColor ? 0 : random.Value()));
}

// Gives a place and a direction in the space of the object.
std::pair<Vec3, Vec3> ParticleSystem::DrawFromShape()
{
    switch (Shape.Kind)
    {
    case ParticleShapeKind::Point:
        break;
    case ParticleShapeKind::Sphere:
    case ParticleShapeKind::Hemisphere: {
        Vec3 direction = random.OnUnitSphere();
        if (Shape.Kind == ParticleShapeKind::Hemisphere) direction.z = std::abs(direction.z);
        // The cube root spreads places evenly through the volume: half the radius encloses an
        // eighth of it, and a draw of 0.125 gives just 0.5.
        return {direction * (Shape.Radius * std::cbrt(random.Value())), direction};
    }
    case ParticleShapeKind::Cone: {
        const Vec3 place(random.InsideUnitDisc(), 0); // the further out, the more it leans
        // The tangent grows without bound towards 90 degrees, hence the limit of 89. At the rim a
        // particle leans by the full angle, in the middle not at all.
        const float slope = std::tan(ToRadians(std::clamp(Shape.Angle, 0.f, 89.f)));
        return {place * Shape.Radius, NormalizeOrZero(place * slope + Axis::Forward)};
    }
    case ParticleShapeKind::Box: {
        // Separate declarations fix the order of the draws, which call arguments would leave open.
        const float x = random.Value(), y = random.Value(), z = random.Value();
        return {(Vec3(x, y, z) - Vec3(0.5f)) * Shape.Size, Axis::Forward};
    }
    case ParticleShapeKind::Disc: {
        const Vec3 place(random.InsideUnitDisc(), 0);
        return {place * Shape.Radius, NormalizeOrZero(place)};
    }
    }
    return {{}, Axis::Forward};
}

int ParticleSystem::GetParticles(std::span<Particle> buffer) const
{
    const std::size_t count = std::min(buffer.size(), particles.size());
    std::copy_n(particles.begin(), count, buffer.begin());
    return static_cast<int>(count);
}

void ParticleSystem::SetParticles(std::span<const Particle> replacement)
{
    // A negative maximum counts as 0; cast as it is, it would become a huge number. Particles
    // beyond the maximum are dropped.
    const std::size_t most = static_cast<std::size_t>(std::max(MaxParticles, 0));
    particles.assign(replacement.begin(),
                     replacement.begin() + static_cast<std::ptrdiff_t>(std::min(replacement.size(), most)));
    version++;
}

float ParticleSystem::SizeOf(const Particle& particle) const
{
    return SizeOverLife.Evaluate(SizeOverLife.IsConstant() ? 0 : AgeOf(particle), particle.Place);
}

Color32 ParticleSystem::ColorOf(const Particle& particle) const
{
    // Without keys there is no tint, and the start colour stays as it is.
    if (ColorOverLife.ColorKeys.empty() && ColorOverLife.AlphaKeys.empty()) return particle.Color;
    return ToColor32(ToColor(particle.Color) * ColorOverLife.Evaluate(AgeOf(particle)));
}

void ParticleSystem::Step(float seconds)
{
    // Moving precedes emission because new particles are already brought up to the present by
    // EmitAged. Advance divides by the seconds, so it is skipped when no time passes. End comes
    // last, as it may destroy the object.
    if (!particles.empty()) Move(seconds);
    if (isPlaying && seconds > 0) Advance(seconds);
    if (hasPlayed && particles.empty() && !IsInRound()) End();
}

void ParticleSystem::Move(float seconds)
{
    const Vec3 down(0, -Gravity * seconds, 0);
    // Gravity points down in the world, so for local particles it is turned into the object's
    // space.
    const Vec3 pull = Space == ParticleSpace::Local && Gravity != 0 ? GetTransform().ToLocalVector(down) : down;
    // This form stays between 0 and 1 for drag of 0 or more, however long the frame: drag 2 over
    // 0.1 seconds keeps 1 / 1.2, about 0.83.
    const float kept = 1 / (1 + Drag * seconds);
    const bool spins = Spin != ParticleValue();
    // Survivors close up in place behind `next`, in their old order; the dead are passed over, and
    // the tail is cut off at the end.
    Particle* next = particles.data();
    for (Particle& particle : particles)
    {
        particle.Lifetime -= seconds;
        if (particle.Lifetime <= 0) continue;
        particle.Velocity = (particle.Velocity + pull) * kept;
        particle.Position += particle.Velocity * seconds;
        if (spins) particle.Turned += Spin.Evaluate(AgeOf(particle), particle.Place) * seconds;
        if (next != &particle) *next = particle;
        next++;
    }
    particles.resize(static_cast<std::size_t>(next - particles.data()));
    version++;
}

/// Lets the round go on, several times over when it is short.
void ParticleSystem::Advance(float seconds)
{
    const Vec3 position = GetTransform().Position();
    // The object's velocity in the world. It is zero in the first step, which has no earlier
    // position to compare, and for local particles, which move with the object anyway.
    way = isFirstStep || Space == ParticleSpace::Local ? Vec3() : (position - lastPosition) / seconds;
    lastPosition = position;
    isFirstStep = false;
    // The lower limit makes each pass use up time even if Duration is 0, and bounds the rounds in
    // one frame.
    const float duration = std::max(Duration, 0.02f);
    while (seconds > 0 && IsInRound())
    {
        // With duration 1, time 0.9 and 0.3 seconds to go, the first part is 0.1 and ended 0.2
        // ago. If it loops, the next part is 0.2 and ends now.
        const float part = std::min(seconds, std::max(duration - time, 0.f));
        seconds -= part;
        if (EmissionEnabled) EmitDuring(part, seconds);
        time += part;
        if (time < duration) continue;
        time = 0;
        isRoundOver = !Loop;
    }
}

/// Emits what is due in the next part of the round, which ended `ago` seconds before the present.
void ParticleSystem::EmitDuring(float seconds, float ago)
{
    // The span includes its start but not its end, so a burst on the border of two parts goes off
    // once. One at 0.42, in a part from 0.4 to 0.5 that ends now, gives particles of age 0.08.
    for (const ParticleBurst& burst : Bursts)
        if (burst.Time >= time && burst.Time < time + seconds)
            for (int left = ToInt32(Draw(burst.Count)); left > 0 && EmitAged(time + seconds - burst.Time + ago);)
                left--;
    // What doesn't make a whole particle stays in the debt, so slow rates add up over several
    // frames. A negative rate counts as 0.
    debt += std::max(Draw(RateOverTime), 0.f) * seconds;
    const int due = ToInt32(debt);
    debt -= static_cast<float>(due);
    // Births lie in the middle of equal intervals: two in 0.1 seconds have ages 0.075 and 0.025.
    // When the system is full the rest is dropped, not owed.
    const float interval = due > 0 ? seconds / static_cast<float>(due) : 0;
    for (int i = 0; i < due; i++) // the oldest comes first
        if (!EmitAged(ago + seconds - interval * (static_cast<float>(i) + 0.5f))) return;
}

/// One that began in this frame, on the way that the object has come since the last one.
bool ParticleSystem::EmitAged(float age)
{
    if (!Emit({.UsesShape = true})) return false;
    Particle& particle = particles.back();
    // Emit starts it from where the object is now, so it goes back along the object's way and
    // forward along its own. With velocity 5, way 2 and age 0.1 it moves by 0.3.
    particle.Position += (particle.Velocity - way) * age;
    particle.Lifetime -= age;
    return true;
}

void ParticleSystem::End()
{
    // Reset before the handlers run, so that one of them can start the system again.
    isPlaying = hasPlayed = false;
    const Ref<ParticleSystem> self = *this;
    Stopped.RaiseEach("Ending particles failed: {0}");
    // A handler may have destroyed the system, so no member is read before `self` is tested. If it
    // was started again, the stop action is left out.
    if (!self || hasPlayed) return;
    if (StopAction == ParticleStopAction::Deactivate) Object().SetActive(false);
    if (StopAction == ParticleStopAction::Destroy) Destroy(Object());
}

} // namespace Engine
