/*
 * Makes random moves in the garage, from upgrades to purchases to changes of the loadout, and
 * judges from two snapshots of the save whether they were paid for. Act hands the drawn move to a
 * game service without asking first whether it can succeed, so refusals are part of the play.
 * Judge isn't told what the move was: it works out the price of whatever differs between the
 * snapshots and enters it in the books as a negative amount. The caller then compares these books
 * with the inventory, so a price missing on either side shows there as a wrong quantity.
 */
#include "engine/async/Combine.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"
#include "game/meta/upgrades/PlayerLoadoutService.h"
#include "game/meta/upgrades/ProjectileUpgradeService.h"
#include "game/meta/upgrades/VehicleUpgradeService.h"
#include "game/rehearsal/career/CareerSubject.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

/// Before and after, of what may be new.
template <class Progress>
struct Change
{
    // Points into the key of the map that was walked, so that map must outlive the change.
    std::string_view Id;
    Progress Before, After;
};

// Entries that haven't changed are listed too. An id that `before` doesn't know gets a default
// Progress as its past, so a first purchase looks like a step up from nothing.
template <class Progress>
std::vector<Change<Progress>> ChangesBetween(const OrderedMap<std::string, Progress>& before,
                                             const OrderedMap<std::string, Progress>& after)
{
    std::vector<Change<Progress>> changes;
    for (const auto& [id, progress] : after)
    {
        const Progress* previous = before.Find(id);
        changes.push_back({id, previous ? *previous : Progress(), progress});
    }
    return changes;
}

// Only a price in inventory items can be booked. For another method, or none, dynamic_cast gives
// null and the books stay as they are.
void BookPurchase(const ContentAcquisitionConfig& acquisition, CareerBooks& books)
{
    const auto* price = dynamic_cast<const InventoryItemRequirement*>(acquisition.Method.get());
    if (price) books[price->Value.Item] -= price->Value.Value;
}

class GarageSubject : public CareerSubject
{
public:
    std::string Act(CareerGame& game, Random& random) override
    {
        const auto& settings = game.Get<MetaProgressionConfigProvider>();
        const std::string& vehicle = OneOf(random, settings.Vehicles())->Id();
        const std::string& projectile = OneOf(random, settings.Projectiles())->Id();
        // Slots count from 0, so a draw of -1 asks for one that no vehicle has.
        const int slot = random.Range(-1, 6);
        // The number of cases is the weight: three draws improve a vehicle, two a projectile, 5 to
        // 8 stand for one move each, and what is left empties a slot.
        switch (random.Range(0, 10))
        {
        case 0:
        case 1:
        case 2:
            return Tell("improve", vehicle, game.Get<VehicleUpgradeService>().Upgrade(vehicle));
        case 3:
        case 4:
            return Tell("improve", projectile, game.Get<ProjectileUpgradeService>().Upgrade(projectile));
        case 5:
            return Acquire(game, ContentKey::Vehicle(vehicle));
        case 6:
            return Acquire(game, ContentKey::Projectile(projectile));
        case 7:
            return Tell("select", vehicle, game.Get<PlayerLoadoutService>().SelectVehicle(vehicle));
        case 8:
            return Tell("equip", fmt::format("{} with {} in {}", vehicle, projectile, slot),
                        game.Get<PlayerLoadoutService>().Equip(vehicle, slot, projectile));
        default:
            return Tell("empty", fmt::format("{} of {}", slot, vehicle),
                        game.Get<PlayerLoadoutService>().Unequip(vehicle, slot));
        }
    }

