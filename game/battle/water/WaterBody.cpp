/*
 * Swaps a rigid body's damping for that of the water and puts the old values back when it leaves.
 * The old values are captured once, by the first call that finds a rigid body, and restoring
 * relies on that capture.
 */
#include "game/battle/water/WaterBody.h"

namespace KV
{

WaterBody::Damping WaterBody::GetDefaults()
{
    if (!defaults && Body()) defaults = {Body()->LinearDamping(), Body()->AngularDamping()};
    return defaults.value_or(Damping());
}

void WaterBody::RestoreDamping()
{
    if (!Body()) return;
    Body()->SetLinearDamping(GetDefaults().Linear);
    Body()->SetAngularDamping(GetDefaults().Angular);
}

void WaterBody::EnterWater(float newDepth, float linearDamping, float angularDamping)
{
    // Has to run before the setters below, or the water's damping would be captured as the body's
    // own.
    GetDefaults();
    isInWater = true;
    const float previousDepth = std::exchange(depth, newDepth);
    if (Body())
    {
        Body()->SetLinearDamping(std::max(linearDamping, 0.f));
        Body()->SetAngularDamping(std::max(angularDamping, 0.f));
    }
    const Ref<WaterBody> self(*this);
    WaterEntered.Raise();
    if (self && !Approximately(depth, previousDepth)) WaterDepthChanged.Raise(*this, depth);
}

void WaterBody::SetWaterDepth(float newDepth)
{
    if (isInWater) SetDepth(newDepth);
}

void WaterBody::ExitWater()
{
    // Clearing the flag first makes a repeated call, even from a listener of the events below, end
    // here.
    if (!std::exchange(isInWater, false)) return;
    RestoreDamping();
    const Ref<WaterBody> self(*this);
    SetDepth(0);
    if (self) WaterExited.Raise();
}

void WaterBody::SetDepth(float value)
{
    if (!Approximately(std::exchange(depth, value), value)) WaterDepthChanged.Raise(*this, depth);
}

void WaterBody::OnDisabled()
{
    if (isInWater)
        ExitWater();
    else
        RestoreDamping();
}

} // namespace KV
