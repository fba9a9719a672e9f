#pragma once

#include "engine/core/DateTime.h"
#include "engine/core/Event.h"
#include "game/common/UsingEngine.h"
#include "game/core/events/IApplicationPausable.h"

#include <optional>

namespace KV
{

/// Measures how long the player was away, the sleep of the device included and whatever he does to its clock.
class ApplicationAbsenceTracker : public IApplicationPausable
{
public:
    Event<TimeSpan> Returned;

    void OnApplicationPause(bool isPaused) override;

private:
    std::optional<TimeSpan> leftAt; // by the device's uptime
};

} // namespace KV
