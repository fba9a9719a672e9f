/*
 * Hands each contact, on the computed way as in free motion, straight to the runtime as the end of
 * the flight. It holds just a reference, so the runtime has to outlive it.
 */
#pragma once

#include "game/combat/projectiles/behaviors/IProjectileContactBehavior.h"

namespace KV
{

/// Goes off at the first contact.
class ImmediateProjectileContactBehavior : public IProjectileContactBehavior
{
public:
    explicit ImmediateProjectileContactBehavior(IProjectileRuntime& runtime) : runtime(runtime) {}

    void HandleAnalyticContact(const ProjectileContact& contact) override
    {
        runtime.TryTriggerContactTerminal(contact);
    }

    void HandlePhysicalContact(const ProjectileContact& contact) override
    {
        runtime.TryTriggerContactTerminal(contact);
    }

private:
    IProjectileRuntime& runtime;
};

} // namespace KV
