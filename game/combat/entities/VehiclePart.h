#pragma once

#include "engine/data/TypeOf.h"
#include "engine/scene/Component.h"
#include "game/combat/ledger/EntityHit.h"

namespace KV
{

/// Tells hits on the colliders here and below which part of the vehicle they found.
class VehiclePart : public Component
{
public:
    VehiclePartType PartType() const { return partType; }

private:
    VehiclePartType partType = VehiclePartType::Hull;

    BOOST_DESCRIBE_CLASS(VehiclePart, (Component), (), (), (partType))
};

} // namespace KV
