/*
 * While enabled, listens to the water body on its object and answers its signal by ending the
 * flight, then raising the event.
 */
#include "game/battle/water/ProjectileWaterInteraction.h"

#include "game/battle/water/WaterBody.h"
#include "game/combat/projectiles/ProjectileController.h"
#include "game/combat/projectiles/flight/ProjectileFlight.h"

namespace KV
{

void ProjectileWaterInteraction::OnEnabled()
{
    entered = Get<WaterBody>()->WaterEntered.Subscribe([this] {
        // There may be no flight; the event is raised all the same.
        if (const auto flight = Get<ProjectileController>()->Flight())
            flight->TryDeactivate(ProjectileDeactivationReason::Water);
        OnWaterEnter.Raise();
    });
}

void ProjectileWaterInteraction::Mark(Marks<ProjectileWaterInteraction>& marks)
{
    // OnEnabled and its handler use both components without a null check.
    marks.Needs<ProjectileController>();
    marks.Needs<WaterBody>();
}

} // namespace KV
