/*
 * Runs an airstrike as one coroutine that lasts from the contact until the last bomb has left. It
 * first takes the damage shares and draws the line, then shows the marker and waits, and after
 * that moves the plane and drops bombs frame by frame. The bombs are launched as descendants of
 * the projectile, each with its own share. What they do later is not waited for.
 */
#include "game/combat/projectiles/endings/AirstrikeTerminalEffect.h"

#include "engine/async/Waits.h"
#include "engine/scene/Transform.h"
#include "game/combat/projectiles/ProjectileCheck.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"
#include "game/combat/shots/ProjectileDescendantSpawner.h"

namespace KV
{

namespace
{

/// Where the plane flies.
struct BombLine
{
    // Direction is level and of length 1. It is kept apart from the ends because these coincide
    // when LineLength is 0.
    Vec3 From, To, Direction;

    Vec3 At(float share) const { return Lerp(From, To, share); }
};

/// Along the shot as seen from above, whatever there is of that.
Vec3 LevelDirectionOf(const ProjectileRuntimeSnapshot& flight, Vec3 mark)
{
    // The way from the origin to the mark comes first, then the launch direction. One that is no
    // longer than 0.01 when seen from above is passed over, as it would give no dependable
    // heading. A shot straight up and down ends at Forward.
    for (const Vec3 way : {mark - flight.Origin, flight.LaunchDirection})
        if (const Vec3 level = ProjectOnPlane(way, Axis::Up); SquaredLength(level) > 1e-4f)
            return NormalizeOrZero(level);
    return Axis::Forward;
}

BombLine DrawLine(const AirstrikeTerminalEffectConfig& config, const ProjectileTerminalContext& context)
{
    const Vec3 mark = context.Contact.Point;
    const Vec3 direction = AngleAxis(config.LineAngle.GetRandom(), Axis::Up) * LevelDirectionOf(context.Flight, mark);
    const Vec3 middle = mark + Axis::Up * config.Height, half = direction * (config.LineLength / 2);
    return {middle - half, middle + half, direction};
}

void Drop(const AirstrikeTerminalEffectConfig& config, const ProjectileActivationContext& parent, const BombLine& line,
          int index, std::shared_ptr<ProjectileDamageAllocation> share)
{
    // Five bombs stand at 0, 0.25, 0.5, 0.75 and 1 of the line. A single one falls in the middle,
    // which also avoids dividing by zero.
    const float place = config.Count < 2 ? 0.5f : static_cast<float>(index) / static_cast<float>(config.Count - 1);
    const Vec2 stray = Random::Current().InsideUnitDisc() * config.Spread;
    parent.DescendantSpawner->LaunchPhysical(parent, config.Bomb,
                                             {.Position = line.At(place) + Vec3(stray.x, 0, stray.y),
                                              .Rotation = LookRotation(-Axis::Up, line.Direction),
                                              .LinearVelocity = -Axis::Up * config.InitialFallSpeed},
                                             std::move(share), false);
}

/// An effect that goes with the strike, however that ends.
class Shown
{
public:
    Shown(const Template<SceneObject>& model, Vec3 position, Quaternion rotation)
    {
        if (model) object = Instantiate(model, {.Position = position, .Rotation = rotation});
    }

    // A copy would destroy the same object a second time.
    Shown(const Shown&) = delete;

    ~Shown() { Destroy(object); }

    void MoveTo(Vec3 position)
    {
        if (object) object->GetTransform().SetPosition(position);
    }

private:
    Ref<SceneObject> object;
};

} // namespace

Task<ProjectileTerminalResult>
AirstrikeTerminalEffectProcessor::ProcessTypedAsync(std::shared_ptr<const AirstrikeTerminalEffectConfig> config,
                                                    ProjectileTerminalContext context,
                                                    ProjectileTerminalEffectDispatcher&, Token token)
{
    // Taken before the first wait, which empties the projectile's own allocation at once. A Count
    // of 0 gives no weights, and ReserveShares throws.
    const auto shares =
        context.Activation.DamageAllocation->ReserveShares(std::vector<double>(std::max(config->Count, 0), 1));
    const BombLine line = DrawLine(*config, context);
    const Shown marker(config->MarkerEffect, context.Contact.Point, {});
    co_await Delay(config->Delay, token);

    Shown plane(config->FlyoverEffect, line.From, LookRotation(line.Direction));
    // From the first bomb to the last: 5 bombs at 0.15 take 0.6. It is 0 for a single bomb or no
    // interval, and then the plane stands in the middle.
    const float duration = config->Interval * static_cast<float>(config->Count - 1);
    double elapsed = 0;
    for (int next = 0;;)
    {
        plane.MoveTo(line.At(duration > 0 ? static_cast<float>(elapsed) / duration : 0.5f));
        // A loop, since a long frame may owe several bombs. Their places come from the index, not
        // from the plane, so they still spread out along the line.
        for (; next < config->Count && elapsed >= config->Interval * static_cast<float>(next); next++)
            Drop(*config, context.Activation, line, next, shares[static_cast<std::size_t>(next)]);
        if (next == config->Count) co_return ProjectileTerminalResult();
        co_await NextFrame(token);
        elapsed += Clock::Current().Delta();
    }
}

void AirstrikeTerminalEffectConfig::Check(ProjectileCheck& check) const
{
    constexpr float largest = std::numeric_limits<float>::max();
    check.Count("Count", Count);
    check.AtLeast("Delay", Delay, 0);
    check.AtLeast("Interval", Interval, 0);
    check.AtLeast("Height", Height, 0.1f);
    check.AtLeast("LineLength", LineLength, 0);
    check.Within("LineAngle", LineAngle, -largest, largest);
    check.AtLeast("Spread", Spread, 0);
    check.AtLeast("InitialFallSpeed", InitialFallSpeed, 0);
    check.Child("Bomb", Bomb);
}

} // namespace KV
