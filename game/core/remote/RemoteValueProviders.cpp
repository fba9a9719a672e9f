/*
 * Fetches a single number or text, logs it and tells whether there is one. The caller's variable
 * is overwritten in either case, also by an empty text.
 */
#include "game/core/remote/RemoteValueProviders.h"

#include "engine/core/ClassName.h"
#include "engine/core/Log.h"

#include <fmt/format.h>

using namespace Engine;

namespace KV
{

bool RemoteIntProvider::TryPullRemoteData(int& value) const
{
    value = DataSource();
    Log::Info(fmt::format("{} load: {}", ShortClassName(*this), value));
    return true;
}

bool RemoteStringProvider::TryPullRemoteData(std::string& value) const
{
    value = DataSource();
    Log::Info(fmt::format("{} load: {}", ShortClassName(*this), value));
    return !value.empty();
}

} // namespace KV
