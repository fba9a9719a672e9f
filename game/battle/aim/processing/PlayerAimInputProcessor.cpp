/*
 * Runs a drag through a list of handlers, each fed the result of the one before. The list is
 * rebuilt when the configuration object or its chain of steps changes, and the handlers are reset
 * around the rebuild. Changed settings inside a step are left to its handler.
 */
#include "game/battle/aim/processing/PlayerAimInputProcessor.h"

#include "engine/core/ClassName.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

namespace
{

const PlayerAimProcessingChainConfig* AsChain(const std::shared_ptr<IPlayerAimProcessingConfig>& config)
{
    return dynamic_cast<const PlayerAimProcessingChainConfig*>(config.get());
}

} // namespace

Vec2 PlayerAimInputProcessor::Process(Vec2 rawDelta, float deltaTime)
{
    // directConfig is one lasting object, so an unset configuration compares equal on later calls
    // and does not force a rebuild.
    const ConfigPointer& wanted = shootingConfig.AimProcessing ? shootingConfig.AimProcessing : directConfig;
    if (!IsCurrent(wanted)) Activate(wanted);
    Vec2 delta = rawDelta;
    for (const Step& step : steps)
        delta = step.Handler->Process(*step.Config, delta, deltaTime);
    return delta;
}

void PlayerAimInputProcessor::Reset()
{
    for (const Step& step : steps)
        step.Handler->Reset();
}

bool PlayerAimInputProcessor::IsCurrent(const ConfigPointer& wanted) const
{
    if (wanted != activeConfig) return false;
    const auto* chain = AsChain(wanted);
    // A chain can be edited under the same pointer, so its steps are compared with the copy taken
    // at activation.
    return !chain || chain->Steps == sourceSteps;
}

void PlayerAimInputProcessor::Activate(const ConfigPointer& wanted)
{
    // Resets the outgoing handlers while the list still names them; the second Reset covers the
    // new ones.
    Reset();
    steps.clear();
    activeConfig = wanted;
    const auto* chain = AsChain(wanted);
    sourceSteps = chain ? chain->Steps : std::vector{wanted};
    for (const ConfigPointer& config : sourceSteps)
        if (config) AddStep(config);
    Reset();
}

void PlayerAimInputProcessor::AddStep(const ConfigPointer& config)
{
    if (AsChain(config)) return Log::Error("Nested aim processing chains are not supported. The step is skipped.");
    const IPlayerAimProcessingConfig& step = *config;
    const std::type_info& type = typeid(step);
    IPlayerAimProcessingHandler* handler = nullptr;
    for (IPlayerAimProcessingHandler& candidate : handlers)
        if (!handler && candidate.ConfigType() == type) handler = &candidate;
    if (!handler)
        return Log::Error(fmt::format("No aim processing handler for {}. The step is skipped.", ShortClassName(type)));
    // A handler holds one stroke and one set of settings, so two steps sharing it would disturb
    // each other's memory.
    if (std::ranges::find(steps, handler, &Step::Handler) != steps.end())
        return Log::Error(
            fmt::format("Aim processing step {} is repeated. The repeated step is skipped.", ShortClassName(type)));
    steps.push_back({config, handler});
}

} // namespace KV
