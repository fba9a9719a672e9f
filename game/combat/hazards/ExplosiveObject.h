#pragma once

#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/LayerMask.h"
#include "engine/scene/Transform.h"
#include "game/combat/hazards/IFireExposureReceiver.h"
#include "game/combat/hazards/InteractiveObject.h"
#include "game/combat/impacts/ProjectileDamageConfig.h"
#include "game/combat/ledger/CombatOutcomes.h"
#include "game/common/pooling/PoolableParticles.h"

namespace KV
{

class ExplosiveDetonationQueue;

/// Why an explosive goes off, and on whose account.
struct ExplosiveDetonationRequest
{
    CombatActionContext Context;
    CombatDetonationTriggerType TriggerType = CombatDetonationTriggerType::Unknown;
    Ref<GameEntityScope> TriggerVehicle; // may be none
    float TriggerOccurredAt = -1;        // unscaled seconds; now when it isn't known
    float TriggerAttributionOccurredAt = -1;
};

/// A barrel, mine or charge of the level. It goes off once, for good: when it loses cells, burns, or is told to. With a
/// VehicleActivationTrigger beside it also under vehicles.
class ExplosiveObject : public InteractiveObject, public IFireExposureReceiver
{
public:
    ExplosiveObject() { Damage.HasSplashDamage = true; }

    ExplosiveObjectType ObjectType = ExplosiveObjectType::Barrel;
    std::shared_ptr<PoolableParticles> ExplosionEffect;
    Ref<Transform> ExplosionPoint; // its up is the blast's; none: where it stands
    LayerMask HitMask;
    ProjectileDamageConfig Damage;
    int HealthDamage = 5; // percent of each target's whole health, whatever it hits
    AuthoredEvent OnDetonate;

    /// Until the level has armed it, nothing happens.
    void Initialize(ExplosiveDetonationQueue& newQueue);

    /// False when it is bound to go off already, or has done so. Those nearer to `source` go off first.
    bool TryDetonate(ExplosiveDetonationRequest request, std::optional<Vec3> source = {});

    /// For authored events.
    void Detonate() { TryDetonate({}); }

    bool IsDetonated() const { return state == State::Detonated; }

    bool CanDetonate() const { return state == State::Ready && queue; }

    bool ReactsToFire() const override { return CanDetonate(); }

    void OnFireExposure(const CombatActionContext& action) override;
    void OnCreated() override;

    static void Mark(Marks<ExplosiveObject>& marks);

private:
    friend class ExplosiveDetonationQueue;

    enum class State
    {
        Ready,
        Requested,
        Detonated
    };

    const Transform& Place() const { return ExplosionPoint ? *ExplosionPoint : GetTransform(); }

    void GoOff(const ExplosiveDetonationRequest& request);

    Ref<ExplosiveDetonationQueue> queue;
    State state = State::Ready;
    Subscription vehicles;

    BOOST_DESCRIBE_CLASS(ExplosiveObject, (InteractiveObject),
                         (ObjectType, ExplosionEffect, ExplosionPoint, HitMask, Damage, HealthDamage, OnDetonate,
                          Detonate),
                         (), ())
};

} // namespace KV
