#pragma once

#include "engine/core/Subscription.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Water ends the flight of the projectile on this object: it sinks without going off.
class ProjectileWaterInteraction : public Component
{
public:
    AuthoredEvent OnWaterEnter; // whatever becomes of the flight

    void OnEnabled() override;

    void OnDisabled() override { entered.Reset(); }

    static void Mark(Marks<ProjectileWaterInteraction>& marks);

private:
    Subscription entered;

    BOOST_DESCRIBE_CLASS(ProjectileWaterInteraction, (Component), (OnWaterEnter), (), ())
};

} // namespace KV
