/*
 * Follows combat actions from their start through sealing and settling to completion, and checks
 * what is recorded or refused on the way. The fixture turns the tracker's events into words in one
 * string, and Play runs a short script on a new action, so a case is a script and the story it
 * should give. The tracker lives in a child scope of the application, whose steps move time on.
 * The later tests cover separate trackers, failing listeners, motion attribution and nested damage
 * batches.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "game/combat/impacts/CombatMotionAttribution.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/ledger/CombatDamageBatch.h"

#include <gtest/gtest.h>
#include <sstream>

using namespace Engine;
using namespace KV;

namespace
{

constexpr CombatActor Player{7, true}, Opponent{8, false};

class CombatActionTrackerTests : public testing::Test
{
protected:
    CombatActionTrackerTests()
    {
        Hear(tracker.ActionStarted, [](const auto& context) { return "started " + context.ActionId().ToString(); });
        Hear(tracker.ActionSealed, [](const auto& step) { return Tell("sealed", step); });
        Hear(tracker.ActionSettled, [](const auto& step) { return Tell("settled", step); });
        Hear(tracker.ActionCompleted, [](const auto& step) { return Tell("completed", step); });
        Hear(tracker.InteractiveObjectHit, [](const auto&) { return std::string("hit"); });
    }

    /// Plays "seal lease wait:2.5 release hit" on one action, and tells what was heard.
    std::string Play(const std::string& script)
    {
        // Long enough for an action that the previous script left settled to complete. That news
        // still goes into the old story, so the story has to be cleared after this step and not
        // before.
        application.Step(20); // earlier actions are over
        story.clear();
        const CombatActionContext context = tracker.Begin(Player);
        std::vector<CombatActionLease> leases;
        std::istringstream steps(script);
        for (std::string step; steps >> step;)
        {
            if (step == "seal") tracker.Seal(context);
            if (step == "cancel") tracker.Cancel(context);
            if (step == "lease" && !leases.emplace_back(context.AcquireLease())) story += "no-lease ";
            // Lets go of the oldest lease by destroying it. A script must lease before it
            // releases, since erasing from an empty vector is undefined.
            if (step == "release") leases.erase(leases.begin());
            if (step == "hit" && !context.TryRecord(InteractiveObjectHitOutcome{context})) story += "refused ";
            if (step.starts_with("wait:")) application.Step(std::stod(step.substr(5)));
        }
        return story;
    }

    Application application;
    Scope& level = application.Services().CreateChild([](Builder& builder) { builder.Add<CombatActionTracker>(); });
    CombatActionTracker& tracker = level.Get<CombatActionTracker>();
    std::string story;

private:
    template <class T, class Function>
    void Hear(CombatEvent<T>& event, Function describe)
    {
        // describe is copied into the handler, because the parameter is gone by the time the event
        // comes.
        subscriptions.push_back(event.Subscribe([=, this](const T& news) { story += describe(news) + " "; }));
    }

    static std::string Tell(std::string what, const CombatActionStep& step)
    {
        return step.IsCanceled ? what + "-canceled" : what;
    }

    // The last member, so it is destroyed before the story its handlers write to.
    std::vector<Subscription> subscriptions;
};

TEST_F(CombatActionTrackerTests, TellsTheLifeOfAnAction)
{
    // A settled action completes after 10 seconds of quiet: 9.9 leave it open, and a hit settles
    // it again and starts the 10 seconds anew. A held lease puts off settling for as long as it
    // lasts, here 30 seconds, and an action that isn't sealed doesn't time out. Cancelling skips
    // the 10 seconds but still waits for a held lease, and it changes nothing once the action has
    // settled.
    const struct
    {
        const char *Script, *Story;
    } cases[] = {
        {"hit seal seal cancel", "hit sealed settled "},
        {"lease lease seal release release", "sealed settled "},
        {"lease release lease seal hit release", "sealed hit settled "},
        {"seal wait:5 lease release", "sealed settled settled "},
        {"seal wait:9.9 hit wait:9.9 hit", "sealed settled hit settled hit settled "},
        {"seal wait:10 hit lease", "sealed settled completed refused no-lease "},
        {"lease seal wait:30 hit release wait:9.9 wait:0.35", "sealed hit settled completed "},
        {"wait:100 hit", "hit "},
        {"cancel hit lease", "sealed-canceled settled-canceled completed-canceled refused no-lease "},
        {"lease cancel hit release", "sealed-canceled refused settled-canceled completed-canceled "},
    };

    int number = 1;
    for (const auto& [script, expected] : cases)
        EXPECT_EQ(Play(script), "started " + std::to_string(number++) + " " + expected) << script;
}

TEST_F(CombatActionTrackerTests, KeepsActionsAndLedgersApart)
{
    Scope& elsewhere = application.Services().CreateChild([](Builder& builder) { builder.Add<CombatActionTracker>(); });
    CombatActionTracker& other = elsewhere.Get<CombatActionTracker>();
    const CombatActionContext first = tracker.Begin(Player), foreign = other.Begin(Player);
    const CombatActionContext untracked = tracker.BeginUntracked(Opponent), third = tracker.Begin(Opponent);
    // Three is the count of actions begun on this tracker, with the untracked one included and the
    // foreign one left out.
    EXPECT_EQ(third.ActionId().Value, 3);
    EXPECT_TRUE(untracked.IsValid());
    EXPECT_FALSE(untracked.TryRecord(InteractiveObjectHitOutcome{untracked}));
    // An outcome has to carry the context of the action that records it, so even a neighbour from
    // the same tracker is refused.
    EXPECT_FALSE(first.TryRecord(InteractiveObjectHitOutcome{third}));
    EXPECT_FALSE(first.TryRecord(InteractiveObjectHitOutcome{foreign}));

    const CombatActionContext barrel = first.DeriveProjectile(50)
                                           .DeriveExplosive(ExplosiveObjectType::Barrel, 60)
                                           .DeriveExplosive(ExplosiveObjectType::Mine, 70);
    // The parent is the explosive before the last, 60, and not the mine's own 70. The projectile
    // adds nothing to the depth: the barrel makes it 1 and the mine 2.
    EXPECT_EQ(barrel.Cause().ParentExplosiveInstanceId, 60);
    EXPECT_EQ(barrel.Cause().ExplosionDepth, 2);
    EXPECT_FALSE(CombatActionContext().DeriveProjectile(1).IsValid());
    EXPECT_THROW(tracker.Begin(CombatActor()), ArgumentError);

    CombatActionLease lease = first.AcquireLease();
    // The lease is still held here and is let go at the end of the test, after its ledger has
    // closed.
    level.Dispose();
    application.Step(0.1);
    EXPECT_TRUE(first.IsValid());
    EXPECT_FALSE(first.TryRecord(InteractiveObjectHitOutcome{first}));
    EXPECT_FALSE(first.AcquireLease());
}

TEST_F(CombatActionTrackerTests, ListenersMayActAndFail)
{
    const Subscription failing = tracker.ActionSealed.Subscribe([](const auto&) { throw Error("I don't count."); });
    const Subscription avenger = tracker.ActionCompleted.Subscribe([this](const CombatActionCompletion& completion) {
        // An action with a source is itself an effect. Without this line its completion would
        // begin another effect, and so on without end.
        if (completion.SourceActionId.IsValid()) return;
        tracker.Cancel(tracker.BeginEffect(Opponent, completion.ActionId));
    });
    const LogCapture log;
    EXPECT_EQ(Play("cancel"), "started 1 sealed-canceled settled-canceled completed-canceled started 2 "
                              "sealed-canceled settled-canceled completed-canceled ");
    EXPECT_TRUE(log.Contains("I don't count."));
}

TEST_F(CombatActionTrackerTests, RemembersThePlayersLatestPush)
{
    CombatMotionAttribution motion(tracker);
    const CombatActionContext mine = tracker.Begin(Player), theirs = tracker.Begin(Opponent);
    // None of these three is remembered: a push by the opponent, one from a destroyed vehicle, and
    // one of zero strength.
    motion.RecordImpulse(theirs.DeriveProjectile(1), Vec3(0, 1, 0));
    motion.RecordImpulse(mine.DeriveVehicleDestruction(1), Vec3(0, 1, 0));
    motion.RecordImpulse(mine.DeriveProjectile(1), Vec3());
    EXPECT_FALSE(motion.TryGetLatest());
    motion.RecordImpulse(mine.DeriveProjectile(1), Vec3(0, 1, 0));
    ASSERT_TRUE(motion.TryGetLatest());
    tracker.Cancel(theirs);
    EXPECT_TRUE(motion.TryGetLatest());
    tracker.Cancel(mine);
    EXPECT_FALSE(motion.TryGetLatest());
}

TEST(CombatDamageBatchTests, EndsWithTheOutermost)
{
    const auto batch = std::make_shared<CombatDamageBatch>();
    int completed = 0;
    const Subscription subscription = batch->Completed.Subscribe([&] { completed++; });
    CombatDamageBatch::Lease outer = batch->Begin(), inner = batch->Begin();
    outer.End();
    // Ending the same lease twice counts once. Otherwise the batch would close here, while inner
    // is still held.
    outer.End();
    EXPECT_TRUE(batch->IsActive());
    inner = {};
    EXPECT_FALSE(batch->IsActive());
    EXPECT_EQ(completed, 1);
}

} // namespace
