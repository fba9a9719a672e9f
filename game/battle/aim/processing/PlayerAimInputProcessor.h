#pragma once

#include "engine/inject/All.h"
#include "game/battle/aim/processing/PlayerAimProcessingHandler.h"
#include "game/combat/shots/ShootingConfig.h"

namespace KV
{

/// Runs the finger's motion through the steps that the shooting configuration names.
class PlayerAimInputProcessor : public Living
{
public:
    PlayerAimInputProcessor(const ShootingConfig& shootingConfig, All<IPlayerAimProcessingHandler> handlers)
        : shootingConfig(shootingConfig), handlers(std::move(handlers))
    {}

    Vec2 Process(Vec2 rawDelta, float deltaTime);
    void Reset();

private:
    using ConfigPointer = std::shared_ptr<IPlayerAimProcessingConfig>;

    struct Step
    {
        ConfigPointer Config;
        IPlayerAimProcessingHandler* Handler;
    };

    bool IsCurrent(const ConfigPointer& wanted) const;
    void Activate(const ConfigPointer& wanted);
    void AddStep(const ConfigPointer& config);

    const ShootingConfig& shootingConfig;
    const All<IPlayerAimProcessingHandler> handlers;
    const ConfigPointer directConfig = std::make_shared<PlayerAimDirectConfig>();
    ConfigPointer activeConfig;
    std::vector<ConfigPointer> sourceSteps; // of the active chain, as authored
    std::vector<Step> steps;                // those that can be run
};

} // namespace KV
