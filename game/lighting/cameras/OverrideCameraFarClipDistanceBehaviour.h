#pragma once

#include "engine/scene/Component.h"
#include "game/lighting/cameras/CameraCullingSystem.h"

namespace KV
{

/// Says how far the player sees in the scene in which it lies. Of several, the one that was enabled last counts.
class OverrideCameraFarClipDistanceBehaviour : public Component, public IFarClipDistanceProvider
{
public:
    float FarClipDistance() const override { return farClipDistance; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    float farClipDistance = 1000;
    CameraCullingSystem* culling = nullptr;

    BOOST_DESCRIBE_CLASS(OverrideCameraFarClipDistanceBehaviour, (Component), (), (), (farClipDistance))
};

} // namespace KV
