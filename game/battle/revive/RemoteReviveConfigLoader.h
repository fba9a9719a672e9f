/*
 * Lists what a remote document can say about revives and names that document. The two optional
 * fields can tell a missing entry from a given one; the other four hold a number either way.
 */
#pragma once

#include "game/battle/revive/ReviveConfig.h"
#include "game/core/remote/RemoteFieldsLoader.h"

namespace KV
{

struct RemoteReviveConfigData
{
    std::optional<Restrictions> ActivityRestrictions;
    std::optional<int> HardCurrencyCost;

    // Decided by every document, also by one that doesn't name them.
    int RestoredHealthPercent = 0;
    int OpponentHealthPercentThreshold = 50;
    // A document that leaves this out yields 0, not the 8 seconds that ReviveConfig starts with.
    float CountdownSeconds = 0;
    int CooldownGames = 0;
};
BOOST_DESCRIBE_STRUCT(RemoteReviveConfigData, (),
                      (ActivityRestrictions, HardCurrencyCost, RestoredHealthPercent, OpponentHealthPercentThreshold,
                       CountdownSeconds, CooldownGames))

class RemoteReviveConfigLoader : public RemoteFieldsLoader<RemoteReviveConfigData, ReviveConfig>
{
public:
    using RemoteFieldsLoader::RemoteFieldsLoader;

    std::string DataSource() const override { return Documents().Revive; }

protected:
    void LoadRemoteData(const RemoteReviveConfigData& data) override;
};

} // namespace KV
