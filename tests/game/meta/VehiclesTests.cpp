/*
 * Checks what a player owns and what survives a save: vehicles with their loadouts and upgrades,
 * projectiles, levels, and the combat power worked out from them. Each test but the one on builds
 * loads a Garage from an empty or hand-written SaveData, acts through its managers and reads the
 * result back; some load a second Garage from the first one's save. Loading also puts odd saves
 * right, so several tests do little more than load one and look. The managers depend on each
 * other: what projectiles the player owns decides what a vehicle may carry.
 */
#include "engine/core/Errors.h"
#include "tests/game/meta/Catalog.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// "Shell . Mine": slot by slot.
std::string Loadout(const Garage& garage, std::string_view vehicle = "Scout")
{
    std::string text;
    for (int slot = 0; slot < 3; slot++)
    {
        // An empty id means an empty slot. The dot keeps its place in the text, so a projectile in
        // the wrong slot shows.
        const std::string projectile = garage.Vehicles.GetEquippedProjectileId(vehicle, slot);
        text += (slot ? " " : "") + (projectile.empty() ? "." : projectile);
    }
    return text;
}

TEST(PlayerVehicles, BeginWithTheStarterAndGoOnWhereTheyWere)
{
    Garage first;
    first.Load({});
    EXPECT_TRUE(first.Vehicles.IsOwned("Scout"));
    EXPECT_FALSE(first.Vehicles.IsNew("Scout"));
    EXPECT_FALSE(first.Vehicles.IsOwned("Titan"));
    EXPECT_EQ(first.Vehicles.Current().Value().Id, "Scout");
    EXPECT_EQ(Loadout(first), "Shell . .");

    first.Projectiles.GrantOwnership("Mine");
    // The result tells whether anything changed, so a second grant is false. The Shell found in
    // slot 0 of the Titan below isn't equipped by this test; it comes with the vehicle.
    EXPECT_TRUE(first.Vehicles.GrantOwnership("Titan"));
    EXPECT_FALSE(first.Vehicles.GrantOwnership("Titan"));
    EXPECT_TRUE(first.Vehicles.IsNew("Titan"));
    EXPECT_TRUE(first.Vehicles.Select("Titan"));
    EXPECT_TRUE(first.Vehicles.Equip("Titan", 1, "Mine"));
    // Two steps make a star, so three upgrades go from 0 stars 1 step over 1 star 0 steps to 1
    // star 1 step. The 2 in the expected progress is the number of steps to a star.
    for (int i = 0; i < 3; i++)
        first.Vehicles.ApplyUpgrade("Titan");

    Garage next;
    next.Load(first.Save());
    EXPECT_EQ(next.Vehicles.Current().Value().Id, "Titan");
    EXPECT_EQ(next.Vehicles.GetVehicleProgress("Titan"), (VehicleProgress{1, 1, 2}));
    EXPECT_EQ(Loadout(next, "Titan"), "Shell Mine .");
    EXPECT_FALSE(next.Vehicles.IsNew("Titan"));
    EXPECT_FALSE(next.Projectiles.Get("Mine").IsNew().Value()) << "what is on board is known";
}

// A saved projectile stays on board if it is owned, lies in an open slot and isn't on board
// already. Without stars the Scout has slots 0 and 1; the first star opens slot 2. If nothing
// remains, the Shell is put in.
TEST(PlayerVehicles, CarryOnlyWhatCanBeUsed)
{
    struct Case
    {
        const char* Title;
        PlayerVehicleDataManager::Slots Saved;
        int Stars;
        const char* Loadout;
    };

    // The Shell takes the first open slot that the save doesn't mention: with Volley in slot 0 it
    // goes to slot 1, although Volley is dropped. With Volley and Gone in both open slots it falls
    // back to slot 0.
    const Case cases[] = {
        {"as saved", {{0, "Mine"}, {1, "Shell"}}, 0, "Mine Shell ."},
        {"twice", {{0, "Mine"}, {1, "Mine"}}, 0, "Mine . ."},
        {"locked slot", {{1, "Mine"}, {2, "Shell"}}, 0, ". Mine ."},
        {"opened slot", {{1, "Mine"}, {2, "Shell"}}, 1, ". Mine Shell"},
        {"not owned", {{0, "Volley"}, {1, "Mine"}}, 0, ". Mine ."},
        {"nothing usable", {{0, "Volley"}}, 0, ". Shell ."},
        {"nothing usable, no slot free", {{0, "Volley"}, {1, "Gone"}}, 0, "Shell . ."},
        {"nothing at all", {}, 0, "Shell . ."},
    };
    for (const Case& test : cases)
    {
        SaveData saved;
        saved.PlayerProjectiles = {true, {{"Shell", {.Owned = true}}, {"Mine", {.Owned = true}}}};
        saved.PlayerVehicles = {
            true, "Scout", {{"Scout", {.Owned = true, .Stars = test.Stars, .Loadout = test.Saved}}}};
        Garage garage;
        garage.Load(saved);
        EXPECT_EQ(Loadout(garage), test.Loadout) << test.Title;
        // A repaired loadout must also be one that gives a build.
        EXPECT_TRUE(garage.Vehicles.GetBuild("Scout")) << test.Title;
    }
}

