/*
 * Ends a running battle from the debug page by damaging entities through their own damage systems.
 */
#include "game/battle/GameplayDebugOptions.h"

#include "engine/debug/DebugPanel.h"
#include "game/battle/GameplaySystem.h"
#include "game/combat/entities/EntityDamageSystem.h"

namespace KV
{

void GameplayDebugOptions::AddOptions(DebugPage& page)
{
    // The roster is asked at the press, so the action meets the player of that moment.
    page.Action("Gameplay", "DestroyPlayer", [this] { Destroy({roster.Player()}); });
    page.Action("Gameplay", "DestroyAllOpponents", [this] { Destroy(roster.Opponents()); });
}

void GameplayDebugOptions::Destroy(const std::vector<Ref<GameEntityScope>>& entities) const
{
    // Without an active battle nothing happens, and the panel stays open.
    if (!gameplay->IsBattleActive()) return;
    // The damage equals the health that is left: 340 for an entity with 340.
    for (const Ref<GameEntityScope>& entity : entities)
        entity->Resolve<EntityDamageSystem>().ApplyDamage(entity->Resolve<EntityHealth>().CurrentHealth().Value(),
                                                          {DeathCause::Other});
    DebugPanel::Current().Hide();
}

} // namespace KV
