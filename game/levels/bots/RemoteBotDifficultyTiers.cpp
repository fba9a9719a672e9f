/*
 * Translates tiers of opponents between the keyed form of documents and the form with pointers
 * that the game picks from. Both directions first check the registry's difficulties and then go
 * through the tiers in order, which is kept. The first fault throws through Demand, so a caller
 * gets either the complete list or nothing.
 */
#include "game/levels/bots/RemoteBotDifficultyTiers.h"

#include <cmath>
#include <fmt/format.h>

namespace KV
{

namespace
{

// The text of the fault is an argument, so it is built even when all is right and must not rely on
// the fault being there.
void Demand(bool isRight, std::string_view owner, std::string_view fault)
{
    if (!isRight) throw InvalidOperationError(fmt::format("{}: {}", owner, fault));
}

void CheckRegistry(const RemoteConfig& registry, std::string_view owner)
{
    const auto fault = registry.GetBotDifficultiesValidationError();
    // Hence the empty text in place of a fault that does not exist; dereferencing it would be
    // wrong in the good case.
    Demand(!fault, owner, fault.value_or(""));
}

} // namespace

std::vector<BotDifficultyTier> RemoteBotDifficultyTiers::Create(const std::vector<RemoteBotDifficultyTier>& source,
                                                                const RemoteConfig& registry, std::string_view owner,
                                                                std::string_view field)
{
    CheckRegistry(registry, owner);
    Demand(!source.empty(), owner, fmt::format("{} must not be empty.", field));
    std::vector<BotDifficultyTier> tiers;
    for (const auto& [keys] : source)
    {
        // Taken before the tier is added, so the size is the index of the present one.
        const std::string path = fmt::format("{}[{}]", field, tiers.size());
        Demand(!keys.empty(), owner, path + " requires at least one difficulty.");
        auto& difficulties = tiers.emplace_back().Difficulties;
        for (const auto& [key, weight] : keys)
        {
            const auto config = FindByKey(registry.BotDifficulties, key);
            // Infinity passes the comparison with 0 and is caught by isfinite. What is no number
            // fails both.
            Demand(config && weight > 0 && std::isfinite(weight), owner,
                   fmt::format("{}.Difficulties[{}] requires a known Key and a finite positive Weight.", path,
                               difficulties.size()));
            difficulties.push_back({config, weight});
        }
    }
    return tiers;
}

std::vector<RemoteBotDifficultyTier> RemoteBotDifficultyTiers::Export(const std::vector<BotDifficultyTier>& tiers,
                                                                      const RemoteConfig& registry,
                                                                      std::string_view owner)
{
    CheckRegistry(registry, owner);
    std::vector<RemoteBotDifficultyTier> exported;
    for (const auto& [difficulties] : tiers)
    {
        std::vector<RemoteBotWeightedKey> keys;
        for (const auto& [config, weight] : difficulties)
        {
            const std::string* key = FindKeyOf(registry.BotDifficulties, config);
            Demand(key, owner,
                   fmt::format("difficulty tier {} uses a config missing from RemoteConfig.", exported.size()));
            keys.push_back({*key, weight});
        }
        exported.push_back({std::move(keys)});
    }
    return exported;
}

} // namespace KV