// A vehicle not yet owned has a build too, worth as much as the one it gets when granted, while
// its slots stay empty until then.
TEST(PlayerVehicles, ShowWhatTheyWillBeWorthBeforeTheyAreBought)
{
    Garage garage;
    garage.Load({});
    const auto power = [&] { return garage.Vehicles.GetBuild("Titan")->CombatPower; };
    const int offered = power();
    EXPECT_TRUE(garage.Vehicles.GetResolvedSlots("Titan").IsEmpty()) << "it carries nothing yet";
    garage.Vehicles.GrantOwnership("Titan");
    EXPECT_EQ(offered, power());
    EXPECT_FALSE(garage.Vehicles.GetResolvedSlots("Titan").IsEmpty());
}

// Equip and Unequip tell whether the loadout changed. A projectile lies in one slot at a time, so
// equipping it elsewhere moves it, and what lay in the target slot leaves the vehicle.
TEST(PlayerVehicles, MoveProjectilesBetweenSlots)
{
    Garage garage;
    garage.Load({});
    garage.Projectiles.GrantOwnership("Mine");

    EXPECT_FALSE(garage.Vehicles.Equip("Scout", 0, "Shell")) << "it lies there";
    EXPECT_FALSE(garage.Vehicles.Equip("Scout", 0, "Volley")) << "the player has none";
    EXPECT_FALSE(garage.Vehicles.Equip("Scout", 2, "Mine")) << "the slot is locked";
    EXPECT_FALSE(garage.Vehicles.Equip("Titan", 0, "Mine")) << "the player has no such tank";
    EXPECT_FALSE(garage.Vehicles.Unequip("Scout", 0)) << "the last one stays";
    EXPECT_TRUE(garage.Vehicles.Equip("Scout", 1, "Shell"));
    EXPECT_EQ(Loadout(garage), ". Shell .");
    // This gives "Mine Shell ."; moving the Mine to slot 1 then empties slot 0 and drops the
    // Shell, which is still owned and can be equipped again.
    EXPECT_TRUE(garage.Vehicles.Equip("Scout", 0, "Mine"));
    EXPECT_TRUE(garage.Vehicles.Equip("Scout", 1, "Mine")) << "what lay there leaves";
    EXPECT_EQ(Loadout(garage), ". Mine .");
    EXPECT_TRUE(garage.Vehicles.Equip("Scout", 0, "Shell"));
    EXPECT_TRUE(garage.Vehicles.Unequip("Scout", 1));
    EXPECT_EQ(Loadout(garage), "Shell . .");
}

TEST(PlayerVehicles, KeepProgressThroughOddAndOldSaves)
{
    struct Case
    {
        int Stars, Step;
        VehicleProgress Progress;
    };

    // Progress is brought into range on loading: 0 stars and 5 steps become 2 stars and 1 step.
    // Five stars are the top, so 4 stars and 9 steps, enough for 8, stop at 5. Negative numbers
    // count as 0.
    for (const auto& [stars, step, progress] : std::initializer_list<Case>{
             {0, 1, {0, 1, 2}}, {0, 5, {2, 1, 2}}, {4, 9, {5}}, {7, 1, {5}}, {-3, -1, {0, 0, 2}}})
    {
        SaveData saved;
        saved.PlayerVehicles = {
            true,
            "Gone",
            {{"Scout", {.Owned = true, .Stars = stars, .Step = step}}, {"Gone", {.Owned = true, .Stars = 3}}}};
        Garage garage;
        garage.Load(saved);
        EXPECT_EQ(garage.Vehicles.GetVehicleProgress("Scout"), progress) << stars << " stars, step " << step;
        EXPECT_EQ(garage.Vehicles.Current().Value().Id, "Scout");
        // Gone isn't in the catalog, so the Scout stands in as the current vehicle. The selection
        // and the stars of Gone are still written back unchanged.
        const SaveData again = garage.Save();
        EXPECT_EQ(again.PlayerVehicles.SelectedVehicleId, "Gone");
        EXPECT_EQ(again.PlayerVehicles.Vehicles.At("Gone").Stars, 3);
    }
}

