/*
 * Books battles with given results and spends the earnings by a simple rule, to show how fast a
 * player progresses. Play does one round in a fixed order: rewards, level-up, chest, shopping, and
 * then the choice of vehicle, so that new purchases can be driven in the next battle. Coins are
 * counted on the side by a subscription to the inventory, whichever service moves them, and Sum
 * prints the state as a row under Heading.
 */
#include "tools/career/SensiblePlayer.h"

#include "engine/async/Combine.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"
#include "game/meta/chests/DailyChestsService.h"
#include "game/meta/progress/PlayerLevelUpService.h"
#include "game/meta/rewards/BattleRewardsService.h"
#include "game/meta/upgrades/PlayerLoadoutService.h"
#include "game/meta/upgrades/ProjectileUpgradeService.h"
#include "game/meta/upgrades/VehicleUpgradeService.h"

#include <fmt/format.h>

namespace KV
{

constexpr int BattlesPerDay = 6;

// The sign of a change decides where it counts: a delta of -300 adds 300 to `spent`. The handler
// writes to this object, and since `counting` is declared after `game`, it ends before the game
// does.
SensiblePlayer::SensiblePlayer()
    : counting(game.Get<InventoryStorage>().ItemQuantityChanged.Subscribe([this](const ItemQuantityChange& change) {
          if (change.Type == ItemType::SoftCurrency) (change.Delta > 0 ? earned : spent) += std::abs(change.Delta);
      }))
{}

void SensiblePlayer::Play(bool wins)
{
    // The 6th, 12th and 18th battle each start a new day, before their own rewards are booked.
    if (++battles % BattlesPerDay == 0) game.Get<DailyChestsService>().DebugStartNewDay();
    auto& rewards = game.Get<BattleRewardsService>();
    rewards.CompleteBattle(rewards.BeginBattle(), wins ? MatchOutcome::PlayerWon : MatchOutcome::PlayerLost);
    game.Get<PlayerLevelUpService>().TryConfirm();
    if (wins) OpenChest();
    GoShopping();
    SetUpVehicle();
}

void SensiblePlayer::OpenChest()
{
    auto& chests = game.Get<DailyChestsService>();
    chests.DebugEarn();
    // Takes all that is pending, which may be more than the chest just earned.
    while (const auto chest = chests.TryGetNextPending())
        if (chests.OpenPending(*chest)) chests.ConsumePending(*chest);
}

void SensiblePlayer::GoShopping()
{
    // Each call buys at most one thing and looks at everything anew, because a purchase changes
    // both the purse and what comes next.
    while (BuyCheapest())
        ;
}

bool SensiblePlayer::BuyCheapest()
{
    const auto& inventory = game.Get<InventoryStorage>();
    const auto& settings = game.Get<MetaProgressionConfigProvider>();
    const auto& vehicles = game.Get<PlayerVehicleDataManager>();
    auto& acquisition = game.Get<ContentAcquisitionService>();

    // Offers are only collected at first, and the best one is bought at the end. What he can't pay
    // for is passed over, and of equal prices the first stays: of 300, 200 and 200 the second is
    // bought. Only the numbers are compared, so 50 diamonds come before 60 coins.
    int cheapest = std::numeric_limits<int>::max();
    std::function<void()> buy;
    const auto offer = [&](const ItemValue& price, std::function<void()> purchase) {
        if (price.Value >= cheapest || !inventory.Has(price)) return;
        cheapest = price.Value;
        buy = std::move(purchase);
    };
    const auto offerContent = [&](const ContentKey& key) {
        const ContentAcquisitionState state = acquisition.Evaluate(key);
        if (!state.CanAcquire()) return;
        // Content that is acquired in another way than by paying with items is entered at zero
        // coins, and so comes before anything with a price.
        const auto* price = dynamic_cast<const InventoryItemRequirement*>(state.Method.get());
        offer(price ? price->Value : ItemValue{ItemType::SoftCurrency, 0}, [this, &acquisition, key] {
            Forget(acquisition.AcquireAsync(key, "career"));
            // Nobody is there to watch, so an ad that the acquisition has opened is closed at
            // once.
            if (game.Ads.IsShowing()) game.Ads.Close(true);
        });
    };

    const std::string vehicle = vehicles.Current().Value().Id;
    if (const VehicleUpgradeStep* next = vehicles.GetNextUpgrade(vehicle))
        offer(next->Cost, [this, vehicle] { game.Get<VehicleUpgradeService>().Upgrade(vehicle); });
    for (const auto& [slot, projectile] : vehicles.GetResolvedSlots(vehicle))
    {
        const auto status =
            game.Get<ProjectileUpgradeEligibility>().Evaluate(game.Get<PlayerProjectileDataManager>().Get(projectile));
        if (status.CanUpgrade())
            offer(status.Cost, [this, id = projectile] { game.Get<ProjectileUpgradeService>().Upgrade(id); });
    }
    for (const auto& config : settings.Vehicles())
        offerContent(ContentKey::Vehicle(config->Id()));
    for (const auto& config : settings.Projectiles())
        offerContent(ContentKey::Projectile(config->Id()));
    // A call doesn't empty the function, so the answer tells whether there was anything to buy,
    // and GoShopping goes on until there wasn't.
    if (buy) buy();
    return buy != nullptr;
}

void SensiblePlayer::SetUpVehicle()
{
    const auto& vehicles = game.Get<PlayerVehicleDataManager>();
    auto& loadout = game.Get<PlayerLoadoutService>();
    // Starting from the current vehicle and asking for strictly more power means that he doesn't
    // switch on a tie.
    std::string strongest = vehicles.Current().Value().Id;
    for (const auto& config : game.Get<MetaProgressionConfigProvider>().Vehicles())
        if (vehicles.IsOwned(config->Id()) &&
            vehicles.GetBuild(config->Id())->CombatPower > vehicles.GetBuild(strongest)->CombatPower)
            strongest = config->Id();
    loadout.SelectVehicle(strongest);

    for (int slot = 0; slot < 5; slot++)
        for (const auto& projectile : game.Get<PlayerProjectileDataManager>().Data())
        {
            // Read again for each projectile, because Equip may just have filled the slot. A
            // projectile goes only into an empty slot, and only if no other slot carries it.
            const auto carried = vehicles.GetResolvedSlots(strongest);
            const bool isCarried =
                std::ranges::any_of(carried, [&](const auto& one) { return one.second == projectile->Id(); });
            if (!isCarried && !carried.Contains(slot)) loadout.Equip(strongest, slot, projectile->Id());
        }
}

const char* SensiblePlayer::Heading()
{
    // The columns must keep the widths that Sum gives them.
    return " level  battles  coins earned   spent  diamonds  power  owns\n";
}

std::string SensiblePlayer::Sum() const
{
    const auto& vehicles = game.Get<PlayerVehicleDataManager>();
    // Each vehicle ends with a comma, so that the number of projectiles can follow as the last
    // entry.
    std::string owned;
    for (const auto& config : game.Get<MetaProgressionConfigProvider>().Vehicles())
        if (vehicles.IsOwned(config->Id()))
            owned += fmt::format("{} {} stars, ", config->DisplayName, vehicles.GetVehicleProgress(config->Id()).Stars);
    const auto& projectiles = game.Get<PlayerProjectileDataManager>().Data();
    return fmt::format("{:6}  {:7}  {:12}  {:6}  {:8}  {:5}  {}{} projectiles\n",
                       game.Get<PlayerProgressionDataManager>().Level(), battles, earned, spent,
                       game.Get<InventoryStorage>().GetItemData(ItemType::HardCurrency).Quantity.Value(),
                       vehicles.GetBuild(vehicles.Current().Value().Id)->CombatPower, owned,
                       std::ranges::count_if(projectiles, [](const auto& one) { return one->IsOwned().Value(); }));
}

} // namespace KV
