/*
 * Routes an effect to the processor for its configuration's class, passing itself along for nested
 * effects.
 */
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"

namespace KV
{

Task<ProjectileTerminalResult>
ProjectileTerminalEffectDispatcher::ProcessAsync(const TerminalEffectPointer& config,
                                                 const ProjectileTerminalContext& context, Token token)
{
    // Checked here because the lookup dereferences the pointer.
    if (!config) throw ArgumentNullError("config");
    return processors.Get(*config).ProcessAsync(config, context, *this, std::move(token));
}

} // namespace KV