TEST(PlayerVehicles, GiveTheStarterToWhoeverLacksItOrHasNothingToShoot)
{
    // Shelk isn't in the catalog, but it holds slot 0 in the save, so the Shell goes to slot 1. A
    // Mine that can be used stays where it is.
    const struct
    {
        const char *Vehicle, *Projectile;
        const char* Loadout; // of the one in use
    } cases[] = {
        {"Titan", "Mine", "Mine . ."},
        {"Scout", "Shelk", ". Shell ."}, // a damaged letter, or an update that calls it otherwise
        {"Titan", "Shelk", ". Shell ."},
    };

    for (const auto& [vehicle, projectile, loadout] : cases)
    {
        SCOPED_TRACE(projectile);
        SaveData saved;
        saved.PlayerProjectiles = {true, {{projectile, {.Owned = true}}}};
        saved.PlayerVehicles = {true, vehicle, {{vehicle, {.Owned = true, .Loadout = {{0, projectile}}}}}};
        Garage garage;
        garage.Load(saved);
        EXPECT_EQ(garage.Vehicles.Current().Value().Id, vehicle);
        EXPECT_TRUE(garage.Vehicles.IsOwned("Scout"));
        EXPECT_EQ(Loadout(garage, vehicle), loadout);
        EXPECT_TRUE(garage.Save().PlayerProjectiles.Projectiles.At(projectile).Owned) << "another version knows it";
    }
}

TEST(VehicleBuilds, AddUpVehicleAndProjectiles)
{
    const Garage garage;
    // Slot, projectile and upgrade step. Slot 2 is allowed because the Scout has one star here,
    // and step 9 counts as 3, the last one.
    const VehicleBuildProjectile loadout[] = {{0, "Shell", 1}, {2, "Mine", 9}};
    const VehicleBuildPointer build = garage.Builds.TryCalculate("Scout", 1, 1, loadout);
    ASSERT_TRUE(build);
    EXPECT_EQ(build->Stats, (PlayerVehicleStats{130, 8, 41}));
    EXPECT_FLOAT_EQ(build->FuelSeconds, 4.1f);
    EXPECT_EQ(build->Armament.Entries()[0]->ActionDamage, 8 + 25);
    EXPECT_EQ(build->Armament.Entries()[1]->ActionDamage, 8 + 40);
    EXPECT_EQ(build->Projectiles[1].UpgradeStep, 3) << "there are no more";
    // Health plus seven times the 48 of the Mine, 466 in all; the 33 of the Shell isn't added.
    EXPECT_EQ(build->CombatPower, 130 + 7 * 48);

    // Takes the wanted health and the wanted damage of the strongest projectile, and scales the
    // other along with it: 24 is half of 48, so 33 becomes 16.5.
    const VehicleBuildPointer weak = garage.Builds.CreateAdjusted(*build, 50, 24);
    EXPECT_EQ(weak->Armament.Entries()[0]->ActionDamage, 16.5);
    EXPECT_EQ(weak->CombatPower, 50 + 7 * 24);

    // One fault each: a slot locked without stars, a slot beyond either end, an unknown
    // projectile, one projectile in two slots, two in one slot. Unlike loading, TryCalculate
    // repairs nothing and gives no build.
    const std::vector<VehicleBuildProjectile> broken[] = {{{2, "Shell"}},
                                                          {{3, "Shell"}},
                                                          {{-1, "Shell"}},
                                                          {{0, "Gone"}},
                                                          {{0, "Shell"}, {1, "Shell"}},
                                                          {{0, "Shell"}, {0, "Mine"}}};
    for (const auto& projectiles : broken)
        EXPECT_FALSE(garage.Builds.TryCalculate("Scout", 0, 0, projectiles)) << projectiles[0].ProjectileId;
    // At 5 stars no step is left, and at 4 the steps are 0 and 1. An empty loadout is no fault.
    EXPECT_FALSE(garage.Builds.TryCalculate("Scout", 5, 1, {}));
    EXPECT_FALSE(garage.Builds.TryCalculate("Scout", 4, 2, {}));
    EXPECT_FALSE(garage.Builds.TryCalculate("Gone", 0, 0, {}));
    EXPECT_EQ(garage.Builds.TryCalculate("Scout", 5, 0, {})->CombatPower, 200);
    // 100 + 7 * 12.5 is 187.5, but power is a whole number.
    EXPECT_EQ(garage.Power.Calculate(100, 12.5), 188);
}

