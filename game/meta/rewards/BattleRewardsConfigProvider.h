#pragma once

#include "engine/core/Event.h"
#include "engine/core/Living.h"
#include "game/meta/rewards/BattleRewardsConfig.h"

namespace KV
{

/// What battles pay now: as authored, or as the publisher's document says.
class BattleRewardsConfigProvider : public Living
{
public:
    explicit BattleRewardsConfigProvider(const BattleRewardsConfig& config) { ApplySettings(config.Settings); }

    const BattleRewardsSettings& Settings() const { return settings; }

    const BattleRewardLevel& GetRewardForLevel(int playerLevel) const
    {
        return BattleRewardLevels::Find(settings.Levels, playerLevel);
    }

    /// Faulty ones are logged, and those before stay.
    void ApplySettings(BattleRewardsSettings next);

    Event<> Changed;

private:
    BattleRewardsSettings settings;
};

} // namespace KV
