#include "partners/DeviceSecret.h"

#include "engine/core/Encoding.h"
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <cerrno>
#include <fcntl.h>
#include <fmt/format.h>
#include <system_error>
#include <unistd.h>

using namespace Engine;

namespace Partners
{

namespace
{

constexpr std::size_t SecretSize = 64;

/// Makes the file, for the user's eyes only, and never replaces one.
void WritePrivately(const std::filesystem::path& file, std::string_view content)
{
    const int opened = open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW, S_IRUSR | S_IWUSR);
    const bool isWritten = opened >= 0 &&
                           write(opened, content.data(), content.size()) == static_cast<ssize_t>(content.size()) &&
                           fsync(opened) == 0;
    const int fault = errno;
    if (opened >= 0) close(opened);
    if (!isWritten)
        throw Error(fmt::format("{} can't be written: {}", file.string(), std::generic_category().message(fault)));
}

} // namespace

std::string DeviceSecret::LoadOrCreate(const std::filesystem::path& folder)
{
    const std::filesystem::path file = folder / "DeviceSecret";
    if (const std::optional<std::string> kept = ReadFile(file))
    {
        if (kept->size() == SecretSize) return *kept;
        std::filesystem::rename(file, file.string() + ".damaged");
        Log::Error(fmt::format("{} is damaged and was set aside; the player gets a new account.", file.string()));
    }
    create_directories(folder);
    const std::string secret = NewSecret();
    const std::filesystem::path draft = file.string() + ".new";
    std::filesystem::remove(draft);
    WritePrivately(draft, secret);
    std::filesystem::rename(draft, file);
    return secret;
}

} // namespace Partners