TEST(PlayerProjectiles, AnnounceABatchAtOnceAndBeforeOthersHear)
{
    Garage garage;
    garage.Load({});
    std::string story;
    PlayerProjectileData& mine = garage.Projectiles.Get("Mine");
    // Subscribing doesn't report the present value, or the story would begin before the first
    // change.
    const Subscription owned = mine.IsOwned().Subscribe([&](bool is) { story += is ? "owned " : "lost "; });
    const Subscription step = mine.UpgradeStep().Subscribe([&](int now) { story += fmt::format("step {} ", now); });
    const Subscription changed = garage.Projectiles.Changed.Subscribe([&] { story += "changed "; });
    const int revision = garage.Projectiles.Revision();
    {
        // Needs a name: it holds the notifications back until the block ends, and an unnamed one
        // would end at once.
        const NotificationDeferral deferral = garage.Projectiles.DeferNotifications();
        garage.Projectiles.GrantOwnership("Mine");
        garage.Projectiles.ApplyUpgrade("Mine");
        garage.Projectiles.ApplyUpgrade("Mine");
        EXPECT_EQ(story, "");
    }
    // Two upgrades are told as one step, the last, and Changed comes once, after the values. The
    // revision still counts all three changes.
    EXPECT_EQ(story, "owned step 2 changed ");
    EXPECT_EQ(garage.Projectiles.Revision(), revision + 3);
    EXPECT_EQ(mine.StepData().Value()->Damage, 30);
    EXPECT_EQ(mine.StepData().Value()->NextDamage, 40);
}

// The Mine is revealed and seen before it is owned, so the grant doesn't mark it as new again.
// Volley becomes new by the grant itself, and revealing it comes too late.
TEST(PlayerProjectiles, AreNewOnceEach)
{
    Garage garage;
    garage.Load({});
    PlayerProjectileData& mine = garage.Projectiles.Get("Mine");
    EXPECT_TRUE(garage.Projectiles.Reveal("Mine"));
    EXPECT_FALSE(garage.Projectiles.Reveal("Mine"));
    EXPECT_TRUE(mine.IsNew().Value());
    EXPECT_TRUE(garage.Projectiles.MarkSeen("Mine"));
    EXPECT_TRUE(garage.Projectiles.GrantOwnership("Mine"));
    EXPECT_FALSE(mine.IsNew().Value()) << "the player has looked at it already";
    EXPECT_TRUE(garage.Projectiles.GrantOwnership("Volley"));
    EXPECT_TRUE(garage.Projectiles.Get("Volley").IsNew().Value());
    EXPECT_FALSE(garage.Projectiles.Reveal("Volley"));
    EXPECT_FALSE(garage.Projectiles.MarkSeen("Gone"));
    EXPECT_THROW(garage.Projectiles.GrantOwnership("Gone"), Engine::KeyNotFoundError);
}

TEST(PlayerLevels, GatherWhatLevelsPayUntilItIsSeen)
{
    Garage garage;
    garage.Load({});
    garage.Progression.AddExperience(90);
    EXPECT_FALSE(garage.Progression.PendingLevelUp());
    garage.Progression.AddExperience(130);
    garage.Progression.AddExperience(130);
    // 90 + 130 + 130 is 350: three levels take 300 and 50 remain. Their pay is added up by item
    // into one snapshot that reaches back to level 1.
    EXPECT_EQ(garage.Progression.Level(), 4);
    EXPECT_EQ(garage.Progression.Experience(), 50);
    const PlayerLevelUpSnapshot gained{1, 4, {{ItemType::SoftCurrency, 60}, {ItemType::HardCurrency, 1}}};
    EXPECT_EQ(garage.Progression.PendingLevelUp(), gained);

    Garage next;
    next.Load(garage.Save());
    EXPECT_EQ(next.Progression.PendingLevelUp(), gained);
    next.Progression.ClearPendingLevelUp();
    // With the 50 left this makes 1050. Level 5 takes 100 and is the top, so 950 stay unspent and
    // nothing is needed for a next level.
    next.Progression.AddExperience(1000);
    EXPECT_EQ(next.Progression.Level(), 5);
    EXPECT_EQ(next.Progression.Experience(), 950);
    EXPECT_EQ(next.Progression.ExperienceToNextLevel(), 0);
    EXPECT_THROW(next.Progression.AddExperience(-1), Engine::ArgumentOutOfRangeError);
    // Added to 950 this doesn't fit into 64 bits. A refused amount must leave the experience as it
    // was.
    EXPECT_THROW(next.Progression.AddExperience(std::numeric_limits<std::int64_t>::max()), Engine::OverflowError);
    EXPECT_EQ(next.Progression.Experience(), 950);
}

} // namespace
