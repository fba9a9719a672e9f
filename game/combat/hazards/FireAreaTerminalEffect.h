#pragma once

#include "game/combat/hazards/FireAreaVisual.h"
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"

namespace KV
{

class BattleEffectsSystem;
class FireAreaSystem;

/// What a lasting effect counts its time in.
enum class ProjectileEffectTimeMode
{
    TurnBased,
    RealTime
};
BOOST_DESCRIBE_ENUM(ProjectileEffectTimeMode, TurnBased, RealTime)

/// It sets the ground on fire, or whom it hits. The fire deals its damage little by little.
class FireAreaTerminalEffectConfig : public BaseProjectileTerminalEffectConfig
{
public:
    ProjectileEffectTimeMode Mode = ProjectileEffectTimeMode::TurnBased;
    float Duration = 3; // turns or seconds
    float Radius = 3;
    bool FollowHitEntity = false;
    ResourceReference<FireAreaVisual> VisualResource;

    void Check(ProjectileCheck& check) const override;

private:
    BOOST_DESCRIBE_CLASS(FireAreaTerminalEffectConfig, (BaseProjectileTerminalEffectConfig),
                         (Mode, Duration, Radius, FollowHitEntity, VisualResource), (), ())
};

class FireAreaTerminalEffectProcessor : public ProjectileTerminalEffectProcessor<FireAreaTerminalEffectConfig>
{
public:
    FireAreaTerminalEffectProcessor(FireAreaSystem& fires, const BattleEffectsSystem& battleEffects)
        : fires(fires), battleEffects(battleEffects)
    {}

protected:
    void PreloadTyped(const FireAreaTerminalEffectConfig& config) override { config.VisualResource.Load(); }

    ProjectileTerminalResult ProcessTyped(const FireAreaTerminalEffectConfig& config,
                                          const ProjectileTerminalContext& context) override;

private:
    FireAreaSystem& fires;
    const BattleEffectsSystem& battleEffects;
};

} // namespace KV