    void Judge(const CareerGame& game, const SaveData& before, const SaveData& after, CareerBooks& books,
               std::vector<std::string>& faults) const override
    {
        const auto& settings = game.Get<MetaProgressionConfigProvider>();
        for (const auto& [id, old, now] : ChangesBetween(before.PlayerVehicles.Vehicles, after.PlayerVehicles.Vehicles))
        {
            // Costs are read from the settings as they stand now, so they must not change between
            // a purchase and the save that shows it.
            const VehicleProgressionSettings& vehicle = *settings.GetVehicle(id);
            if (now.Owned && !old.Owned) BookPurchase(vehicle.Acquisition, books);
            if (old.Owned && !now.Owned) faults.push_back(fmt::format("{} was lost.", id));
            // Pairs compare the stars first: {1, 0} is above {0, 4}, so a new star may set the
            // step back to 0.
            if (std::pair(now.Stars, now.Step) < std::pair(old.Stars, old.Step))
                faults.push_back(fmt::format("{} became worse.", id));
            // Climbs from the old place to the new one and books each step on the way. From {0, 1}
            // to {1, 1}, with three steps in group 0, it books steps 1 and 2 of that group, turns
            // to {1, 0} and books step 0 of the next.
            for (auto [star, step] = std::pair(old.Stars, old.Step);
                 std::pair(star, step) < std::pair(now.Stars, now.Step);)
            {
                const auto& steps = vehicle.UpgradeGroups[star].Steps;
                books[steps[step].Cost.Item] -= steps[step].Cost.Value;
                if (++step < std::ssize(steps)) continue;
                star++;
                step = 0;
            }
            // Done at each save even if stars and steps are the same, since a change of the
            // loadout touches neither.
            if (now.Owned) CheckBuild(game, id, faults);
        }
        for (const auto& [id, old, now] :
             ChangesBetween(before.PlayerProjectiles.Projectiles, after.PlayerProjectiles.Projectiles))
        {
            const ProjectileProgressionSettings& projectile = *settings.GetProjectile(id);
            if (now.Owned && !old.Owned && !after.ProjectileCards.Lines.Contains(id))
                BookPurchase(projectile.Acquisition, books); // otherwise its first cards have opened it
            if (now.Step < old.Step || (old.Owned && !now.Owned)) faults.push_back(fmt::format("{} became worse.", id));
            // `Step` is the index of the next step to pay: going from 1 to 3 books the costs at 1
            // and 2.
            for (int step = old.Step; step < now.Step; step++)
                books[projectile.UpgradeSteps[step].Cost.Item] -= projectile.UpgradeSteps[step].Cost.Value;
        }
    }

private:
    // The branch is chosen at compile time, so EnumName is never asked for a type that isn't an
    // enum.
    template <class Result>
    static std::string Tell(std::string_view what, std::string_view whom, Result result)
    {
        if constexpr (std::is_enum_v<Result>)
            return fmt::format("{} {}: {}", what, whom, EnumName(result));
        else
            return fmt::format("{} {}: {}", what, whom, result);
    }

    // Nobody waits for the result here, so the story names only the attempt. What comes of it is
    // judged at the save that shows it.
    static std::string Acquire(CareerGame& game, const ContentKey& key)
    {
        Forget(game.Get<ContentAcquisitionService>().AcquireAsync(key, "career"));
        return "acquire " + key.ToString();
    }

    static void CheckBuild(const CareerGame& game, std::string_view id, std::vector<std::string>& faults)
    {
        const auto& projectiles = game.Get<PlayerProjectileDataManager>();
        // This is the live build, not one from the snapshots, so the check is right only while the
        // game still stands as `after` says.
        const VehicleBuildPointer build = game.Get<PlayerVehicleDataManager>().GetBuild(id);
        // The test for an empty list is needed, because all_of is true when there is nothing to
        // look at.
        const bool isArmed = build && !build->Projectiles.empty() &&
                             std::ranges::all_of(build->Projectiles, [&](const VehicleBuildProjectile& projectile) {
                                 return projectiles.IsOwned(projectile.ProjectileId);
                             });
        if (!isArmed) faults.push_back(fmt::format("{} isn't armed with the player's own projectiles.", id));
    }
};

} // namespace

std::unique_ptr<CareerSubject> GarageOfCareer()
{
    return std::make_unique<GarageSubject>();
}

} // namespace KV
