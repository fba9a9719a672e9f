/*
 * Runs an opponent's turn in a fixed order: the distance to the target decides the projectile, the
 * armament selects it, and the behavior then does the rest.
 */
#pragma once

#include "game/battle/IOpponentControllers.h"
#include "game/levels/bots/BotProjectileSelector.h"
#include "game/levels/bots/BotVehicleBehavior.h"

namespace KV
{

/// Plays an opponent's turns: takes a projectile, by which it aims, and fires it.
class VehicleOpponentTurnController : public Living, public IOpponentTurnController
{
public:
    VehicleOpponentTurnController(BotVehicleBehavior& behavior, Armament& armament, BotProjectileSelector& selector)
        : behavior(behavior), armament(armament), selector(selector)
    {}

    Task<std::optional<ShotOperation>> ExecuteTurnAsync(Ref<GameEntityScope> target, Token token) override
    {
        // A cancelled turn ends without a shot and leaves the selected projectile as it was.
        if (token.IsCancelled()) return std::optional<ShotOperation>();
        const int next = selector.SelectNext(behavior.GetTargetDistance(*target));
        // Has to precede the behavior's turn, which works with this selection. An index outside
        // the list throws.
        armament.Select(armament.Projectiles().at(next));
        return behavior.ExecuteTurnAsync(target, std::move(token));
    }

private:
    BotVehicleBehavior& behavior;
    Armament& armament;
    BotProjectileSelector& selector;
};

} // namespace KV
