#pragma once

#include "game/combat/entities/GameEntityScope.h"

namespace KV
{

/// An entity that drives: it has a TankController, TankEffects, a WaterBody and a RigidBody.
class VehicleScope : public GameEntityScope
{
public:
    /// What a vehicle that takes turns has besides: its factory adds this.
    static void ConfigureArmedComposition(Builder& builder);

protected:
    void ConfigureEntity(Builder& builder) override;

private:
    BOOST_DESCRIBE_CLASS(VehicleScope, (GameEntityScope), (), (), ())
};

} // namespace KV
