/*
 * Puts the clock on a debug page; the clock is held by reference and must outlive it.
 */
#pragma once

#include "game/core/clock/TrustedClock.h"
#include "game/core/debug/DebugOptions.h"

namespace KV
{

/// Lets a developer see tomorrow.
class TrustedClockDebugOptions : public DebugOptions
{
public:
    explicit TrustedClockDebugOptions(TrustedClock& clock) : DebugOptions("Time"), clock(clock) {}

protected:
    void AddOptions(DebugPage& page) override;

private:
    TrustedClock& clock;
};

} // namespace KV
