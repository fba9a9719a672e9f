/*
 * Copies chest settings out into remote config documents and takes received documents back in.
 * Both loaders edit a copy of the settings, let GetError judge it and assign it to the live config
 * once the check has passed; an error is logged and leaves the live values alone. The first loader
 * matches entries to chests by id, the second resolves lists of ids through the catalog.
 */
#include "game/meta/chests/RemoteChestsConfigLoaders.h"

#include "engine/core/Log.h"

#include <fmt/format.h>

namespace KV
{

RemoteChestsConfigData RemoteChestsConfigLoader::GetDefaultConfig() const
{
    RemoteChestsConfigData data;
    data.Chests.emplace();
    for (const auto& chest : config.Configs)
        data.Chests->push_back({chest->Id(), chest->Picks, chest->RarityWeights, chest->CardsByLevel});
    return data;
}

void RemoteChestsConfigLoader::LoadRemoteData(const RemoteChestsConfigData& data)
{
    if (!data.Chests) return;
    // Collected first and applied after the loop, because an error in the third entry must also
    // discard the first two.
    std::vector<std::pair<std::shared_ptr<ChestConfig>, ChestSettings>> changed;
    for (const RemoteChestData& entry : *data.Chests)
    {
        const std::shared_ptr<ChestConfig> chest = config.Find(entry.Id);
        // An id without a local chest is skipped silently and doesn't spoil the other entries.
        if (!chest) continue;
        ChestSettings settings = *chest;
        Override(settings.Picks, entry.Picks);
        Override(settings.RarityWeights, entry.RarityWeights);
        Override(settings.CardsByLevel, entry.CardsByLevel);
        if (const std::string error = settings.GetError(); !error.empty())
            return Log::Error(
                fmt::format("Chests remote config, chest {}: {} Local settings are retained.", entry.Id, error));
        changed.emplace_back(chest, std::move(settings));
    }
    // Assigning through the base replaces the settings inside the existing object, so whoever
    // shares the pointer sees the new values.
    for (auto& [chest, settings] : changed)
        static_cast<ChestSettings&>(*chest) = std::move(settings);
}

RemoteDailyChestsConfigData RemoteDailyChestsConfigLoader::GetDefaultConfig() const
{
    const auto idsOf = [](const std::vector<std::shared_ptr<ChestConfig>>& chests) {
        std::vector<std::string> ids;
        for (const auto& chest : chests)
            ids.push_back(chest->Id());
        return ids;
    };
    return {config.ResetTime, config.ActivityRestrictions, idsOf(config.Chests), idsOf(config.AdChests),
            config.AdRoundsPerDay};
}

void RemoteDailyChestsConfigLoader::LoadRemoteData(const RemoteDailyChestsConfigData& data)
{
    DailyChestsSettings settings = config;
    const auto find = [&](std::vector<std::shared_ptr<ChestConfig>>& chests,
                          const std::optional<std::vector<std::string>>& ids) {
        // A missing list keeps the local one, while an empty list clears it.
        if (!ids) return;
        chests.clear();
        // An unknown id leaves a null pointer in the list, so that GetError judges the list with
        // its gaps.
        for (const std::string& id : *ids)
            chests.push_back(catalog.Find(id));
    };
    find(settings.Chests, data.Chests);
    find(settings.AdChests, data.AdChests);
    Override(settings.ResetTime, data.ResetTime);
    Override(settings.ActivityRestrictions, data.ActivityRestrictions);
    Override(settings.AdRoundsPerDay, data.AdRoundsPerDay);
    if (const std::string error = settings.GetError(); !error.empty())
        return Log::Error(fmt::format("DailyChests remote config: {} Local settings are retained.", error));
    // Done after the check, which must still see the nulls.
    std::erase(settings.AdChests, nullptr); // without rounds nobody minds them, but one that began earlier goes on
    static_cast<DailyChestsSettings&>(config) = std::move(settings);
}

} // namespace KV
