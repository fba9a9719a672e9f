#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Tween.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/ui/layout/RectTransform.h"
#include "game/common/UsingEngine.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace KV
{

class FlowTarget;

/// Where flying icons can go at this moment.
class FlowTargetRegistry : public Living
{
public:
    void Register(FlowTarget& target);
    void Unregister(FlowTarget& target);

    /// The one that came last under this id; null when there is none.
    FlowTarget* Find(std::string_view id) const;

private:
    std::vector<Ref<FlowTarget>> targets;
};

/// How a target answers an icon that has landed.
struct FlowPulse
{
    Vec3 Scale{1.75f}; // as a multiple of its own
    double Seconds = 0.2;
    double Pause = 0.1; // from one beginning to the next, at least
    Engine::Ease Ease = Engine::Ease::OutBounce;
};

/// An element to which icons fly: "FlowTarget": { "Id": "SoftCurrency", "ItemFlowed": ["SoundEventBehaviour.Play"] }
class FlowTarget : public Component
{
public:
    std::string id;
    AuthoredEvent itemFlowed; // each icon that lands

    void Construct(FlowTargetRegistry& targets);

    /// Ends with its time of being seen, and so does whatever flies to it.
    Token ActivationToken() const { return activation.GetToken(); }

    /// An icon has landed. One pulse ends before the next begins.
    void OnItemFlow(const FlowPulse& pulse);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ref<FlowTargetRegistry> registry;
    CancellationSource activation;
    Vec3 initialScale{1};
    Tween pulsing;
    std::optional<double> lastPulse; // in the screen's time

    BOOST_DESCRIBE_CLASS(FlowTarget, (Component), (id, itemFlowed), (), ())
};

} // namespace KV
