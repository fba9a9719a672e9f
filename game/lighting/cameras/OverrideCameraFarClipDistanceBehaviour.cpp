/*
 * Offers its distance to the culling system as long as it is enabled.
 */
#include "game/lighting/cameras/OverrideCameraFarClipDistanceBehaviour.h"

#include "game/common/WireboxProvider.h"

namespace KV
{

void OverrideCameraFarClipDistanceBehaviour::OnCreated()
{
    culling = WireboxProvider::Resolve<CameraCullingSystem>();
}

void OverrideCameraFarClipDistanceBehaviour::OnEnabled()
{
    if (culling) culling->SetFarClipDistanceProvider(this);
}

void OverrideCameraFarClipDistanceBehaviour::OnDisabled()
{
    // If A and then B were enabled, disabling A must leave B in charge.
    if (culling && culling->FarClipDistanceProvider() == this) culling->SetFarClipDistanceProvider(nullptr);
}

} // namespace KV
