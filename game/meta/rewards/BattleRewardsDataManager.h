/*
 * Holds the battle receipts and the active battle's id, and copies both from and to the save.
 */
#pragma once

#include "game/core/save/SaveData.h"

namespace KV
{

/// Keeps the receipts. Only the rewards service changes them.
class BattleRewardsDataManager : public Living, public ISavable
{
public:
    std::vector<BattleRewardReceipt> Receipts; // the latest is the last
    std::string ActiveBattleId;

    void Load(const SaveData& data) override
    {
        Receipts = data.BattleRewards.Receipts;
        ActiveBattleId = data.BattleRewards.ActiveBattleId;
        for (BattleRewardReceipt& receipt : Receipts)
        {
            // Negative experience in a save is raised to 0, so that loading can't bring in a loss
            // of experience.
            for (int* experience : {&receipt.ExperienceForWin, &receipt.ExperienceForLoss, &receipt.Experience})
                *experience = std::max(0, *experience);
            // Where this test finds nothing granted, BaseGranted decides.
            if (!receipt.ExperienceGranted) receipt.ExperienceGranted = receipt.BaseGranted;
        }
    }

    void Save(SaveData& data) override { data.BattleRewards = {ActiveBattleId, Receipts}; }
};

} // namespace KV
