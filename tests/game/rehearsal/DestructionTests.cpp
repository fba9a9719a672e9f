/*
 * Destroys the player's tank in a running game and compares what is there before and after. The
 * first test kills and recovers it a hundred times, taking a Sight of it each time and counting
 * living objects to find what piles up. The second kills it above a fuel barrel and expects the
 * barrel's cells to stay as they were.
 */
#include "engine/physics/RigidBody.h"
#include "game/battle/VehicleScope.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/entities/IEntityDestruction.h"
#include "game/combat/hazards/ExplosiveObject.h"
#include "game/rehearsal/CampaignWay.h"
#include "tests/game/app/PlayedGame.h"
#include "voxels/VoxelsContainer.h"

#include <gtest/gtest.h>
#include <set>

using namespace KV;

namespace
{

/// All by which somebody could tell a vehicle from what it was.
struct Sight
{
    // A multiset, since the order in which parts are found must not matter, while two parts with
    // equal cells must both count.
    std::multiset<std::string> Cells; // of each part
    int LostZones = 0;
    Vec3 TurretPlace, MassCenter;

    explicit Sight(const VehicleScope& vehicle)
    {
        std::vector<Cindrel::VoxelsContainer*> parts;
        vehicle.Object().GetAllInChildren<Cindrel::VoxelsContainer>(parts);
        for (const Cindrel::VoxelsContainer* part : parts)
            Cells.insert(part->Serialize());
        std::vector<EntityDamageZone*> zones;
        vehicle.Object().GetAllInChildren<EntityDamageZone>(zones);
        LostZones = static_cast<int>(std::ranges::count_if(zones, &EntityDamageZone::IsDetached));
        if (const Transform* turret = vehicle.GetTransform().Find("Turret")) TurretPlace = turret->LocalPosition();
        MassCenter = vehicle.Get<RigidBody>()->CenterOfMass();
    }

    bool operator==(const Sight&) const = default;
};

TEST(Destruction, LeavesNoTraceAfterAHundredRevives)
{
    PlayedGame game;
    game.BeginAndLoad();
    const VehicleScope& tank = *CampaignWay::Roster().Player();
    const Sight before(tank);
    int living = 0;
    for (int life = 0; life < 100; life++)
    {
        auto& health = tank.Resolve<EntityHealth>();
        // Exactly the health that is left, so one hit kills.
        tank.Resolve<EntityDamageSystem>().ApplyDamage(health.CurrentHealth().Value(), {});
        const Task<> recovery = tank.Resolve<IEntityDestructionRecovery>().RecoverAsync({});
        // The wreck is looked at after 1.5 seconds, with recovery already begun but not yet done.
        for (int frame = 0; frame < 15; frame++)
            game.application.Step(0.1);
        ASSERT_FALSE(Sight(tank) == before) << "it has survived";
        while (!recovery.IsDone())
            game.application.Step(0.1);
        recovery.Result();
        // The next life takes away the health given back here.
        ASSERT_TRUE(health.TryRestore(100));
        ASSERT_TRUE(Sight(tank) == before) << "after life " << life + 1;
        if (life == 9) living = Living::Count(); // the pools have nearly all that they need
    }
    // Ninety lives follow the tenth, so one object left behind by each would give 90 and fail.
    EXPECT_LT(Living::Count() - living, 90) << "each life leaves something";
}

/// Whoever dies on top of a barrel has blown himself up, and nobody else.
TEST(Destruction, SparesBarrels)
{
    PlayedGame game;
    game.BeginAndLoad();
    const VehicleScope& tank = *CampaignWay::Roster().Player();
    const Vec3 below = tank.GetTransform().Position() + Vec3(-0.35f, -1, -0.35f);
    const auto barrel = Instantiate(Assets::Current().Load<ExplosiveObject>("Props/FuelBarrel"), {.Position = below});
    // The barrel comes to rest before its cells are noted.
    game.Play(0.5);
    const auto& cells = *barrel->Get<Cindrel::VoxelsContainer>();
    const std::string before = cells.Serialize();
    tank.Resolve<EntityDamageSystem>().ApplyDamage(tank.Resolve<EntityHealth>().CurrentHealth().Value(), {});
    game.Play(2);
    EXPECT_EQ(cells.Serialize(), before);
}

} // namespace
