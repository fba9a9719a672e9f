#pragma once

#include "game/common/UsingEngine.h"
#include "voxels/damage/VoxelDestructionEffect.h"
#include "voxels/effects/VoxelScatterProfileDefinition.h"

namespace KV
{

/// What a blast does around it. Lengths are metres.
struct ProjectileDamageConfig
{
    bool HasSplashDamage = false;         // it also harms those whom it doesn't hit directly
    float DamageRadius = 3;               // of the harm, and of the crater
    float DamagePenetration = 1;          // how deep the crater is
    Color DamageColor;                    // multiplies that of what stays, again with each blast
    float DamageColorFillDistance = 0.5f; // how far the colour creeps in around the crater
    float Force = 1;                      // metres per second that it gives to whom it reaches
    float DestructionForce = 1;           // with which pieces fly away

    std::shared_ptr<Cindrel::VoxelDestructionEffectDefinition> DestructionEffect;
    std::shared_ptr<Cindrel::VoxelDestructionEffectDefinition> EntityHitDestructionEffect; // of those who fight
    std::shared_ptr<Cindrel::VoxelScatterProfileDefinition> ScatterProfile;

    BOOST_DESCRIBE_CLASS(ProjectileDamageConfig, (),
                         (HasSplashDamage, DamageRadius, DamagePenetration, DamageColor, DamageColorFillDistance, Force,
                          DestructionForce, DestructionEffect, EntityHitDestructionEffect, ScatterProfile),
                         (), ())
};

} // namespace KV
