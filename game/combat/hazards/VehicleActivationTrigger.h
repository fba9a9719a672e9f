#pragma once

#include "engine/physics/Contact.h"
#include "game/combat/hazards/ActivationTrigger.h"
#include "game/combat/ledger/CombatActionContext.h"

namespace KV
{

class CombatActionTracker;

/// A vehicle has come, perhaps because somebody has pushed it.
struct VehicleActivationContext
{
    Ref<GameEntityScope> Vehicle;
    CombatActionContext CombatContext; // of the push; none when it came by itself
    float OccurredAt = 0;              // unscaled seconds, as below
    float MotionAttributionOccurredAt = -1;
};

/// Fires when a vehicle enters the object's trigger collider.
class VehicleActivationTrigger : public ActivationTrigger, public ITriggerListener
{
public:
    /// Without a ledger nobody is credited.
    void Initialize(CombatActionTracker& tracker);

    Event<VehicleActivationContext> Triggered, Activated;

    void OnTriggerEnter(Collider& other) override;

private:
    VehicleActivationContext Describe(GameEntityScope& vehicle) const;
    Task<> ActivateAsync(VehicleActivationContext context);

    Ref<CombatActionTracker> actions;

    BOOST_DESCRIBE_CLASS(VehicleActivationTrigger, (ActivationTrigger), (), (), ())
};

} // namespace KV
