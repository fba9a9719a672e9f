#pragma once

#include "engine/core/Math.h"
#include "engine/scene/ScopeComponent.h"
#include "game/combat/entities/EntityHealth.h"

namespace KV
{

class EntityIdentityData;
class GameEntityConfig;

enum class GameEntityRole : std::uint8_t
{
    Player,
    Opponent
};
BOOST_DESCRIBE_ENUM(GameEntityRole, Player, Opponent)

struct EntitySpawnPose
{
    Vec3 Position;
    Quaternion Rotation;
};

/// What an entity is made from.
struct GameEntitySpawnRequest
{
    std::shared_ptr<GameEntityConfig> Config;
    GameEntityStats Stats;
    std::shared_ptr<EntityIdentityData> Identity;
    GameEntityRole Role = GameEntityRole::Opponent;
    EntitySpawnPose SpawnPose;
};

/// Somebody who fights, and the handle by which everybody else knows him. His health and all his other services live in
/// the container on this object; they know nothing of the battle.
///
///     if (const EntityHealth* health = entity->TryResolve<EntityHealth>(); health && health->IsAlive().Value()) …
///
/// It stands at the top of the level's scene, and whoever made it disposes it.
class GameEntityScope : public ScopeComponent
{
public:
    /// An error when the entity lacks the service.
    template <class T>
    T& Resolve() const
    {
        return Services().Get<T>();
    }

    /// Null when the entity is gone, unfinished, or lacks the service.
    template <class T>
    T* TryResolve() const
    {
        return IsResolvable() ? Services().Find<T>() : nullptr;
    }

    void Configure(Builder& builder) final;

protected:
    /// The registrations of a kind of entity, after those of all.
    virtual void ConfigureEntity(Builder&) {}

private:
    BOOST_DESCRIBE_CLASS(GameEntityScope, (ScopeComponent), (), (), ())
};

/// Null also for an entity that is gone.
template <class T>
T* TryResolve(const Ref<GameEntityScope>& entity)
{
    return entity ? entity->TryResolve<T>() : nullptr;
}

bool Contains(const std::vector<Ref<GameEntityScope>>& entities, const Ref<GameEntityScope>& entity);

/// What is gone is dead.
bool IsAlive(const Ref<GameEntityScope>& entity);

} // namespace KV
