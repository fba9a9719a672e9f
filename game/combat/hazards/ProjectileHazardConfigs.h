/*
 * Declares how a projectile turns into a lasting charge. Each config wraps the same
 * ProjectileHazardSettings, and its handler forwards them to the shared ProjectileHazardSystem.
 * The mine takes the place of the projectile's contact behaviour, while the sticky charge is one
 * of its terminal effects.
 */
#pragma once

#include "game/combat/hazards/ProjectileHazardSettings.h"
#include "game/combat/projectiles/behaviors/IProjectileContactBehavior.h"
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"

namespace KV
{

class ProjectileHazardSystem;

/// The projectile lies down as a mine.
class MineProjectileContactConfig : public BaseProjectileContactBehaviorConfig
{
public:
    ProjectileHazardSettings Settings;

    void Check(ProjectileCheck& check) const override;

    // The mine's config preloads by itself; for the sticky charge, its processor does so.
    void Preload() const override { Settings.Preload(); }

    BOOST_DESCRIBE_CLASS(MineProjectileContactConfig, (BaseProjectileContactBehaviorConfig), (Settings), (), ())
};

/// The projectile sticks as a charge to what it has hit.
class StickyProjectileTerminalEffectConfig : public BaseProjectileTerminalEffectConfig
{
public:
    ProjectileHazardSettings Settings;
    // Once armed, a charge that has come this far from its start lights its fuse, as if a vehicle
    // were near.
    float MovementThreshold = 0.25f; // metres that it lets itself be carried

    void Check(ProjectileCheck& check) const override;

    BOOST_DESCRIBE_CLASS(StickyProjectileTerminalEffectConfig, (BaseProjectileTerminalEffectConfig),
                         (Settings, MovementThreshold), (), ())
};

class MineProjectileContactBehaviorFactory : public Living, public IProjectileContactBehaviorFactory
{
public:
    explicit MineProjectileContactBehaviorFactory(ProjectileHazardSystem& hazards) : hazards(hazards) {}

    // Has to name the very type that Create casts to, or that cast is undefined.
    std::type_index ConfigType() const override { return typeid(MineProjectileContactConfig); }

    std::shared_ptr<IProjectileContactBehavior> Create(const BaseProjectileContactBehaviorConfig& config,
                                                       const ProjectileBehaviorContext& context) const override;

private:
    // Also handed to each behaviour that Create makes, so the system has to outlive those too.
    ProjectileHazardSystem& hazards;
};

class StickyProjectileTerminalEffectProcessor
    : public ProjectileTerminalEffectProcessor<StickyProjectileTerminalEffectConfig>
{
public:
    explicit StickyProjectileTerminalEffectProcessor(ProjectileHazardSystem& hazards) : hazards(hazards) {}

protected:
    void PreloadTyped(const StickyProjectileTerminalEffectConfig& config) override { config.Settings.Preload(); }

    ProjectileTerminalResult ProcessTyped(const StickyProjectileTerminalEffectConfig& config,
                                          const ProjectileTerminalContext& context) override;

private:
    ProjectileHazardSystem& hazards;
};

} // namespace KV
