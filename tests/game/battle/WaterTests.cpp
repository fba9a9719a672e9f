/*
 * Puts bodies into a box of water and checks what they notice of it: entries and exits, depth,
 * damping, and fires that go out. The barge is placed by hand, time is run so that physics can see
 * the change, and the counters kept by the event handlers are compared with a table. The rows of
 * that table act on one harbour in turn, so a row starts where the one before it left off.
 */
#include "engine/render/particles/ParticleSystem.h"
#include "game/battle/water/DousedByWater.h"
#include "game/battle/water/WaterSystem.h"
#include "tests/engine/physics/TestWorld.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// A basin whose surface lies at 0, and a barge of three hulls that floats where it is put.
struct Harbour : TestWorld
{
    WaterSystem* Water = nullptr;
    RigidBody* Barge = nullptr;
    std::vector<Collider*> Hulls;
    int Entries = 0, Exits = 0;
    // Declared after the counters and so destroyed before them. The handlers reach the counters
    // through a captured this, so a Harbour mustn't be copied or moved.
    std::vector<Subscription> Subscriptions;

    Harbour()
    {
        BoxCollider& basin = MakeBox({}, {20, 4, 20});
        // The box is 4 high, so a centre at -2 puts its top at 0. It reaches 10 to either side of
        // the origin.
        basin.SetCenter({0, -2, 0});
        basin.SetTrigger(true);
        Water = &basin.Object().Add<WaterSystem>();

        SceneObject& barge = Make({0, 5, 0});
        Barge = &barge.Add<RigidBody>();
        Barge->SetSettings({.UseGravity = false});
        Barge->SetLinearDamping(0.25f);
        Barge->SetAngularDamping(0.5f);
        for (const float x : {-3.f, 0.f, 3.f})
        {
            SceneObject& hull = scene.Create("Hull", barge);
            hull.GetTransform().SetLocalPosition({x, 0, 0});
            Hulls.push_back(&hull.Add<BoxCollider>());
        }
        auto& body = barge.Add<WaterBody>();
        Subscriptions.push_back(body.WaterEntered.Subscribe([this] { Entries++; }));
        Subscriptions.push_back(body.WaterExited.Subscribe([this] { Exits++; }));
    }

    void MoveTo(Vec3 place)
    {
        Barge->SetPose(place, {});
        Run(0.1);
    }

    void Switch(Component& part, bool on)
    {
        part.SetEnabled(on);
        Run(0.1);
    }

    void SwitchWater(bool on)
    {
        Water->Object().SetActive(on);
        Run(0.1);
    }
};

TEST(Water, HoldsABodyUntilItsLastColliderHasLeft)
{
    using Act = void (*)(Harbour&);

    // The hulls sit at -3, 0 and 3 from the barge, and the basin ends at x = 10. With the barge at
    // 12 they are at 9, 12 and 15, so Hulls[0] alone still holds it in the water, and switching
    // that one off counts as an exit.
    const struct
    {
        const char* What;
        Act Do;
        int Entries, Exits;
        float Depth;
    } story[] = {
        {"above", [](Harbour& h) { h.MoveTo({0, 5, 0}); }, 0, 0, 0},
        {"all hulls in", [](Harbour& h) { h.MoveTo({0, -1, 0}); }, 1, 0, 1},
        {"one over the edge", [](Harbour& h) { h.MoveTo({10, -1.5f, 0}); }, 1, 0, 1.5f},
        {"only the last one in", [](Harbour& h) { h.MoveTo({12, -1, 0}); }, 1, 0, 1},
        {"that one switched off", [](Harbour& h) { h.Switch(*h.Hulls[0], false); }, 1, 1, 0},
        {"and on again", [](Harbour& h) { h.Switch(*h.Hulls[0], true); }, 2, 1, 1},
        {"out", [](Harbour& h) { h.MoveTo({20, -1, 0}); }, 2, 2, 0},
        {"in again", [](Harbour& h) { h.MoveTo({0, -2, 0}); }, 3, 2, 2},
        {"the water is gone", [](Harbour& h) { h.SwitchWater(false); }, 3, 3, 0},
        {"out of no water", [](Harbour& h) { h.MoveTo({20, -1, 0}); }, 3, 3, 0},
        {"into no water", [](Harbour& h) { h.MoveTo({0, -1, 0}); }, 3, 3, 0},
        {"the water is back", [](Harbour& h) { h.SwitchWater(true); }, 4, 3, 1},
        {"it feels no water", [](Harbour& h) { h.Switch(*h.Barge->Get<WaterBody>(), false); }, 4, 4, 0},
        {"and feels it again", [](Harbour& h) { h.Switch(*h.Barge->Get<WaterBody>(), true); }, 5, 4, 1},
    };

    Harbour harbour;
    for (const auto& now : story)
    {
        now.Do(harbour);
        const auto& body = *harbour.Barge->Get<WaterBody>();
        EXPECT_EQ(harbour.Entries, now.Entries) << now.What;
        EXPECT_EQ(harbour.Exits, now.Exits) << now.What;
        EXPECT_NEAR(body.Depth(), now.Depth, 0.001f) << now.What;
        EXPECT_EQ(body.IsInWater(), now.Entries > now.Exits) << now.What;
        // Water sets both dampings to 1, and leaving it has to bring back the 0.25 and 0.5 given
        // in the constructor.
        EXPECT_EQ(harbour.Barge->LinearDamping(), body.IsInWater() ? 1 : 0.25f) << now.What;
        EXPECT_EQ(harbour.Barge->AngularDamping(), body.IsInWater() ? 1 : 0.5f) << now.What;
    }
}

TEST(Water, PutsOutTheFiresBelowItsSurface)
{
    Harbour harbour;
    // At 8 along x and z both wrecks are within the basin's outline, so the height alone decides.
    for (const float height : {0.5f, -0.5f})
    {
        SceneObject& wreck = harbour.Make({8, height, 8});
        auto& fire = wreck.Add<ParticleSystem>();
        wreck.Add<DousedByWater>();
        harbour.Run(0.5);
        EXPECT_EQ(fire.ParticleCount() > 0, height > 0);
    }
}

} // namespace
