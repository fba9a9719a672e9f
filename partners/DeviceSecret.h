#pragma once

#include <filesystem>
#include <string>

namespace Partners
{

/// The text with which this installation signs in to the game server. Whoever has it has the account: it is never shown
/// or logged, and only the user can read its file.
class DeviceSecret
{
public:
    /// Made once, of 32 random bytes. Throws when it can't be kept.
    static std::string LoadOrCreate(const std::filesystem::path& folder);
};

} // namespace Partners
