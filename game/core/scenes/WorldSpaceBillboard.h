#pragma once

#include "engine/core/Math.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Turns its object to the game's camera, and keeps it as large on the screen as it is at the reference distance.
class WorldSpaceBillboard : public Component
{
public:
    bool ReverseForwardAxis = false;
    bool KeepConstantScreenSize = true;
    float ReferenceDistance = 10;

    void OnCreated() override;
    void LateUpdate() override;

private:
    Ref<Transform> cameraTransform;
    Vec3 initialLocalScale;

    BOOST_DESCRIBE_CLASS(WorldSpaceBillboard, (Component),
                         (ReverseForwardAxis, KeepConstantScreenSize, ReferenceDistance), (), ())
};

} // namespace KV
