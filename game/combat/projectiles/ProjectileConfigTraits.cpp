/*
 * Searches the graph of configs that starts at one projectile, through its terminal effect and on
 * to the projectiles and effects which that one names. The search stops with true at the first
 * mine contact, fire area or sticky effect. The two overloads of Finds call each other and share
 * one set of visited addresses, made anew for each question.
 */
#include "game/combat/projectiles/ProjectileConfigTraits.h"

#include "game/combat/hazards/FireAreaTerminalEffect.h"
#include "game/combat/hazards/ProjectileHazardConfigs.h"

#include <unordered_set>

namespace KV
{

namespace
{

/// Looks at everything once: an effect may bring forth its own projectile again.
class Visit
{
public:
    bool Finds(const ProjectileConfig* projectile)
    {
        if (!projectile || !seen.insert(projectile).second) return false;
        return dynamic_cast<const MineProjectileContactConfig*>(projectile->ContactBehavior.get()) ||
               Finds(projectile->TerminalEffect.get());
    }

private:
    bool Finds(const BaseProjectileTerminalEffectConfig* effect)
    {
        // False for a repeat means nothing new here, so a ring of configs comes to an end.
        if (!effect || !seen.insert(effect).second) return false;
        if (dynamic_cast<const FireAreaTerminalEffectConfig*>(effect) ||
            dynamic_cast<const StickyProjectileTerminalEffectConfig*>(effect))
            return true;
        const auto* parts = dynamic_cast<const IProjectileTerminalDependencies*>(effect);
        const auto finds = [this](const auto& part) { return Finds(part.get()); };
        return parts &&
               (std::ranges::any_of(parts->Projectiles(), finds) || std::ranges::any_of(parts->Effects(), finds));
    }

    std::unordered_set<const void*> seen;
};

} // namespace

bool ProjectileConfigTraits::HasDeferredDamage(const ProjectileConfig& config)
{
    return Visit().Finds(&config);
}

} // namespace KV
