/*
 * Judges by address and device state alone, without sending anything.
 */
#include "game/core/events/InternetConnection.h"

#include "engine/host/Application.h"
#include "engine/net/HttpClient.h"

using namespace Engine;

namespace KV
{

bool InternetConnection::IsAvailable(std::string_view address) const
{
    // Comes first, so that servers answered by the program itself seem gone too.
    if (SimulateOffline) return false;
    const std::optional<Url> url = Url::Parse(address);
    return (url && HttpClient::Current().IsServed(url->Host)) || Application::Current().Device().HasNetwork();
}

} // namespace KV
