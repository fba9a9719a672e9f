#pragma once

#include "engine/physics/Physics.h"
#include "game/combat/projectiles/IProjectileRuntime.h"

namespace KV
{

class EntityDamageZone;
class ImpactEffectExecutor;
class ProjectileBody;

/// What one projectile pierces on its way: damage zones of others that let it through. Each takes its share of the
/// damage once. The end of the flight waits for the holes.
class ProjectilePassThrough
{
public:
    ProjectilePassThrough(const ProjectileActivationContext& activation, ImpactEffectExecutor& impacts, Token token);

    ~ProjectilePassThrough() { Close(); }

    /// False: it can't go through there. The battle may be over when this returns.
    bool TryPass(const ProjectileContact& contact);

    /// From now on the free body isn't stopped by what it pierces.
    void Open(ProjectileBody& body);

    /// What it has gone through since the last step, in order. `way` is that of its centre.
    const std::vector<ProjectileContact>& FindPassed(const ProjectileBody& body, Vec3 from, Vec3 way, Vec3 velocity);

    /// Everything stops it again.
    void Close();

    /// All that was pierced has answered.
    Task<> DrainAsync() const;

    /// Adds those who were pierced.
    ProjectileResolution Merge(ProjectileResolution resolution) const;

private:
    /// Two colliders that may pass through each other.
    struct Gate
    {
        void Set(bool open);

        Ref<Collider> Projectile, Armour;
        Ref<EntityDamageZone> Zone;
        bool IsOpen = false;
    };

    EntityDamageZone* FindZone(const Ref<Collider>& collider) const;

    const ProjectileActivationContext& activation;
    ImpactEffectExecutor& impacts;
    const Token token;
    std::vector<Ref<EntityDamageZone>> pierced;
    std::vector<Ref<GameEntityScope>> affected;
    std::vector<Task<>> holes;
    std::vector<Gate> gates;
    std::vector<Hit> hits;
    std::vector<ProjectileContact> passed;
};

} // namespace KV
