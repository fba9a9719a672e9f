#pragma once

#include "engine/data/TypeOf.h"
#include "game/core/MatchOutcome.h"
#include "game/core/inventory/ItemValue.h"

#include <optional>
#include <string>
#include <vector>

namespace KV
{

/// What a battle pays: fixed as it begins, paid once when it is over, and more of it once after an advert.
struct BattleRewardReceipt
{
    std::string BattleId;
    int PlayerLevel = 0; // as the battle began
    int PreviousLevel = 0;
    std::int64_t PreviousExperience = 0; // both just before it was paid
    int ExperienceForWin = 0, ExperienceForLoss = 0;
    int Experience = 0; // that was paid
    int Multiplier = 0; // for whoever watches the advert
    MatchOutcome Outcome = MatchOutcome::InProgress;
    std::vector<ItemValue> Resources;      // for a win; from the end of the battle on, what was paid
    std::vector<ItemValue> LossResources;  // for a loss
    std::vector<ItemValue> BonusResources; // for the advert, on top of the others
    std::optional<bool> ExperienceGranted; // older saves have none
    bool BaseGranted = false, BonusGranted = false;

    bool operator==(const BattleRewardReceipt&) const = default;
};
BOOST_DESCRIBE_STRUCT(BattleRewardReceipt, (),
                      (BattleId, PlayerLevel, PreviousLevel, PreviousExperience, ExperienceForWin, ExperienceForLoss,
                       Experience, Multiplier, Outcome, Resources, LossResources, BonusResources, ExperienceGranted,
                       BaseGranted, BonusGranted))

struct BattleRewardsSaveData
{
    std::string ActiveBattleId; // the latest
    std::vector<BattleRewardReceipt> Receipts;
};
BOOST_DESCRIBE_STRUCT(BattleRewardsSaveData, (), (ActiveBattleId, Receipts))

} // namespace KV
