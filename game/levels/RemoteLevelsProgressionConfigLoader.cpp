/*
 * Carries the levels progression between the game's config and a remote document. LoadRemoteData
 * resolves ids and keys into levels and pools, while GetDefaultConfig goes the other way through
 * Export. Both check the pool registry first, and both name the path of the entry at fault when
 * they throw.
 */
#include "game/levels/RemoteLevelsProgressionConfigLoader.h"

#include <fmt/format.h>

namespace KV
{

// Checks pools alone, since this document names no bots.
void RemoteLevelsProgressionConfigLoader::CheckRegistry() const
{
    if (const auto fault = registry.GetOpponentPoolsValidationError()) throw InvalidOperationError(*fault);
}

void RemoteLevelsProgressionConfigLoader::LoadRemoteData(const RemoteLevelsProgressionConfigData& data)
{
    CheckRegistry();
    // Works on copies: when Resolve throws halfway, config is still as it was. A list that the
    // document leaves out keeps its present entries.
    std::vector<NumberedLevelSetup> numbered = config.NumberedLevels;
    if (data.NumberedLevels)
    {
        numbered.clear();
        // The list was cleared, so its size before the push is the index of the entry in the
        // document.
        for (const RemoteNumberedLevelSetup& entry : *data.NumberedLevels)
            numbered.push_back(
                {entry.LevelNumber, Resolve(entry.Setup, fmt::format("NumberedLevels[{}].Setup", numbered.size()))});
    }
    std::vector<WeightedRandomLevelSetup> random = config.RandomLevels;
    if (data.RandomLevels)
    {
        random.clear();
        // A minimum below zero is raised: -3 becomes 0.
        for (const RemoteWeightedRandomLevelSetup& entry : *data.RandomLevels)
            random.push_back({entry.StableId, entry.Weight, std::max(0, entry.MinLevelNumber),
                              Resolve(entry.Setup, fmt::format("RandomLevels[{}].Setup", random.size()))});
    }
    // The one place where config changes, reached after all entries have been resolved.
    config.ApplyProgression(data.Seed.value_or(config.Seed), std::move(numbered), std::move(random), catalog);
}

LevelSetup RemoteLevelsProgressionConfigLoader::Resolve(const std::optional<RemoteLevelSetup>& source,
                                                        const std::string& path) const
{
    if (!source) throw InvalidOperationError(path + " must not be null.");
    // Catalog entries may be null and are passed over; the first one with the id wins.
    const auto level = std::ranges::find_if(
        catalog.Configs, [&](const auto& config) { return config && config->Id() == source->LevelId; });
    if (level == catalog.Configs.end())
        throw InvalidOperationError(fmt::format("{}.LevelId: unknown level id '{}'.", path, source->LevelId));
    if (!source->OpponentPoolKeys) throw InvalidOperationError(path + ".OpponentPoolKeys must not be null.");

    LevelSetup setup{*level, source->OverrideWindSettings, source->WindyLevelProbability, source->WindWeathers, {}};
    for (const std::string& key : *source->OpponentPoolKeys)
    {
        // The registry was checked before, so null here means an unknown key. The null is already
        // in the list, hence size() - 1 as its index; it goes away with the local setup on the
        // throw.
        setup.OpponentPools.push_back(FindByKey(registry.OpponentPools, key));
        if (!setup.OpponentPools.back())
            throw InvalidOperationError(fmt::format("{}.OpponentPoolKeys[{}]: unknown pool key '{}'.", path,
                                                    setup.OpponentPools.size() - 1, key));
    }
    return setup;
}

RemoteLevelsProgressionConfigData RemoteLevelsProgressionConfigLoader::GetDefaultConfig() const
{
    CheckRegistry();
    config.ValidateConfiguration(catalog);
    // The double braces make lists that are present but empty, so the loops can append to them.
    RemoteLevelsProgressionConfigData data{config.Seed, {{}}, {{}}};
    for (const auto& [number, setup] : config.NumberedLevels)
        data.NumberedLevels->push_back(
            {number, Export(setup, fmt::format("NumberedLevels[{}].Setup", data.NumberedLevels->size()))});
    for (const auto& [id, weight, minimum, setup] : config.RandomLevels)
        data.RandomLevels->push_back(
            {id, weight, minimum, Export(setup, fmt::format("RandomLevels[{}].Setup", data.RandomLevels->size()))});
    return data;
}

RemoteLevelSetup RemoteLevelsProgressionConfigLoader::Export(const LevelSetup& setup, const std::string& path) const
{
    RemoteLevelSetup exported{
        setup.LevelConfig->Id(), setup.OverrideWindSettings, setup.WindyLevelProbability, setup.WindWeathers, {{}}};
    for (const auto& pool : setup.OpponentPools)
    {
        // Looks the pool up by pointer: an equal copy that isn't registered has no key, and the
        // export fails.
        const std::string* key = FindKeyOf(registry.OpponentPools, pool);
        if (!key)
            throw InvalidOperationError(fmt::format("{}.OpponentPools[{}]: pool '{}' is missing from RemoteConfig.",
                                                    path, exported.OpponentPoolKeys->size(), pool->Name()));
        exported.OpponentPoolKeys->push_back(*key);
    }
    return exported;
}

} // namespace KV
