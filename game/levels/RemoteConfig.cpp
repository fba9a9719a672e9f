/*
 * Checks the four registries of remote names. The public checks pass their list and its wording to
 * FindFault, which walks it in order and returns the first fault as a sentence, or nothing.
 */
#include "game/levels/RemoteConfig.h"

#include "engine/core/Text.h"

#include <fmt/format.h>
#include <set>

namespace KV
{

namespace
{

/// How the faults of a list are called. {} is the name of the configuration.
struct Complaints
{
    // These defaults serve pools and difficulties, which set NoConfig alone; styles replace all
    // three.
    std::string_view NoKey = ".Key must not be empty.";
    std::string_view NoConfig;
    std::string_view SameConfig = ".Config '{}' is registered more than once.";
};

constexpr Complaints StyleComplaints{" must contain a reference with a nonempty Key.",
                                     ".Config must reference a config registered only once.",
                                     ".Config must reference a config registered only once."};

// A third pool that repeats the key 'a' ends in "OpponentPools[2].Key 'a' is duplicated.", after
// the registry's name.
template <class T>
std::optional<std::string> FindFault(const RemoteConfig& registry, std::string_view name,
                                     const std::vector<RemoteReference<T>>& references, const Complaints& complaints)
{
    std::set<std::string> keys;
    std::set<const T*> configs;
    for (std::size_t i = 0; i < references.size(); i++)
    {
        const auto& [key, config] = references[i];
        std::string fault;
        // Trimming serves the test for emptiness alone: "a" and "a " count as two keys. The order
        // of the branches matters too: a missing config is caught before its pointer goes into the
        // set and before Name() is called on it.
        if (Trim(key).empty())
            fault = complaints.NoKey;
        else if (!keys.insert(key).second)
            fault = fmt::format(".Key '{}' is duplicated.", key);
        else if (!config)
            fault = complaints.NoConfig;
        else if (!configs.insert(config.get()).second)
            fault = fmt::format(fmt::runtime(complaints.SameConfig), config->Name());
        if (!fault.empty()) return fmt::format("RemoteConfig '{}': {}[{}]{}", registry.Name(), name, i, fault);
    }
    return std::nullopt;
}

} // namespace

std::optional<std::string> RemoteConfig::GetValidationError() const
{
    // Pools come first, then difficulties, aim styles and driving styles; later lists stay
    // unchecked once a fault is found.
    if (const auto fault = GetOpponentPoolsValidationError()) return fault;
    if (const auto fault = GetBotDifficultiesValidationError()) return fault;
    return GetBotStylesValidationError();
}

std::optional<std::string> RemoteConfig::GetOpponentPoolsValidationError() const
{
    return FindFault(*this, "OpponentPools", OpponentPools, {.NoConfig = ".Config must reference an opponent pool."});
}

std::optional<std::string> RemoteConfig::GetBotDifficultiesValidationError() const
{
    return FindFault(*this, "BotDifficulties", BotDifficulties,
                     {.NoConfig = ".Config must reference a bot difficulty."});
}

std::optional<std::string> RemoteConfig::GetBotStylesValidationError() const
{
    if (const auto fault = FindFault(*this, "BotAimStyles", BotAimStyles, StyleComplaints)) return fault;
    return FindFault(*this, "BotDrivingStyles", BotDrivingStyles, StyleComplaints);
}

} // namespace KV
