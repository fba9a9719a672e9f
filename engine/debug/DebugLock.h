#pragma once

#include <string>
#include <string_view>

namespace Engine
{

/// Keeps the debug panel of a player's build shut until somebody knows the code. Without a code nothing opens it, and
/// three wrong ones shut it for a minute.
class DebugLock
{
public:
    explicit DebugLock(std::string code) : code(std::move(code)) {}

    bool CanTry() const;

    /// Whether the code is right. It isn't while CanTry says no.
    bool Try(std::string_view entered);

private:
    const std::string code;
    int wrongOnes = 0;
    double shutUntil = 0;
};

} // namespace Engine
