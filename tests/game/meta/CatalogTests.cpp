/*
 * Breaks the small catalogue in one place at a time and checks which sentence the start, or a
 * later change of its figures, answers with. Local content is checked while a Garage is
 * constructed; new vehicle settings come in through ApplyVehicles, which takes a batch as a whole
 * and raises the revision. The last test asks the acquisition helpers directly which gates and
 * methods are valid and which purchases give ownership.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "game/core/adverts/RewardedRequirement.h"
#include "game/core/purchases/IapRequirement.h"
#include "game/meta/acquisition/MetaAcquisition.h"
#include "game/meta/acquisition/OwnershipContents.h"
#include "game/meta/acquisition/PlayerLevelRestriction.h"
#include "tests/game/meta/Catalog.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

// Makes a Garage just to have the content checked, and returns the sentence of the error, or an
// empty string if there was none. An exception of another kind passes through and fails the test.
std::string FaultOf(const Catalog& catalog)
{
    try
    {
        Garage{catalog};
        return "";
    }
    catch (const Engine::Error& error)
    {
        return error.Sentence();
    }
}

TEST(MetaCatalogue, StopsTheStartWhenItIsBroken)
{
    struct Case
    {
        const char* Sentence;
        std::function<void(Catalog&)> Break;
    };

    // Ten upgrade steps of 10 health add 100 to the base. From Most - 99 the sum is one too many,
    // from Most - 100 it just fits.
    constexpr int Most = std::numeric_limits<int>::max();
    // An empty sentence marks content that is still valid: a projectile may do without upgrade
    // steps, though each star of a tank needs one. Erasing the first projectile leaves the tanks
    // with a Shell that the catalog no longer has. The last case makes both resources of a reward
    // the same.
    const Case cases[] = {
        {"Player vehicles require a shared vehicle config.",
         [](Catalog& c) { c.Vehicles->Configs[1]->SharedConfig = nullptr; }},
        {"Player projectiles require a shared projectile config.",
         [](Catalog& c) { c.Ammo->Configs.push_back(nullptr); }},
        {"Meta content requires a stable id.", [](Catalog& c) { c.Ammo->Configs[1]->SetId(" "); }},
        {"Invalid tank progression settings.", [](Catalog& c) { c.Vehicles->Configs[0]->Rank = 11; }},
        {"Invalid tank progression settings.", [](Catalog& c) { c.Vehicles->Configs[0]->UpgradeGroups.pop_back(); }},
        {"Each tank star requires at least one upgrade step.",
         [](Catalog& c) { c.Vehicles->Configs[0]->UpgradeGroups[3].Steps = {}; }},
        {"An upgrade requires one valid resource and a positive price.",
         [](Catalog& c) { c.Vehicles->Configs[0]->UpgradeGroups[3].Steps[0].Cost.Value = 0; }},
        {"Tank upgrade stats exceed the supported numeric range.",
         [](Catalog& c) { c.Vehicles->Configs[0]->BaseHealth = Most - 99; }},
        {"", [](Catalog& c) { c.Vehicles->Configs[0]->BaseHealth = Most - 100; }},
        {"Every tank needs an open projectile slot at zero stars.",
         [](Catalog& c) { c.Vehicles->Configs[1]->ProjectileSlots = {{1}}; }},
        {"A default tank loadout cannot repeat a projectile.",
         [](Catalog& c) { c.Vehicles->Configs[0]->ProjectileSlots[1].DefaultProjectile = c.Ammo->Configs[0]; }},
        {"Default loadout refers to a non-player projectile.",
         [](Catalog& c) { c.Ammo->Configs.erase(c.Ammo->Configs.begin()); }},
        {"The starter vehicle must belong to the player vehicle catalog.",
         [](Catalog& c) { c.Vehicles->StarterVehicle = nullptr; }},
        {"The starter tank requires an initially equipped projectile.",
         [](Catalog& c) { c.Vehicles->Configs[0]->ProjectileSlots[0] = {}; }},
        {"Player content requires explicit acquisition settings.",
         [](Catalog& c) { c.Ammo->Configs[0]->Acquisition = {}; }},
        {"Invalid projectile upgrade step.", [](Catalog& c) { c.Ammo->Configs[0]->UpgradeSteps[1].Damage = -1; }},
        {"", [](Catalog& c) { c.Ammo->Configs[0]->UpgradeSteps = {}; }},
        {"Invalid player progression settings.", [](Catalog& c) { c.Progression->Settings.ExperiencePerLevel = 0; }},
        {"Level rewards require unique ascending levels within the progression.",
         [](Catalog& c) { c.Progression->Settings.LevelRewards[0].Level = 1; }},
        {"Level rewards require unique valid resources with positive amounts.",
         [](Catalog& c) { c.Progression->Settings.LevelRewards[0].Resources[0].Item = ItemType::SoftCurrency; }},
    };
    for (const Case& test : cases)
    {
        // A new one each time, because Break writes into configs behind shared pointers, and a
        // used catalogue would carry its damage into the next case.
        Catalog catalog;
        test.Break(catalog);
        EXPECT_EQ(FaultOf(catalog), test.Sentence);
    }
}

TEST(MetaCatalogue, TakesFiguresOfThePublisherAndNoOtherShape)
{
    struct Case
    {
        const char* Sentence;
        std::function<void(VehicleProgressionSettings&)> Change;
    };

    // The first change touches a figure and passes. The next three touch the shape, and the last
    // asks for a purchase without a product.
    const Case cases[] = {
        {"", [](auto& vehicle) { vehicle.UpgradeGroups[0].Steps[0].Health = 77; }},
        {"Remote settings cannot change tank rank or slot topology.", [](auto& vehicle) { vehicle.Rank = 2; }},
        {"Remote settings cannot change tank upgrade topology.",
         [](auto& vehicle) { vehicle.UpgradeGroups[2].Steps.pop_back(); }},
        {"Remote settings cannot change slot unlocks or default loadouts.",
         [](auto& vehicle) { vehicle.ProjectileSlots[2].RequiredStars = 2; }},
        {"Invalid tank acquisition override. Existing progression settings are retained.",
         [](auto& vehicle) { vehicle.Acquisition.Method = std::make_shared<IapRequirement>(); }},
    };
    for (const Case& test : cases)
    {
        Garage garage;
        const int revision = garage.Settings.Revision();
        // Held over the change to show that new settings replace the old object instead of being
        // written into it.
        const VehicleSettings before = garage.Settings.GetVehicle("Scout");
        // Copies, so nothing reaches the garage before ApplyVehicles. Scout's change is good in
        // each case and shows whether a bad Titan holds back the whole batch.
        VehicleProgressionSettings good = *before, next = *garage.Settings.GetVehicle("Titan");
        good.BaseHealth = 500;
        test.Change(next);
        std::string heard;
        // Changes of shape throw, while the unfit acquisition is just logged; either way the
        // sentence ends up in heard.
        Engine::LogCapture log;
        try
        {
            garage.Settings.ApplyVehicles({{"Scout", good}, {"Titan", next}});
            if (!log.Entries().empty()) heard = log.Entries()[0].Text;
        }
        catch (const Engine::ArgumentError& error)
        {
            heard = error.Sentence();
        }
        EXPECT_EQ(heard, test.Sentence);
        const bool isApplied = heard.empty();
        EXPECT_EQ(garage.Settings.GetVehicle("Scout")->BaseHealth, isApplied ? 500 : 100) << "all of it or nothing";
        // The bool counts as 0 or 1: an applied batch raises the revision once, though it holds
        // two vehicles.
        EXPECT_EQ(garage.Settings.Revision(), revision + isApplied);
        EXPECT_EQ(before->BaseHealth, 100) << "whoever holds the old figures keeps them";
    }
}

TEST(MetaCatalogue, KnowsWaysOfAcquisition)
{
    const auto price = [](ItemType item, int value) {
        auto requirement = std::make_shared<InventoryItemRequirement>();
        requirement->Value = {item, value};
        return requirement;
    };
    const auto advert = [](AdsPlacement placement) {
        auto requirement = std::make_shared<RewardedRequirement>();
        requirement->Placement = placement;
        return requirement;
    };
    const auto level = [](int required) {
        auto gate = std::make_shared<PlayerLevelRestriction>();
        gate->RequiredLevel = required;
        return gate;
    };
    const auto free = std::make_shared<AutomaticRequirement>();
    // Gates come first, then the method. A gate must exist and ask for at least level 1, and there
    // must be a method. A price needs a real item and a positive value, and an advert needs a
    // placement that unlocks, so the one for reviving is refused.
    EXPECT_TRUE(IsValidAcquisition({{level(1)}, free}));
    EXPECT_FALSE(IsValidAcquisition({{level(0)}, free}));
    EXPECT_FALSE(IsValidAcquisition({{nullptr}, free}));
    EXPECT_FALSE(IsValidAcquisition({}));
    EXPECT_TRUE(IsValidAcquisition({{}, price(ItemType::SoftCurrency, 1)}));
    EXPECT_FALSE(IsValidAcquisition({{}, price(ItemType::SoftCurrency, 0)}));
    EXPECT_FALSE(IsValidAcquisition({{}, price(ItemType::None, 5)}));
    EXPECT_TRUE(IsValidAcquisition({{}, advert(AdsPlacement::UnlockProjectile)}));
    EXPECT_FALSE(IsValidAcquisition({{}, advert(AdsPlacement::Revive)}));
    // The highest level gate counts, here 7 rather than 3. Restrictions of other kinds are passed
    // over, and no gates at all give 0.
    EXPECT_EQ(PlayerLevelRestriction::GetRequiredLevel({level(3), std::make_shared<BoolRestriction>(), level(7)}), 7);
    EXPECT_EQ(PlayerLevelRestriction::GetRequiredLevel({}), 0);

    // Ownership by purchase takes three things: a product that isn't consumable, the same id and
    // the same kind of content. Kind is left alone at first, which makes the product a consumable.
    const auto purchase = std::make_shared<IapRequirement>();
    purchase->Product = std::make_shared<IapProductConfig>();
    purchase->Product->Rewards = {std::make_shared<VehicleOwnershipContent>("Gecko")};
    EXPECT_FALSE(GrantsOwnership(ContentKey::Vehicle("Gecko"), purchase.get())) << "a consumable";
    purchase->Product->Kind = IapProductKind::NonConsumable;
    EXPECT_TRUE(GrantsOwnership(ContentKey::Vehicle("Gecko"), purchase.get()));
    EXPECT_FALSE(GrantsOwnership(ContentKey::Vehicle("Titan"), purchase.get()));
    EXPECT_FALSE(GrantsOwnership(ContentKey::Projectile("Gecko"), purchase.get()));

    Engine::LogCapture log;
    // Invalid settings are replaced by a gate that doesn't pass, so broken content stays locked
    // instead of becoming free. The call at(0) throws if there is no gate, while the cast isn't
    // checked at run time.
    EXPECT_FALSE(static_cast<const BoolRestriction&>(*ValidAcquisition({}).Gates.at(0)).Pass);
    EXPECT_TRUE(log.Contains("[Meta] Invalid acquisition configuration; the content remains unavailable."));
}

} // namespace
