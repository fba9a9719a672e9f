#pragma once

#include "game/combat/entities/GameEntityScope.h"

namespace KV
{

/// Brings entities into a level.
class GameEntityFactory : public Living
{
public:
    /// The entities' containers lie below that of the level.
    explicit GameEntityFactory(ScopeComponent& levelScope) : levelScope(levelScope) {}

    /// `configure` adds what the entity needs for its role.
    GameEntityScope& Create(const GameEntitySpawnRequest& request, const Scope::Install& configure = {});

private:
    ScopeComponent& levelScope;
};

} // namespace KV
