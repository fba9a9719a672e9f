#pragma once

#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/projectiles/ServicesByConfigType.h"
#include "game/combat/projectiles/endings/ProjectileTerminalContext.h"

namespace KV
{

class ProjectileTerminalEffectDispatcher;

using TerminalEffectPointer = std::shared_ptr<const BaseProjectileTerminalEffectConfig>;

/// Carries out the terminal effects of one class of configuration. Registered in the level; derive from
/// ProjectileTerminalEffectProcessor.
class IProjectileTerminalEffectProcessor
{
public:
    virtual ~IProjectileTerminalEffectProcessor() = default;
    virtual std::type_index ConfigType() const = 0;

    /// Loads and makes ahead what the effect will need.
    virtual void Preload(const BaseProjectileTerminalEffectConfig& config) = 0;

    virtual Task<ProjectileTerminalResult> ProcessAsync(TerminalEffectPointer config,
                                                        const ProjectileTerminalContext& context,
                                                        ProjectileTerminalEffectDispatcher& nestedEffects,
                                                        Token token) = 0;
};

/// Base of all processors. Each overrides one of the two ways to process: at once, or over time.
template <class Config>
class ProjectileTerminalEffectProcessor : public Living, public IProjectileTerminalEffectProcessor
{
public:
    std::type_index ConfigType() const final { return typeid(Config); }

    void Preload(const BaseProjectileTerminalEffectConfig& config) final
    {
        PreloadTyped(static_cast<const Config&>(config));
    }

    Task<ProjectileTerminalResult> ProcessAsync(TerminalEffectPointer config, const ProjectileTerminalContext& context,
                                                ProjectileTerminalEffectDispatcher& nestedEffects, Token token) final
    {
        token.ThrowIfCancelled();
        return ProcessTypedAsync(std::static_pointer_cast<const Config>(std::move(config)), context, nestedEffects,
                                 std::move(token));
    }

protected:
    virtual void PreloadTyped(const Config&) {}

    virtual ProjectileTerminalResult ProcessTyped(const Config&, const ProjectileTerminalContext&)
    {
        throw NotSupportedError("This terminal effect must implement synchronous or asynchronous processing.");
    }

    virtual Task<ProjectileTerminalResult> ProcessTypedAsync(std::shared_ptr<const Config> config,
                                                             ProjectileTerminalContext context,
                                                             ProjectileTerminalEffectDispatcher& /*nestedEffects*/,
                                                             Token)
    {
        return ProcessTyped(*config, context);
    }
};

/// Finds the processor of a terminal effect. Effects that consist of others come back here for them.
class ProjectileTerminalEffectDispatcher : public Living
{
public:
    explicit ProjectileTerminalEffectDispatcher(const All<IProjectileTerminalEffectProcessor>& processors)
        : processors(processors)
    {}

    /// This one effect, not what it brings forth.
    void Preload(const BaseProjectileTerminalEffectConfig& config) { processors.Get(config).Preload(config); }

    Task<ProjectileTerminalResult> ProcessAsync(const TerminalEffectPointer& config,
                                                const ProjectileTerminalContext& context, Token token);

private:
    ServicesByConfigType<IProjectileTerminalEffectProcessor> processors;
};

} // namespace KV
