#pragma once

#include "game/levels/bots/BotAimStyleConfig.h"
#include "game/levels/bots/BotDifficultyConfig.h"
#include "game/levels/bots/BotDrivingStyleConfig.h"
#include "game/levels/opponents/OpponentPoolConfig.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

namespace KV
{

/// A stable name for a configuration that came with the game. Letter case counts.
template <class T>
struct RemoteReference
{
    std::string Key;
    std::shared_ptr<T> Config;

    BOOST_DESCRIBE_CLASS(RemoteReference, (), (Key, Config), (), ())
};

using RemoteOpponentPoolReference = RemoteReference<OpponentPoolConfig>;
using RemoteBotDifficultyReference = RemoteReference<BotDifficultyConfig>;
using RemoteBotAimStyleReference = RemoteReference<BotAimStyleConfig>;
using RemoteBotDrivingStyleReference = RemoteReference<BotDrivingStyleConfig>;

/// Null when no key is called so.
template <class T>
std::shared_ptr<T> FindByKey(const std::vector<RemoteReference<T>>& references, const std::string& key)
{
    const auto found = std::ranges::find(references, key, &RemoteReference<T>::Key);
    return found == references.end() ? nullptr : found->Config;
}

/// Null when documents can't name the configuration.
template <class T>
const std::string* FindKeyOf(const std::vector<RemoteReference<T>>& references, const std::shared_ptr<T>& config)
{
    const auto found = std::ranges::find(references, config, &RemoteReference<T>::Config);
    return found == references.end() ? nullptr : &found->Key;
}

/// What the publisher's documents can name. A key must stay: documents that use it break without it.
class RemoteConfig : public Asset
{
public:
    using Asset::Asset;

    std::vector<RemoteOpponentPoolReference> OpponentPools;
    std::vector<RemoteBotDifficultyReference> BotDifficulties;
    std::vector<RemoteBotAimStyleReference> BotAimStyles;
    std::vector<RemoteBotDrivingStyleReference> BotDrivingStyles;

    /// The first fault, in a sentence; nothing when keys and configurations are all there, and each only once.
    std::optional<std::string> GetValidationError() const;
    std::optional<std::string> GetOpponentPoolsValidationError() const;
    std::optional<std::string> GetBotDifficultiesValidationError() const;
    std::optional<std::string> GetBotStylesValidationError() const;

private:
    BOOST_DESCRIBE_CLASS(RemoteConfig, (Asset), (OpponentPools, BotDifficulties, BotAimStyles, BotDrivingStyles), (),
                         ())
};

} // namespace KV
