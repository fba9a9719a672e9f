/*
 * Searches the graph of projectiles and terminal effects, depth first, for something that harms
 * later. The two Visit overloads call each other and stop at the first find.
 */
#include "game/combat/hazards/DeferredDamage.h"

#include "game/combat/hazards/FireAreaTerminalEffect.h"
#include "game/combat/hazards/ProjectileHazardConfigs.h"

#include <algorithm>
#include <set>

namespace KV
{

namespace
{

/// Projectiles may bring forth each other, so each is looked at once.
class Search
{
public:
    bool Visit(const ProjectileConfig* projectile)
    {
        // Noted before going deeper, so a cycle ends here. False for a repeat loses nothing: a
        // find on the first visit ends the whole search.
        if (!projectile || !visited.insert(projectile).second) return false;
        return dynamic_cast<const MineProjectileContactConfig*>(projectile->ContactBehavior.get()) ||
               Visit(projectile->TerminalEffect.get());
    }

private:
    bool Visit(const BaseProjectileTerminalEffectConfig* effect)
    {
        if (!effect || !visited.insert(effect).second) return false;
        if (dynamic_cast<const FireAreaTerminalEffectConfig*>(effect) ||
            dynamic_cast<const StickyProjectileTerminalEffectConfig*>(effect))
            return true;
        const auto* dependencies = dynamic_cast<const IProjectileTerminalDependencies*>(effect);
        // Generic, so that the pointer's type picks the overload for projectiles or for effects.
        const auto visit = [this](const auto& next) { return Visit(next.get()); };
        return dependencies && (std::ranges::any_of(dependencies->Projectiles(), visit) ||
                                std::ranges::any_of(dependencies->Effects(), visit));
    }

    // Untyped addresses, so projectiles and effects share one set.
    std::set<const void*> visited;
};

} // namespace

bool HasDeferredDamage(const ProjectileConfig& projectile)
{
    return Search().Visit(&projectile);
}

} // namespace KV
