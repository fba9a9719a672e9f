/*
 * Spends what a player has between battles by buying the cheapest thing he can pay, over and over,
 * and then arms the strongest vehicle. The Consider methods offer candidates to one Choice, which
 * keeps the cheapest so far together with the function that buys it. BuyCheapestAsync runs that
 * function, and ShopAsync repeats this until a round finds nothing. Coins are counted through the
 * inventory's event instead, so what is earned or spent outside the shopping is included.
 */
#include "game/rehearsal/career/Shopper.h"

#include "engine/async/Combine.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/purchases/IapRequirement.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"
#include "game/meta/chests/DailyChestsService.h"
#include "game/meta/progress/PlayerLevelUpService.h"
#include "game/meta/upgrades/PlayerLoadoutService.h"
#include "game/meta/upgrades/ProjectileUpgradeService.h"
#include "game/meta/upgrades/VehicleUpgradeService.h"
#include "game/shop/exchange/ShopExchangeService.h"

#include <fmt/format.h>
#include <ranges>

namespace KV
{

namespace
{

// Gives the purchase the plain Task type that Choice::Buy returns. The result can be dropped,
// since the next round evaluates everything afresh.
Task<> Ended(Task<RequirementResult> purchase)
{
    co_await Settle(purchase);
}

} // namespace

// Get reads `game` while the members are still being set up, so `game` must stay declared before
// `counting`.
Shopper::Shopper(Scope& game, std::function<void()> watch)
    : game(game), watch(std::move(watch)),
      counting(Get<InventoryStorage>().ItemQuantityChanged.Subscribe([this](const ItemQuantityChange& change) {
          // A change of -120 adds 120 to `spent`, one of +50 adds 50 to `earned`.
          if (change.Type == ItemType::SoftCurrency) (change.Delta > 0 ? earned : spent) += std::abs(change.Delta);
      }))
{}

Task<> Shopper::ShopAsync()
{
    // Level and chests come before the purchases, so that whatever they give can be spent in the
    // same visit. The vehicle comes last, when all that was bought can be compared.
    Get<PlayerLevelUpService>().TryConfirm();
    OpenChests();
    // Only one thing is bought in a round, because each purchase changes what he can pay and what
    // the next step costs.
    while (co_await BuyCheapestAsync())
        ;
    SetUpVehicle();
}

void Shopper::ExchangeDiamonds()
{
    auto& exchange = Get<ShopExchangeService>();
    // Goes from the last offer in the config to the first. A failed purchase leaves only the inner
    // loop, so the offers before it still get their turn.
    for (const auto& offer : Get<ShopExchangeOffersConfig>().Configs | std::views::reverse)
        while (const auto quote = exchange.TryGetQuote(offer))
            if (exchange.Purchase(*quote, "career").Status != ShopExchangeStatus::Succeeded) break;
}

void Shopper::OpenChests()
{
    auto& chests = Get<DailyChestsService>();
    while (const auto chest = chests.TryGetNextPending())
        if (chests.OpenPending(*chest)) chests.ConsumePending(*chest);
}

Task<bool> Shopper::BuyCheapestAsync()
{
    const auto& settings = Get<MetaProgressionConfigProvider>();
    Choice choice;
    ConsiderUpgrades(choice);
    for (const auto& config : settings.Vehicles())
        ConsiderContent(choice, ContentKey::Vehicle(config->Id()));
    for (const auto& config : settings.Projectiles())
        ConsiderContent(choice, ContentKey::Projectile(config->Id()));
    // `choice` lives in the coroutine's frame, so the function stays alive until its task has
    // ended.
    if (choice.Buy) co_await choice.Buy();
    co_return choice.Buy != nullptr;
}

void Shopper::ConsiderUpgrades(Choice& choice)
{
    const auto& settings = Get<MetaProgressionConfigProvider>();
    const auto& vehicles = Get<PlayerVehicleDataManager>();
    const std::string vehicle = vehicles.Current().Value().Id;
    // As long as the current vehicle has a step left, even one he can't pay yet, no other vehicle
    // is improved. New vehicles and projectiles still compete, as BuyCheapestAsync offers them
    // separately.
    if (vehicles.GetNextUpgrade(vehicle))
    {
        ConsiderVehicleStep(choice, vehicle);
        for (const auto& [slot, projectile] : vehicles.GetResolvedSlots(vehicle))
            ConsiderProjectileStep(choice, projectile);
        return;
    }
    for (const auto& config : settings.Vehicles())
        if (vehicles.IsOwned(config->Id())) ConsiderVehicleStep(choice, config->Id());
    for (const auto& config : settings.Projectiles())
        ConsiderProjectileStep(choice, config->Id());
}

void Shopper::ConsiderVehicleStep(Choice& choice, const std::string& id)
{
    const VehicleUpgradeStep* next = Get<PlayerVehicleDataManager>().GetNextUpgrade(id);
    if (!next) return;
    // `id` is copied, because the function runs only after all candidates have been seen. The
    // comparison adds 1 for a success and 0 otherwise, and the empty Task is there to fit the type
    // of Buy.
    Consider(choice, next->Cost, [this, id]() -> Task<> {
        upgrades += Get<VehicleUpgradeService>().Upgrade(id) == MetaOperationResult::Succeeded;
        return {};
    });
}

void Shopper::ConsiderProjectileStep(Choice& choice, const std::string& id)
{
    // Callers pass projectiles without asking whether he owns them; the eligibility check alone
    // decides.
    const auto status = Get<ProjectileUpgradeEligibility>().Evaluate(Get<PlayerProjectileDataManager>().Get(id));
    if (!status.CanUpgrade()) return;
    Consider(choice, status.Cost, [this, id]() -> Task<> {
        upgrades += Get<ProjectileUpgradeService>().Upgrade(id) == MetaOperationResult::Succeeded;
        return {};
    });
}

void Shopper::ConsiderContent(Choice& choice, const ContentKey& key)
{
    auto& acquisition = Get<ContentAcquisitionService>();
    const ContentAcquisitionState state = acquisition.Evaluate(key);
    if (!state.CanAcquire() || dynamic_cast<const IapRequirement*>(state.Method.get())) return;
    const auto* price = dynamic_cast<const InventoryItemRequirement*>(state.Method.get());
    // Whatever has no price in items, such as an advert, is offered at 0 and so comes before
    // anything that costs 1 or more.
    Consider(choice, price ? price->Value : ItemValue{ItemType::SoftCurrency, 0}, [this, &acquisition, key] {
        // The order matters: the purchase begins, then `watch` may attend to its advert, and only
        // the returned task waits for the end. Waiting first would leave the advert with nobody to
        // watch it.
        const Task<RequirementResult> purchase = acquisition.AcquireAsync(key, "career");
        if (watch) watch();
        return Ended(purchase);
    });
}

void Shopper::Consider(Choice& choice, const ItemValue& price, std::function<Task<>()> buy) const
{
    // An equal price doesn't replace the choice, so the first one offered stays. Only the number
    // is compared, not the item: 5 diamonds come before 80 coins.
    if (price.Value >= choice.Price || !Get<InventoryStorage>().Has(price)) return;
    choice = {price.Value, std::move(buy)};
}

void Shopper::SetUpVehicle()
{
    const auto& vehicles = Get<PlayerVehicleDataManager>();
    auto& loadout = Get<PlayerLoadoutService>();
    // Starting from the current vehicle means that he changes only for more power, not for the
    // same.
    std::string strongest = vehicles.Current().Value().Id;
    for (const auto& config : Get<MetaProgressionConfigProvider>().Vehicles())
        if (vehicles.IsOwned(config->Id()) &&
            vehicles.GetBuild(config->Id())->CombatPower > vehicles.GetBuild(strongest)->CombatPower)
            strongest = config->Id();
    loadout.SelectVehicle(strongest);

    Arm(strongest);
}

/// With the strongest that he can use by himself: nobody steers for a bot.
void Shopper::Arm(const std::string& vehicle)
{
    const auto& vehicles = Get<PlayerVehicleDataManager>();
    const auto& settings = Get<MetaProgressionConfigProvider>();
    std::vector<std::pair<int, std::string>> projectiles;
    // Damage is stored negated, so that the ascending sort puts the strongest first: 40 and 90
    // become -90, -40. Equal damage is ordered by id.
    for (const auto& projectile : Get<PlayerProjectileDataManager>().Data())
        if (projectile->IsOwned().Value() && projectile->Id() != "Glider")
            projectiles.emplace_back(
                -settings.GetProjectile(projectile->Id())->GetDamage(projectile->UpgradeStep().Value()),
                projectile->Id());
    std::ranges::sort(projectiles);
    auto next = projectiles.begin();
    // `next` moves on only when a slot is filled, so a locked one uses up no projectile. With
    // slots 0 and 2 open, these get the strongest and the second strongest.
    for (int slot = 0; slot < std::ssize(settings.GetVehicle(vehicle)->ProjectileSlots); slot++)
        if (next != projectiles.end() && vehicles.IsSlotUnlocked(vehicle, slot))
            Get<PlayerLoadoutService>().Equip(vehicle, slot, next++->second);
}

// Upgrades are those made through this Shopper, while projectiles and vehicles are counted as the
// game has them now, however he came by them.
Shopper::Wealth Shopper::Owns() const
{
    const auto& vehicles = Get<PlayerVehicleDataManager>();
    const auto owns = [&](const auto& config) { return vehicles.IsOwned(config->Id()); };
    return {upgrades,
            static_cast<int>(std::ranges::count_if(Get<PlayerProjectileDataManager>().Data(),
                                                   [](const auto& one) { return one->IsOwned().Value(); })),
            static_cast<int>(std::ranges::count_if(Get<MetaProgressionConfigProvider>().Vehicles(), owns))};
}

const char* Shopper::Heading()
{
    // The columns have the widths used in Describe, 5, 12, 6, 8 and 5 with two spaces between, so
    // the two must be changed together.
    return "level  coins earned   spent  diamonds  power  owns";
}

std::string Shopper::Describe() const
{
    const auto& vehicles = Get<PlayerVehicleDataManager>();
    std::string owned;
    // Each entry ends in a comma because the projectiles follow, as in "Scout 2 stars, 4
    // projectiles".
    for (const auto& config : Get<MetaProgressionConfigProvider>().Vehicles())
        if (vehicles.IsOwned(config->Id()))
            owned += fmt::format("{} {} stars, ", config->DisplayName, vehicles.GetVehicleProgress(config->Id()).Stars);
    return fmt::format("{:5}  {:12}  {:6}  {:8}  {:5}  {}{} projectiles", Get<PlayerProgressionDataManager>().Level(),
                       earned, spent, Get<InventoryStorage>().GetItemData(ItemType::HardCurrency).Quantity.Value(),
                       vehicles.GetBuild(vehicles.Current().Value().Id)->CombatPower, owned, Owns().Projectiles);
}

} // namespace KV
