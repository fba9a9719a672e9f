/*
 * Puts the version text together from the publisher's SDK, the application and the build data,
 * asking them anew on each call.
 */
#include "game/core/version/AppVersionProvider.h"

#include "engine/host/Application.h"
#include "game/core/version/BuildInfo.h"
#include "partners/MoravelSdk.h"

namespace KV
{

std::string AppVersionProvider::Version()
{
    const std::string& published = Partners::MoravelSdk::Current().BuildVersion();
    const std::string version = published.empty() ? Engine::Application::Current().Version() : published;
    const std::string& number = BuildInfo::Data().BuildNumber;
    // Without a number the brackets go too: "1.2.0", not "1.2.0 ()".
    return number.empty() ? version : version + " (" + number + ")";
}

} // namespace KV
