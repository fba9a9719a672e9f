/*
 * Carries a battle from its receipt to its pay. BeginBattle writes a receipt with the amounts,
 * CompleteBattle or AbandonBattle sets its outcome and goes through Pay, and ClaimBonusAsync may
 * then add a bonus for an advert. The outcome guards against a second payment, and BonusGranted
 * against a second bonus. The receipts live in the data manager, while `claims` holds the ids
 * whose advert is running and keeps their receipts from being dropped.
 */
#include "game/meta/rewards/BattleRewardsService.h"

#include "engine/async/Combine.h"
#include "engine/core/Encoding.h"
#include "game/core/save/SavedChange.h"

#include <fmt/format.h>
#include <limits>
#include <ranges>

namespace KV
{

namespace
{

// What comes on top of the amount already paid: 100 at a multiplier of 3 gives 200 more. The
// product is made in 64 bits, so 2,000,000,000 at 3 gives 4,000,000,000, which is then cut to the
// largest int.
int MoreOf(int amount, int multiplier)
{
    const std::int64_t more = static_cast<std::int64_t>(amount) * (multiplier - 1);
    return static_cast<int>(std::min<std::int64_t>(more, std::numeric_limits<int>::max()));
}

} // namespace

BattleRewardsService::BattleRewardsService(BattleRewardsConfigProvider& config, AdsDataManager& ads,
                                           PlayerProgressionDataManager& progression, InventoryStorage& inventory,
                                           RequirementsExecutor& requirements, PersistenceManager& persistence,
                                           BattleRewardsDataManager& data)
    : config(config), ads(ads), progression(progression), inventory(inventory), requirements(requirements),
      persistence(persistence), data(data)
{
    advert->Placement = BonusPlacement;
}

std::string BattleRewardsService::BeginBattle()
{
    const BattleRewardLevel& reward = config.GetRewardForLevel(progression.Level());
    return BeginBattle(reward.Resources, reward.LossResources, config.Settings().ExperienceForWin,
                       config.Settings().ExperienceForLoss);
}

std::string BattleRewardsService::BeginBattle(std::vector<ItemValue> resources, std::vector<ItemValue> lossResources,
                                              int experienceForWin, int experienceForLoss)
{
    const SavedChange change(persistence, "A battle has begun, but saving failed: {0}");
    // A receipt with a running claim must stay, because ShowAdvertAsync looks it up again after
    // the advert. Others go, even those of unfinished battles, and references into the list are no
    // longer valid.
    std::erase_if(data.Receipts, [&](const BattleRewardReceipt& old) { return !claims.contains(old.BattleId); });

    BattleRewardReceipt receipt;
    receipt.BattleId = NewSecret().substr(0, 32);
    receipt.PlayerLevel = progression.Level();
    receipt.ExperienceForWin = experienceForWin;
    receipt.ExperienceForLoss = experienceForLoss;
    // Kept in the receipt so that a loss is later multiplied by the same factor.
    receipt.Multiplier = ads.Config().RewardedMultiplier;
    // Has to come before the move below, which takes the contents of `resources`.
    receipt.BonusResources = BonusOf(resources, receipt.Multiplier);
    receipt.Resources = std::move(resources);
    receipt.LossResources = std::move(lossResources);
    receipt.ExperienceGranted = false;

    data.ActiveBattleId = receipt.BattleId;
    data.Receipts.push_back(std::move(receipt));
    return data.ActiveBattleId;
}

std::vector<ItemValue> BattleRewardsService::BonusOf(const std::vector<ItemValue>& resources, int multiplier) const
{
    std::vector<ItemValue> bonus;
    // At 1 or less there is nothing to add, so MoreOf is only called with a factor above 1.
    if (multiplier <= 1) return bonus;
    for (const ItemValue& resource : resources)
        if (resource.Value > 0 && std::ranges::count(ads.Config().MultipliedResources, resource.Item) > 0)
            bonus.push_back({resource.Item, MoreOf(resource.Value, multiplier)});
    return bonus;
}

BattleRewardSnapshot BattleRewardsService::CompleteBattle(std::string_view battleId, MatchOutcome outcome)
{
    if (outcome == MatchOutcome::InProgress)
        throw ArgumentError("A battle reward requires a terminal outcome.", "outcome");
    BattleRewardReceipt& receipt = Find(battleId);
    // A battle that is over returns its receipt unpaid, even if the outcome given now is a
    // different one.
    if (receipt.Outcome != MatchOutcome::InProgress) return receipt;

    receipt.Outcome = outcome;
    receipt.Experience = receipt.ExperienceForWin;
    if (outcome == MatchOutcome::PlayerLost)
    {
        receipt.Experience = receipt.ExperienceForLoss;
        // The receipt was begun with the win's resources and bonus, so a loss replaces both. With
        // a win of 100, a loss of 40 and a multiplier of 3, the bonus of 200 becomes 80, or none
        // when defeats aren't multiplied.
        receipt.Resources = receipt.LossResources;
        receipt.BonusResources.clear();
        if (ads.Config().MultiplyDefeatRewards) receipt.BonusResources = BonusOf(receipt.Resources, receipt.Multiplier);
    }
    return Pay(receipt);
}

BattleRewardSnapshot BattleRewardsService::AbandonBattle(std::string_view battleId)
{
    BattleRewardReceipt& receipt = Find(battleId);
    if (receipt.Outcome != MatchOutcome::InProgress) return receipt;

    // ExperienceForLoss is not copied to Experience here, as CompleteBattle would do, and both
    // lists are emptied before Pay.
    receipt.Outcome = MatchOutcome::PlayerLost;
    receipt.Resources.clear();
    receipt.BonusResources.clear();
    return Pay(receipt);
}

/// Listeners may begin the next battle, which drops this receipt: so the snapshot is taken before they hear.
BattleRewardSnapshot BattleRewardsService::Pay(BattleRewardReceipt& receipt)
{
    const SavedChange change(persistence, "A battle was paid, but saving failed: {0}", *this, progression, inventory);
    // Read before the experience is added, so the snapshot can show where the player started.
    receipt.PreviousLevel = progression.Level();
    receipt.PreviousExperience = progression.Experience();
    receipt.BaseGranted = true;
    receipt.ExperienceGranted = true;
    progression.AddExperience(receipt.Experience);
    // From here on the receipt lists what was really added, not what was promised.
    receipt.Resources = inventory.AddWhatFits(receipt.Resources, "battle_reward");
    Notify();
    // C++ makes this copy before it destroys `change`.
    return receipt;
}

void BattleRewardsService::PayBonus(BattleRewardReceipt& receipt)
{
    const SavedChange change(persistence, "A battle's bonus was paid, but saving failed: {0}", inventory);
    // Nothing is announced here, as ClaimBonusAsync raises Changed once the claim has ended.
    receipt.BonusGranted = true;
    receipt.BonusResources = inventory.AddWhatFits(receipt.BonusResources, "battle_reward_multiplier");
}

std::optional<BattleRewardSnapshot> BattleRewardsService::LastCompleted() const
{
    // New receipts are added at the end, so the search runs backwards. A battle still in progress
    // is passed over.
    for (const BattleRewardReceipt& receipt : data.Receipts | std::views::reverse)
        if (receipt.Outcome != MatchOutcome::InProgress) return receipt;
    return std::nullopt;
}

RequirementResult BattleRewardsService::EvaluateBonus(std::string_view battleId) const
{
    const BattleRewardReceipt& receipt = Find(battleId);
    // No bonus is due before the battle ends, nor when the list is empty, as after an abandoned
    // battle.
    if (receipt.Outcome == MatchOutcome::InProgress || receipt.BonusResources.empty())
        return RequirementResult::Unavailable;
    if (receipt.BonusGranted) return RequirementResult::AlreadyOwned;
    if (claims.contains(battleId)) return RequirementResult::Busy;
    return requirements.Evaluate(advert.get());
}

Task<RequirementResult> BattleRewardsService::ClaimBonusAsync(std::string battleId)
{
    const RequirementResult possible = EvaluateBonus(battleId);
    if (possible != RequirementResult::Succeeded) co_return possible;

    // Nothing suspends between the check and this insert, so a second claim for the same battle is
    // told Busy.
    claims.insert(battleId);
    co_return co_await Finally(ShowAdvertAsync(battleId), [this, battleId] {
        // Erased before Changed is raised, so that listeners who ask EvaluateBonus no longer get
        // Busy.
        claims.erase(battleId);
        Changed.RaiseEach("A listener to battle rewards failed: {0}");
    });
}

Task<RequirementResult> BattleRewardsService::ShowAdvertAsync(std::string battleId)
{
    // The claim is already entered, so listeners who ask now get Busy.
    Changed.RaiseEach("A listener to battle rewards failed: {0}");
    const RequirementResult watched =
        co_await requirements.ExecuteAsync(advert, "battle_reward_multiplier", lifetime.GetToken());
    // The receipt is looked up only after the wait, because a battle begun meanwhile can move the
    // receipts in memory.
    if (watched == RequirementResult::Succeeded) PayBonus(Find(battleId));
    co_return watched;
}

// The pointer is good only until the list of receipts changes, as in BeginBattle or a load.
BattleRewardReceipt* BattleRewardsService::TryFind(std::string_view battleId) const
{
    const auto found = std::ranges::find(data.Receipts, battleId, &BattleRewardReceipt::BattleId);
    return found == data.Receipts.end() ? nullptr : &*found;
}

BattleRewardReceipt& BattleRewardsService::Find(std::string_view battleId) const
{
    BattleRewardReceipt* found = TryFind(battleId);
    if (!found) throw InvalidOperationError(fmt::format("Battle reward receipt '{}' is not available.", battleId));
    return *found;
}

} // namespace KV
