/*
 * Lays a remote document over the adaptive bot selectors of the registered pools. Loading goes
 * through the entries twice: the first pass finds a selector for each entry or throws, the second
 * writes. GetDefaultConfig goes the other way and describes the present values of such pools as a
 * document.
 */
#include "game/levels/opponents/RemoteOpponentPoolsConfigLoader.h"

#include <fmt/format.h>
#include <set>

namespace KV
{

namespace
{

[[noreturn]] void Refuse(std::string_view fault)
{
    throw InvalidOperationError(fmt::format("Opponent pools remote config: {}", fault));
}

/// Null for a pool that doesn't follow the player.
AdaptiveOpponentBotSelector* AdaptiveBotsOf(const OpponentPoolConfig& pool)
{
    return dynamic_cast<AdaptiveOpponentBotSelector*>(pool.BotSelector.get());
}

void LayOver(float& value, const std::optional<float>& wanted, float least, float most)
{
    if (wanted) value = std::clamp(*wanted, least, most);
}

} // namespace

void RemoteOpponentPoolEntry::Mark(Marks<RemoteOpponentPoolEntry>& marks)
{
    marks[&RemoteOpponentPoolEntry::Key].Required();
}

void RemoteOpponentPoolsConfigData::Mark(Marks<RemoteOpponentPoolsConfigData>& marks)
{
    marks[&RemoteOpponentPoolsConfigData::Entries].Required();
}

void RemoteOpponentPoolsConfigLoader::LoadRemoteData(const RemoteOpponentPoolsConfigData& data)
{
    if (const auto fault = registry.GetOpponentPoolsValidationError()) Refuse(*fault);
    std::set<std::string> keys;
    std::vector<AdaptiveOpponentBotSelector*> selectors;
    for (const RemoteOpponentPoolEntry& entry : data.Entries)
    {
        // One selector is added for each entry, so their number is also the index of the entry at
        // hand.
        const std::size_t index = selectors.size();
        const auto pool = FindByKey(registry.OpponentPools, entry.Key);
        if (!pool || !keys.insert(entry.Key).second)
            Refuse(fmt::format("Entries[{}] requires a unique known opponent pool Key.", index));
        selectors.push_back(AdaptiveBotsOf(*pool));
        if (!selectors.back()) Refuse(fmt::format("Entries[{}]: pool '{}' has no adaptive bots.", index, entry.Key));
    }

    // Starts after the last entry has passed, as a throw midway would leave some pools changed and
    // others not.
    for (std::size_t i = 0; i < selectors.size(); i++)
    {
        const RemoteOpponentPoolEntry& entry = data.Entries[i];
        LayOver(selectors[i]->TargetWinRate, entry.TargetWinRate, 0.05f, 0.95f);
        LayOver(selectors[i]->DifficultyStepDown, entry.DifficultyStepDown, 0.001f, 1);
        LayOver(selectors[i]->StartDifficulty, entry.StartDifficulty, 0, 1);
    }
}

RemoteOpponentPoolsConfigData RemoteOpponentPoolsConfigLoader::GetDefaultConfig() const
{
    RemoteOpponentPoolsConfigData data;
    // Pools without adaptive bots are left out, since LoadRemoteData refuses entries for them.
    for (const auto& [key, pool] : registry.OpponentPools)
        if (const auto* bots = pool ? AdaptiveBotsOf(*pool) : nullptr)
            data.Entries.push_back({key, bots->TargetWinRate, bots->DifficultyStepDown, bots->StartDifficulty});
    return data;
}

} // namespace KV
