/*
 * Returns the partner SDK's build version, or the application's own when that one is empty.
 */
#include "game/core/AppVersionProvider.h"

#include "engine/host/Application.h"
#include "partners/MoravelSdk.h"

namespace KV
{

std::string AppVersionProvider::Version()
{
    const std::string& build = Partners::MoravelSdk::Current().BuildVersion();
    return build.empty() ? Engine::Application::Current().Version() : build;
}

} // namespace KV
