/*
 * Checks the vehicles of a battle and the rules around them: who wins, which services an entity
 * offers, who is credited with lost zones, what a shot costs, where impacts push, and whether
 * changing vehicles leaves anything behind. Each test lets Begin build a scripted battle from a
 * list of health values and reaches the entities through its roster. The battle's start lies far
 * ahead, so nothing happens except what a test does itself or puts into the script.
 */
#include "engine/async/FrameLoop.h"
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "game/battle/MatchState.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/entities/EntityDamageZoneTracker.h"
#include "game/combat/entities/GameEntityConfig.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/combat/impacts/VehicleImpactReceiver.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/projectiles/damage/ProjectileActionDamageCalculator.h"
#include "game/rehearsal/Rehearsal.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/VehicleRequest.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

/// A battle that stands still before its start.
class EntityTests : public testing::Test
{
protected:
    // The first health value is the player's, the others are the opponents'. A battle that is
    // still open is ended before the next is built, so a test may call this in a loop, but the
    // returned reference holds only until the next call.
    Rehearsal& Begin(std::vector<int> health, std::vector<ScriptedEvent> events = {})
    {
        if (rehearsal) rehearsal->End();
        // The start at 1000 lies far beyond the 7 seconds that the longest test here plays.
        rehearsal = std::make_shared<Rehearsal>(BattleScript{
            .Health = std::move(health), .Events = std::move(events), .Start = 1000, .Camera = 0, .Frame = 0.1f});
        rehearsal->Begin();
        return *rehearsal;
    }

    ~EntityTests() override
    {
        if (rehearsal) rehearsal->End();
    }

    static void Hurt(const Ref<GameEntityScope>& entity, int damage)
    {
        entity->Resolve<EntityDamageSystem>().ApplyDamage(damage, {});
    }

    Application application;
    RehearsalStage stage;
    // Declared last and so destroyed first, while the stage and the application are still there.
    std::shared_ptr<Rehearsal> rehearsal;
};

TEST_F(EntityTests, JudgesByHealth)
{
    using enum MatchOutcome;
    using enum MatchEndReason;

    const struct
    {
        std::vector<int> Health, Damage; // the player first
        // Whether a batch of damage is still open at the moment of judging, and whether the rounds
        // have run out.
        bool IsDamageOpen, IsRoundLimitReached;
        MatchOutcome Outcome;
        MatchEndReason Reason;
    } cases[] = {
        {{100, 100}, {10, 10}, false, false, InProgress, None},
        {{100, 100, 100}, {60, 90, 75}, false, true, PlayerWon, RoundLimit}, // 0.4 against 0.35
        {{100, 100, 100}, {40, 60, 60}, false, true, PlayerLost, RoundLimit},
        {{100, 50}, {40, 20}, false, true, PlayerLost, RoundLimit}, // a tie
        {{100, 100}, {0, 100}, false, true, PlayerWon, Elimination},
        {{100, 100}, {100, 100}, false, false, PlayerLost, Elimination},
        {{100, 100, 100}, {0, 100, 0}, false, false, InProgress, None},
        {{100, 100}, {0, 100}, true, false, InProgress, None},
    };

    // At the round limit the shares of health left are compared, with those of the opponents added
    // up. In the third case the player keeps 0.6 and each opponent 0.4, together 0.8, so he loses
    // although he is ahead of either one. Equal shares count against him too.
    for (const auto& c : cases)
    {
        Rehearsal& play = Begin(c.Health);
        for (std::size_t i = 0; i < c.Damage.size(); i++)
            Hurt(play.Roster().Entities()[i], c.Damage[i]);
        // Stands outside the `if`, so that an open batch stays open through all the checks of this
        // case. With it open, even a destroyed opponent leaves the battle undecided.
        CombatDamageBatch::Lease open;
        if (c.IsDamageOpen) open = play.Level().Get<CombatDamageBatch>().Begin();
        auto& state = play.BattleScope().Get<MatchState>();
        const std::string what = testing::PrintToString(c.Damage);
        EXPECT_EQ(state.Complete(c.IsRoundLimitReached), c.Outcome) << what;
        EXPECT_EQ(state.EndReason(), c.Reason) << what;
        // Comes after Complete on purpose: leaving a battle that is decided changes neither its
        // outcome nor its reason, while an undecided one is lost by absence.
        EXPECT_EQ(state.Abandon(), c.Outcome == InProgress ? PlayerLost : c.Outcome) << what;
        EXPECT_EQ(state.EndReason(), c.Reason == None ? Absence : c.Reason) << what;
    }
}

