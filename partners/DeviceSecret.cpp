/*
 * Gives back the secret kept in the folder. When there is none, or one of the wrong length, it
 * makes a new one and writes it before returning it.
 */
#include "partners/DeviceSecret.h"

#include "engine/core/Encoding.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <fmt/format.h>

using namespace Engine;

namespace Partners
{

namespace
{
// NewSecret has to give exactly this many characters, or its own file would count as damaged at
// the next start.
constexpr std::size_t SecretSize = 64;
}

std::string DeviceSecret::LoadOrCreate(const std::filesystem::path& folder)
{
    const std::filesystem::path file = folder / "DeviceSecret";
    if (const std::optional<std::string> kept = ReadFile(file))
    {
        if (kept->size() == SecretSize) return *kept;
        std::filesystem::rename(file, file.string() + ".damaged");
        Log::Error(fmt::format("{} is damaged and was set aside; the player gets a new account.", file.string()));
    }
    const std::string secret = NewSecret();
    WriteSecretFile(file, secret);
    return secret;
}

} // namespace Partners
