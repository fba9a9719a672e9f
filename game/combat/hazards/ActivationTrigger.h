#pragma once

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Fires once, and does what it is there for a little later. Switched off and on again, it is ready for the next time.
class ActivationTrigger : public Component
{
public:
    float ActivationDelay = 0; // seconds
    AuthoredEvent OnTriggered, OnActivated;

    void OnEnabled() override;

    void OnDisabled() override { armed.Cancel(); }

    static void Mark(Marks<ActivationTrigger>& marks);

protected:
    /// False when it has fired already.
    bool TryFire() { return !std::exchange(hasFired, true); }

    /// False when it was switched off meanwhile.
    Task<bool> WaitAsync() { return UnlessCancelled(Delay(ActivationDelay, armed.GetToken())); }

private:
    CancellationSource armed;
    bool hasFired = false;

    BOOST_DESCRIBE_CLASS(ActivationTrigger, (Component), (ActivationDelay, OnTriggered, OnActivated), (), ())
};

} // namespace KV
