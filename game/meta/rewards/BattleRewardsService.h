#pragma once

#include "engine/inject/Roles.h"
#include "game/common/CancellationScope.h"
#include "game/core/adverts/AdsDataManager.h"
#include "game/core/adverts/RewardedRequirement.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/requirements/RequirementsExecutor.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/rewards/BattleRewardsConfigProvider.h"
#include "game/meta/rewards/BattleRewardsDataManager.h"

#include <set>

namespace KV
{

class PersistenceManager;

/// A receipt as it stood when somebody asked.
using BattleRewardSnapshot = BattleRewardReceipt;

/// Pays every battle, once, however often somebody asks and whenever the program is ended:
///
///     const std::string battle = rewards.BeginBattle();
///     const BattleRewardSnapshot paid = rewards.CompleteBattle(battle, MatchOutcome::PlayerWon);
///     if (rewards.EvaluateBonus(battle) == RequirementResult::Succeeded) co_await rewards.ClaimBonusAsync(battle);
///
/// What a battle pays is fixed as it begins. Its receipt is kept until the next one begins. An id without a receipt is
/// an InvalidOperationError. It tells that something has changed when a battle was paid, and when somebody begins or
/// ends to claim a bonus.
class BattleRewardsService : public Living, public IDisposable, public MetaChangeNotifications
{
public:
    static constexpr AdsPlacement BonusPlacement = AdsPlacement::MultiplyLevelReward;

    BattleRewardsService(BattleRewardsConfigProvider& config, AdsDataManager& ads,
                         PlayerProgressionDataManager& progression, InventoryStorage& inventory,
                         RequirementsExecutor& requirements, PersistenceManager& persistence,
                         BattleRewardsDataManager& data);

    /// At the rates of the player's level. Returns the receipt's id.
    std::string BeginBattle();
    std::string BeginBattle(std::vector<ItemValue> resources, std::vector<ItemValue> lossResources,
                            int experienceForWin, int experienceForLoss);

    /// Pays for a win or a loss. What the player can't hold is left out, and the receipt tells what was paid.
    BattleRewardSnapshot CompleteBattle(std::string_view battleId, MatchOutcome outcome);

    /// Lost, without any pay.
    BattleRewardSnapshot AbandonBattle(std::string_view battleId);

    bool HasReceipt(std::string_view battleId) const { return TryFind(battleId) != nullptr; }

    BattleRewardSnapshot GetSnapshot(std::string_view battleId) const { return Find(battleId); }

    /// The latest battle that is over.
    std::optional<BattleRewardSnapshot> LastCompleted() const;

    /// Whether an advert would now pay the bonus.
    RequirementResult EvaluateBonus(std::string_view battleId) const;

    /// Shows it, and pays.
    Task<RequirementResult> ClaimBonusAsync(std::string battleId);

    void Dispose() override { lifetime.Cancel(); }

private:
    BattleRewardReceipt* TryFind(std::string_view battleId) const;
    BattleRewardReceipt& Find(std::string_view battleId) const;

    /// What an advert adds to these.
    std::vector<ItemValue> BonusOf(const std::vector<ItemValue>& resources, int multiplier) const;

    BattleRewardSnapshot Pay(BattleRewardReceipt& receipt);
    Task<RequirementResult> ShowAdvertAsync(std::string battleId);
    void PayBonus(BattleRewardReceipt& receipt);

    BattleRewardsConfigProvider& config;
    AdsDataManager& ads;
    PlayerProgressionDataManager& progression;
    InventoryStorage& inventory;
    RequirementsExecutor& requirements;
    PersistenceManager& persistence;
    BattleRewardsDataManager& data;
    std::shared_ptr<RewardedRequirement> advert = std::make_shared<RewardedRequirement>();
    std::set<std::string, std::less<>> claims; // by id, while their advert is on the screen
    CancellationScope lifetime;
};

} // namespace KV
