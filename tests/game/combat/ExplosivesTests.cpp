/*
 * Checks that explosives go off in order and once. In the depot a handler answers the first blast
 * by asking all barrels to detonate, the queue spreads them over time by their distance, and the
 * story records place and depth of each blast. Meanwhile the action of the shot must stay
 * unsettled and the damage batch active. The other test drops bodies on a collision trigger with a
 * delay.
 */
#include "game/combat/hazards/CollisionActivationTrigger.h"
#include "game/combat/hazards/ExplosiveDetonationQueue.h"
#include "tests/game/combat/ShootingRange.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// Barrels at 0, 3, 1 and 2 m along x. Whatever the first one's blast reaches asks to go off in the same moment.
struct Depot : ShootingRange
{
    Depot()
    {
        for (const float x : {0.f, 3.f, 1.f, 2.f})
            barrels.push_back(&Make({x, 0, 0}).Add<ExplosiveObject>());
        queue.Arm(scene);
        detonated = actions.ExplosiveDetonated.Subscribe([this](const ExplosiveDetonationOutcome& outcome) {
            const CombatCause& cause = outcome.Context.Cause();
            story += fmt::format("{}:{} ", PlaceOf(outcome.ExplosiveInstanceId), cause.ExplosionDepth);
            // Ends the chain at the second generation, so a depth of 2 is the deepest in the
            // story. The loop below also asks the barrel that has just gone off, which refuses.
            if (cause.ExplosionDepth > 1) return;
            for (ExplosiveObject* barrel : barrels)
                barrel->TryDetonate({.Context = outcome.Context}, Vec3());
        });
    }

    float PlaceOf(int instanceId) const
    {
        // The search for the barrel at 3 ends at the second entry, before it would reach the one
        // that the test destroys, which is the last in the list.
        for (const ExplosiveObject* barrel : barrels)
            if (barrel->Object().InstanceId() == instanceId) return barrel->GetTransform().Position().x;
        return -1;
    }

    CombatActionTracker& actions = Level.Services().Get<CombatActionTracker>();
    Scope& level = Level.Services().CreateChild([](Builder& builder) { builder.Add<ExplosiveDetonationQueue>(); });
    ExplosiveDetonationQueue& queue = level.Get<ExplosiveDetonationQueue>();
    std::vector<ExplosiveObject*> barrels;
    std::string story;
    Subscription detonated;
};

TEST(Explosives, GoOffOneAfterAnotherTheNearestFirst)
{
    Depot depot;
    const CombatActionContext shot = depot.actions.Begin(CombatActor{7, true});
    int settlements = 0;
    const Subscription settled = depot.actions.ActionSettled.Subscribe([&](const auto&) { settlements++; });
    const auto& batch = depot.Level.Services().Get<CombatDamageBatch>();

    EXPECT_TRUE(depot.barrels[0]->TryDetonate({.Context = shot}));
    EXPECT_EQ(depot.story, "0:1 ") << "The first one doesn't wait.";
    // The first barrel has gone off and the second is already waiting, so both requests are
    // refused.
    EXPECT_FALSE(depot.barrels[0]->TryDetonate({.Context = shot}) || depot.barrels[1]->TryDetonate({.Context = shot}));
    depot.actions.Seal(shot);
    depot.Run(0.16);
    EXPECT_EQ(depot.story, "0:1 1:2 ");
    EXPECT_TRUE(batch.IsActive()) << "No turn begins meanwhile.";
    // The shot is sealed by now, but the barrels that still wait keep its action from settling.
    EXPECT_EQ(settlements, 0);
    Destroy(depot.barrels[3]->Object());
    depot.Run(0.3);
    EXPECT_EQ(depot.story, "0:1 1:2 3:2 ") << "What is gone takes no time.";
    EXPECT_FALSE(batch.IsActive());
    EXPECT_EQ(settlements, 1);
}

TEST(Explosives, FireOnceWhenTheyAreHitHardEnough)
{
    for (const float speed : {4.f, 6.f})
    {
        ShootingRange range;
        auto& trigger = range.MakeBox({}, {4, 1, 4}).Object().Add<CollisionActivationTrigger>();
        trigger.ActivationDelay = 0.2f;
        int triggered = 0, activated = 0;
        const Subscription first = trigger.OnTriggered.Subscribe([&] { triggered++; });
        const Subscription second = trigger.OnActivated.Subscribe([&] { activated++; });
        const auto drop = [&](float x) { range.Drop({x, 1.1f, 0}, true, 1).SetVelocity({0, -speed, 0}); };
        drop(0);
        range.Run(0.15);
        EXPECT_EQ(triggered, speed > 5);
        EXPECT_EQ(activated, 0);
        // Comes before the delay of 0.2 is over, while the activation caused at speed 6 is still
        // pending.
        trigger.SetEnabled(false);
        trigger.SetEnabled(true);
        range.Run(0.5);
        EXPECT_EQ(activated, 0) << "Switched off, it forgets.";
        // Two hits close together give one activation, which also shows that the trigger works
        // again after it was switched back on.
        drop(-1.5f);
        drop(1.5f);
        range.Run(0.5);
        EXPECT_EQ(activated, speed > 5);
    }
}

} // namespace
