#pragma once

#include "game/combat/entities/GameEntityScope.h"

namespace KV::Skarnhold
{

/// A vehicle. One without a TankController stands where it is, as a target.
class VehicleScope : public GameEntityScope
{
public:
    /// What a vehicle that takes turns has besides: its factory adds this.
    static void ConfigureArmedComposition(Builder& builder);

protected:
    void ConfigureEntity(Builder& builder) override;

private:
    void ConfigureDriving(Builder& builder);

    BOOST_DESCRIBE_CLASS(VehicleScope, (GameEntityScope), (), (), ())
};

} // namespace KV::Skarnhold
