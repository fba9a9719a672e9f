/*
 * Answers for one piece of an entity's body out of its config, with neutral values where there is
 * none. A VoxelsAttachment that lets go and a direct call both end in Detach, which reports the
 * loss once until Recover.
 */
#include "game/combat/entities/EntityDamageZone.h"

#include "engine/audio/Sounds.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"
#include "voxels/attachments/VoxelsAttachment.h"

namespace KV
{

void EntityDamageZone::OnCreated()
{
    if (auto* const attachment = Get<Cindrel::VoxelsAttachment>())
        fastening = attachment->OnDetach.Subscribe([this] { Detach(); });
}

EntityVoxelDamageParameters EntityDamageZone::EvaluateVoxelDamage(float damagePercent) const
{
    return config ? config->EvaluateVoxelDamage(damagePercent) : EntityVoxelDamageParameters();
}

void EntityDamageZone::NotifyDamage()
{
    if (config) Sounds::Current().Play(config->DamageSound.get(), GetTransform());
}

const EntityDamageZonePassThroughConfig* EntityDamageZone::TryGetPassThrough() const
{
    return config && config->PassThrough.Enabled ? &config->PassThrough : nullptr;
}

const std::vector<Ref<Collider>>& EntityDamageZone::Colliders()
{
    // Collected on the first call and kept. An empty list is looked up again each time.
    if (colliders.empty()) Object().GetAll<Collider>(colliders);
    return colliders;
}

void EntityDamageZone::Detach()
{
    if (isDetached) return;
    // Set before the event, so a listener that calls Detach again doesn't raise it twice.
    isDetached = true;
    Detached.RaiseEach("A listener of a lost damage zone failed: {0}", Ref(*this));
}

} // namespace KV
