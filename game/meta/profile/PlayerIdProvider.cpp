/*
 * Hashes a prefixed device secret with SHA-256 and keeps 16 hexadecimal digits; another prefix
 * would change the id.
 */
#include "game/meta/profile/PlayerIdProvider.h"

#include "engine/core/Encoding.h"
#include "engine/host/Application.h"
#include "partners/DeviceSecret.h"

namespace KV
{

PlayerIdProvider::PlayerIdProvider()
    : playerId(ToHex(Sha256("PlayerId:" + Partners::DeviceSecret::LoadOrCreate(Application::Current().DataFolder())))
                   .substr(0, 16))
{}

} // namespace KV
