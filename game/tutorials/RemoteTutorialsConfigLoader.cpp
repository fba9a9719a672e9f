/*
 * Offers the restrictions of all local lessons as default data, and writes remote ones over them
 * in the config.
 */
#include "game/tutorials/RemoteTutorialsConfigLoader.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

RemoteTutorialsConfigData RemoteTutorialsConfigLoader::GetDefaultConfig() const
{
    RemoteTutorialsConfigData data;
    for (const TutorialData& tutorial : config.Tutorials)
        data.Tutorials.push_back(
            std::make_shared<RemoteTutorialData>(RemoteTutorialData{tutorial.Id, tutorial.Restrictions}));
    return data;
}

void RemoteTutorialsConfigLoader::LoadRemoteData(const RemoteTutorialsConfigData& data)
{
    for (const auto& remote : data.Tutorials)
    {
        // An entry without restrictions leaves the local ones alone. One with an empty set still
        // replaces them.
        if (!remote || !remote->Restrictions) continue;
        // Matched by exact id. An unknown id only leaves a warning, so remote data can't add a
        // lesson.
        const auto known = std::ranges::find(config.Tutorials, remote->Id, &TutorialData::Id);
        if (known != config.Tutorials.end())
            known->Restrictions = *remote->Restrictions;
        else
            Log::Warning(fmt::format("RemoteTutorialsConfigLoader: unknown tutorial '{}'.", remote->Id));
    }
}

} // namespace KV
