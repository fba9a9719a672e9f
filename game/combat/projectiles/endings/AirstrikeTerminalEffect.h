#pragma once

#include "engine/scene/Template.h"
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"
#include "game/common/RangeValue.h"

namespace KV
{

/// It marks a place, and a plane drops a line of bombs across it. They share its damage evenly.
class AirstrikeTerminalEffectConfig : public BaseProjectileTerminalEffectConfig, public IProjectileTerminalDependencies
{
public:
    std::shared_ptr<ProjectileConfig> Bomb;
    int Count = 5;
    float Delay = 0.8f; // until the first bomb
    float Interval = 0.15f;
    float Height = 25; // above the mark
    float LineLength = 12;
    RangeValue LineAngle; // by which the line is turned against the shot, in degrees
    float Spread = 1;     // how far a bomb may leave the line
    float InitialFallSpeed = 4;
    Template<SceneObject> MarkerEffect;  // at the mark, until the last bomb has left
    Template<SceneObject> FlyoverEffect; // flies along the line meanwhile

    std::vector<std::shared_ptr<ProjectileConfig>> Projectiles() const override { return {Bomb}; }

    std::vector<std::shared_ptr<BaseProjectileTerminalEffectConfig>> Effects() const override { return {}; }

    void Check(ProjectileCheck& check) const override;

private:
    BOOST_DESCRIBE_CLASS(AirstrikeTerminalEffectConfig, (BaseProjectileTerminalEffectConfig),
                         (Bomb, Count, Delay, Interval, Height, LineLength, LineAngle, Spread, InitialFallSpeed,
                          MarkerEffect, FlyoverEffect),
                         (), ())
};

class AirstrikeTerminalEffectProcessor : public ProjectileTerminalEffectProcessor<AirstrikeTerminalEffectConfig>
{
protected:
    Task<ProjectileTerminalResult> ProcessTypedAsync(std::shared_ptr<const AirstrikeTerminalEffectConfig> config,
                                                     ProjectileTerminalContext context,
                                                     ProjectileTerminalEffectDispatcher& nestedEffects,
                                                     Token token) override;
};

} // namespace KV
