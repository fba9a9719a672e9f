#pragma once

#include "engine/core/Event.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/SceneObject.h"
#include "game/common/UsingEngine.h"

#include <optional>

namespace KV
{

/// Knows whether its body is in water, and how deep. Water brakes the body; outside it has its own damping again.
class WaterBody : public Component
{
public:
    bool IsInWater() const { return isInWater; }

    /// Of the body's origin below the surface; 0 outside.
    float Depth() const { return depth; }

    void EnterWater(float newDepth, float linearDamping, float angularDamping);
    void SetWaterDepth(float newDepth);
    void ExitWater();

    float DefaultLinearDamping() { return GetDefaults().Linear; }

    float DefaultAngularDamping() { return GetDefaults().Angular; }

    Event<> WaterEntered, WaterExited;
    Event<WaterBody&, float> WaterDepthChanged;

    void OnCreated() override { GetDefaults(); }

    void OnDisabled() override;

private:
    struct Damping
    {
        float Linear = 0, Angular = 0;
    };

    RigidBody* Body() const { return Get<RigidBody>(); }

    Damping GetDefaults();
    void RestoreDamping();
    void SetDepth(float value);

    std::optional<Damping> defaults; // of the body before any water
    bool isInWater = false;
    float depth = 0;

    BOOST_DESCRIBE_CLASS(WaterBody, (Component), (), (), ())
};

} // namespace KV