TEST_F(EntityTests, StandsAtTheTopOfTheLevelWithAllItsServices)
{
    const Ref<VehicleScope> player = Begin({100, 50}).Roster().Player();
    EXPECT_EQ(player->Name(), "Player entity 0");
    EXPECT_EQ(player->GetTransform().Parent(), nullptr);
    // The scope offers itself as a service, and its one config can be asked for under the general
    // type and the vehicle's own.
    EXPECT_EQ(&player->Resolve<GameEntityScope>(), player.Get());
    EXPECT_EQ(&player->Resolve<GameEntityConfig>(), &player->Resolve<VehicleConfig>());
    const Ref<GameEntityScope> opponent = rehearsal->Roster().Opponents()[0];
    EXPECT_EQ(opponent->GetTransform().Position(), Vec3(-8, 0, 30));
    EXPECT_EQ(opponent->TryResolve<Assets>(), nullptr);
    opponent->Dispose();
    // The reference outlives the entity, and asking through it must give null instead of failing.
    EXPECT_EQ(TryResolve<EntityHealth>(opponent), nullptr);
    EXPECT_FALSE(IsAlive(opponent));

    try
    {
        rehearsal->Level().Get<GameEntityFactory>().Create(RequestVehicle("Ghost", 1, 0));
        // Reached only if no error was thrown; without it, an unknown vehicle that was accepted
        // would go unnoticed.
        ADD_FAILURE();
    }
    catch (const InvalidOperationError& error)
    {
        EXPECT_TRUE(error.Sentence().contains("\"Ghost\"")) << error.Sentence();
    }
}

TEST_F(EntityTests, BooksLostZonesWhereTheActionIsCertain)
{
    const Ref<VehicleScope> player = Begin({100, 50}).Roster().Player();
    auto& ledger = rehearsal->Level().Get<CombatActionTracker>();
    auto& tracker = player->Resolve<EntityDamageZoneTracker>();
    std::vector<std::int64_t> booked;
    const Subscription losses = ledger.EntityDamageZoneDestroyed.Subscribe(
        [&](const auto& outcome) { booked.push_back(outcome.Context.ActionId().Value); });
    // Loses the same zone twice and then restores it. The second Detach must book nothing, since
    // the zone is already gone, and Recover readies it for the next call.
    const auto lose = [&] {
        tracker.Zones()[0]->Detach();
        tracker.Zones()[0]->Detach();
        tracker.Zones()[0]->Recover();
    };

    const CombatActionContext first = ledger.Begin(player), second = ledger.Begin(player);
    // `lose` takes the first zone without looking whether there is one.
    ASSERT_FALSE(tracker.Zones().empty());
    lose(); // by nobody
    {
        // Tracking the same action twice leaves no doubt who did it, so this loss is booked, and
        // once only.
        const EntityDamageZoneTracker::Tracking one = tracker.Track(first), same = tracker.Track(first);
        lose();
        // Now two different actions are being tracked and the loss can't be put down to either, so
        // none is booked. When the second ends, the first is certain again and gets the next one.
        EntityDamageZoneTracker::Tracking other = tracker.Track(second);
        lose();
        other.End();
        lose();
    }
    {
        // Zones that fall off in the vehicle's own destruction are nobody's achievement, though
        // the context derives from a real action.
        const EntityDamageZoneTracker::Tracking own = tracker.Track(first.DeriveVehicleDestruction(1));
        lose(); // when it blows up
    }
    lose();
    // Six calls of `lose`, two bookings, both for the first action.
    EXPECT_EQ(booked, (std::vector<std::int64_t>{1, 1}));
}

