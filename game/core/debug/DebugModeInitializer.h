#pragma once

namespace KV
{

/// The first gate before the debug panel in a player's build: so many taps in the settings make it listen. It then asks
/// for the code that this installation has in its setting "debug-code".
class DebugModeInitializer
{
public:
    /// One of the taps.
    void Activate();

private:
    int attemptsToActivate = 20;
};

} // namespace KV
