#pragma once

#include "game/levels/bots/RemoteBotDifficultyConfigLoader.h"

namespace KV
{

/// Opponents that are equally good, by their keys in Configs/Remote.
struct RemoteBotDifficultyTier
{
    std::vector<RemoteBotWeightedKey> Difficulties;
};
BOOST_DESCRIBE_STRUCT(RemoteBotDifficultyTier, (), (Difficulties))

/// For documents that hold such tiers. `owner` is what the sentences of faults call the document.
namespace RemoteBotDifficultyTiers
{

/// `field` is the member that holds them. InvalidOperationError at the first fault.
std::vector<BotDifficultyTier> Create(const std::vector<RemoteBotDifficultyTier>& source, const RemoteConfig& registry,
                                      std::string_view owner, std::string_view field);

/// InvalidOperationError when a tier has an opponent without a key.
std::vector<RemoteBotDifficultyTier> Export(const std::vector<BotDifficultyTier>& tiers, const RemoteConfig& registry,
                                            std::string_view owner);

} // namespace RemoteBotDifficultyTiers

} // namespace KV