TEST_F(EntityTests, PaysForItsShots)
{
    // The curve runs from 0.5 at full health to 3 at none, and the result is held between 1 and 2.
    // With half the health missing it gives 1.75, so 40 becomes 70; with 99 of 100 missing it
    // gives 2.975, cut to 2, so 80; unhurt, 0.5 is raised to 1 and 40 stays 40.
    const ProjectileActionModifiersConfig rage{
        .BerserkMultiplierByMissingHealth = AnimationCurve::Straight({{0, 0.5f}, {1, 3}}), .MaxBerserkMultiplier = 2};
    // The stake is a share of the health that is left, not of the maximum: of 50 it takes 15 and
    // leaves 35, and the damage rises from 40 to 60. The last point is never taken, as the case
    // with 1 left shows.
    const ProjectileActionModifiersConfig stake{.BloodStakeHealthPercent = 30, .BloodStakeDamageMultiplier = 1.5f};

    const struct
    {
        std::optional<ProjectileActionModifiersConfig> Modifiers;
        int Health, Damage;
        double Expected;
        int HealthAfter;
    } cases[] = {
        {std::nullopt, 100, 50, 40, 50}, {rage, 100, 0, 40, 100}, {rage, 100, 50, 70, 50}, {rage, 100, 99, 80, 1},
        {stake, 100, 50, 60, 35},        {stake, 100, 99, 60, 1}, {rage, 0, 0, 40, 0},
    };

    // The last case has no health at all, not even a maximum, and must come out with the plain
    // damage rather than a division by zero.
    for (const auto& c : cases)
    {
        const Ref<VehicleScope> player = Begin({c.Health, 50}).Roster().Player();
        Hurt(player, c.Damage);
        const auto config = std::make_shared<ProjectileConfig>();
        config->ActionModifiers = c.Modifiers;
        EXPECT_FLOAT_EQ(ProjectileActionDamageCalculator::CalculateAndPay(*player, {config, 40}), c.Expected);
        EXPECT_EQ(player->Resolve<EntityHealth>().CurrentHealth().Value(), c.HealthAfter);
    }
}

TEST_F(EntityTests, IsPushedAwayFromBlastsAndBackByShells)
{
    Transform& place = Begin({100, 50}).Roster().Player()->GetTransform();
    // Tilts the vehicle and asks where a shell pushes it: backwards along the ground, and more
    // weakly the steeper it stands. At 60 degrees the cosine is 0.5 and the expected push 0.125,
    // its cube; upright, nothing is left.
    const auto push = [&](float pitch) {
        place.SetRotation(AngleAxis(-pitch, Axis::Right));
        return VehicleImpactReceiver::GetProjectileForceDirection(place);
    };
    EXPECT_TRUE(Approximately(push(0), Vec3(0, 0, -1)));
    EXPECT_TRUE(Approximately(push(60), Vec3(0, 0, -0.125f)));
    EXPECT_TRUE(Approximately(push(90), Vec3()));

    // The direction leads from the first point to the third, at length 1. Where the two coincide,
    // the second argument decides, and if that is zero as well, the push goes up.
    const auto blast = VehicleImpactReceiver::GetRadialForceDirection;
    EXPECT_EQ(blast({1, 0, 0}, Axis::Up, {4, 0, 0}), Axis::Right);
    EXPECT_EQ(blast({1, 0, 0}, {0, 0, 5}, {1, 0, 0}), Axis::Forward);
    EXPECT_EQ(blast({1, 0, 0}, {}, {1, 0, 0}), Axis::Up);
}

TEST_F(EntityTests, ChangesVehiclesWithoutLeavingAnythingBehind)
{
    std::vector<ScriptedEvent> changes;
    // Fifty changes, a tenth of a second apart, from 1.0 to 5.9. The count before is taken at 0.9
    // and the one after at 7, so both fall into quiet time.
    for (int i = 0; i < 50; i++)
        changes.push_back({.At = 1 + 0.1f * static_cast<float>(i), .ChangeVehicle = true});
    Begin({100, 50}, changes);
    // Counts the root objects of all scenes and the work waiting in the frame loop, so that both
    // forgotten objects and unfinished tasks show.
    const auto count = [&] {
        std::size_t objects = 0;
        for (const Scene& scene : Scenes::Current().All())
            objects += scene.Roots().size();
        return std::pair(objects, FrameLoop::Pending().size());
    };
    while (rehearsal->Now() < 0.9)
        rehearsal->Advance();
    const int before = rehearsal->Roster().Player().InstanceId();
    const auto counted = count();
    while (rehearsal->Now() < 7)
        rehearsal->Advance();
    // Proves that vehicles were really changed; otherwise the equal counts would mean nothing.
    EXPECT_NE(rehearsal->Roster().Player().InstanceId(), before);
    EXPECT_EQ(count(), counted);
}

} // namespace
