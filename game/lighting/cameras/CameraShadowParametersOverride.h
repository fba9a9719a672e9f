#pragma once

#include "engine/core/Subscription.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

#include <memory>

namespace Engine
{
class PipelineSettings;
}

namespace KV
{

/// Beside a camera: its pictures have shadows of their own reach. All other cameras see the settings unchanged.
class CameraShadowParametersOverride : public Component
{
public:
    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Marks<CameraShadowParametersOverride>& marks);

private:
    void Apply();
    void Restore();

    float shadowDistance = 50;
    int cascadesCount = 1;
    float fadeDistance = 0; // as a part of the distance

    std::shared_ptr<PipelineSettings> changed; // while the camera draws
    float distanceBefore = 0, borderBefore = 0;
    int cascadesBefore = 1;
    Subscription drawing, drawn;

    BOOST_DESCRIBE_CLASS(CameraShadowParametersOverride, (Component), (), (),
                         (shadowDistance, cascadesCount, fadeDistance))
};

} // namespace KV
