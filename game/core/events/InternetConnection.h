#pragma once

#include <string_view>

namespace KV
{

/// Tells whether it is worth trying to reach a server.
class InternetConnection
{
public:
    /// For developers: as if there were no network.
    bool SimulateOffline = false;

    /// A server that the program answers itself is there on a train, too; for all others the device must have some
    /// network, whichever.
    bool IsAvailable(std::string_view address) const;
};

} // namespace KV
