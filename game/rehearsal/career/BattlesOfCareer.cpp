/*
 * Plays with the rewards of battles at random, and checks what two saves in a row say about them.
 * Act does one step with the receipt of the active battle or with a level. Judge finds what was
 * newly paid by comparing receipts, enters it in the books, and holds the experience against it.
 */
#include "engine/async/Combine.h"
#include "game/meta/progress/PlayerLevelUpService.h"
#include "game/meta/rewards/BattleRewardsService.h"
#include "game/pvp/PvpDataManager.h"
#include "game/rehearsal/career/CareerSubject.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

void Book(const std::vector<ItemValue>& resources, CareerBooks& books)
{
    for (const ItemValue& resource : resources)
        books[resource.Item] += resource.Value;
}

class Battles : public CareerSubject
{
public:
    std::string Act(CareerGame& game, Random& random) override
    {
        // The active battle could be the duel's own, and winning it here would pay for a duel that
        // is still going on.
        if (game.Get<PvpDataManager>().Data().ActiveMatch) return "go on with the duel";
        auto& rewards = game.Get<BattleRewardsService>();
        const std::string id = game.State().BattleRewards.ActiveBattleId;
        const bool hasBattle = rewards.HasReceipt(id);
        // The end of the range is left out, so default stands for 8 alone. Without a receipt the
        // steps on a battle do nothing, but are still named.
        switch (random.Range(0, 9))
        {
        case 0:
            rewards.BeginBattle({{ItemType::SoftCurrency, random.Range(0, 3000)}, {ItemType::HardCurrency, 5}},
                                {{ItemType::SoftCurrency, random.Range(0, 500)}}, random.Range(0, 700), 20);
            return "begin a rich battle";
        case 1:
        case 2:
            rewards.BeginBattle();
            return "begin a battle";
        case 3:
        case 4:
            if (hasBattle) rewards.CompleteBattle(id, MatchOutcome::PlayerWon);
            return "win";
        case 5:
            if (hasBattle) rewards.CompleteBattle(id, MatchOutcome::PlayerLost);
            return "lose";
        case 6:
            if (hasBattle && random.Value() < 0.3f) rewards.AbandonBattle(id);
            return "abandon";
        case 7:
            // Not awaited, since an advert here stays open until somebody closes it, and the claim
            // may outlast this step.
            if (hasBattle) Forget(rewards.ClaimBonusAsync(id));
            return "claim the bonus";
        default:
            return game.Get<PlayerLevelUpService>().TryConfirm() ? "confirm a level" : "look for a level";
        }
    }

    void Judge(const CareerGame& game, const SaveData& before, const SaveData& after, CareerBooks& books,
               std::vector<std::string>& faults) const override
    {
        std::int64_t experience = 0;
        for (const BattleRewardReceipt& receipt : after.BattleRewards.Receipts)
        {
            const auto& old = before.BattleRewards.Receipts;
            const auto found = std::ranges::find(old, receipt.BattleId, &BattleRewardReceipt::BattleId);
            // A receipt that wasn't there before is compared with an empty one, so what it paid
            // since then is booked as new.
            const BattleRewardReceipt previous = found == old.end() ? BattleRewardReceipt() : *found;
            if (receipt.BaseGranted && !previous.BaseGranted)
            {
                Book(receipt.Resources, books);
                experience += receipt.Experience;
            }
            if (receipt.BonusGranted && !previous.BonusGranted) Book(receipt.BonusResources, books);
            if (previous.BaseGranted && !receipt.BaseGranted) faults.push_back("A receipt forgot that it was paid.");
        }
        // What a level brings is due when its pending entry goes. By then the later save no longer
        // has it, so it is read from the earlier one.
        const auto& pending = before.PlayerProgression.PendingLevelUp;
        if (pending && !after.PlayerProgression.PendingLevelUp) Book(pending->Resources, books);

        const int size = game.Get<MetaProgressionConfigProvider>().Player().ExperiencePerLevel;
        // Experience starts again with each level, so the levels passed are added back. At 100 per
        // level, level 1 with 90 that earns 30 becomes level 2 with 20: 90 + 30 and 20 + 100 are
        // both 120. Levels 0 and 1 both count as none passed.
        const auto gathered = [size](const SaveData& state) {
            return state.PlayerProgression.Experience +
                   std::int64_t{std::max(1, state.PlayerProgression.Level) - 1} * size;
        };
        if (gathered(after) != gathered(before) + experience)
            faults.push_back(fmt::format("Experience went from {} to {}, but {} were earned.", gathered(before),
                                         gathered(after), experience));
        if (after.PlayerProgression.Level < before.PlayerProgression.Level) faults.push_back("The level fell.");
    }
};

} // namespace

std::unique_ptr<CareerSubject> BattlesOfCareer()
{
    return std::make_unique<Battles>();
}

} // namespace KV
