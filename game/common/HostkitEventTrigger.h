#pragma once

#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Lets an author say what else happens each time that its object appears.
class HostkitEventTrigger : public Component
{
public:
    AuthoredEvent WhenEnabled; // a component's "Enabled" is its own switch

    void OnEnabled() override { WhenEnabled.Raise(); }

private:
    BOOST_DESCRIBE_CLASS(HostkitEventTrigger, (Component), (WhenEnabled), (), ())
};

} // namespace KV
