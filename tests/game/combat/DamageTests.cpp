/*
 * Checks the arithmetic of damage, from the strength of one hit to the health of its target.
 * Impact damage becomes whole points, a projectile's part of an action can be split and spent, and
 * fractions are carried over so that small hits add up. The later tests follow the points into an
 * entity: healing, paying and restoring, the cause of a death, and the events that tell of damage.
 */
#include "engine/core/Errors.h"
#include "engine/core/Random.h"
#include "engine/host/Application.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/impacts/EntityCombatAttribution.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/attachments/VoxelsAttachment.h"

#include <gtest/gtest.h>
#include <limits>
#include <map>

using namespace Engine;
using namespace KV;

namespace
{

TEST(ImpactDamageTests, ResolvesToWholePoints)
{
    const auto resolve = [](const ImpactDamage& damage, float zone, float distance, int minimum) {
        return damage.Resolve(1, 130, zone, distance, minimum);
    };
    const ImpactDamage quarter = ImpactDamage::FromMaxHealthPercent(25);

    // Halves go to the even number, so 2.5 gives 2 and 3.5 gives 4. The minimum lifts 0.2 to 1,
    // but not a hit whose distance multiplier is 0. A quarter of 130 is 32.5 and gives 32 even in
    // a zone of 2, since a percentage ignores the zone. The product of 2'000'000'000 and 5 is cut
    // to the largest int.
    const struct
    {
        ImpactDamage Damage;
        float Zone, Distance;
        int Minimum, Expected;
    } cases[] = {
        {ImpactDamage(5), 0.5f, 1, 0, 2}, {ImpactDamage(7), 0.5f, 1, 0, 4},
        {ImpactDamage(1), 1, 0.2f, 0, 0}, {ImpactDamage(1), 1, 0.2f, 1, 1},
        {ImpactDamage(1), 1, 0, 1, 0},    {quarter, 2, 1, 0, 32},
        {quarter, 1, 0.5f, 0, 16},        {ImpactDamage(2'000'000'000), 5, 1, 0, std::numeric_limits<int>::max()},
    };

    for (const auto& c : cases)
        EXPECT_EQ(resolve(c.Damage, c.Zone, c.Distance, c.Minimum), c.Expected);
}

TEST(ImpactDamageTests, FallsOffWithTheDistance)
{
    ImpactDamagePolicy policy;
    EXPECT_EQ(policy.GetMultiplier(3, 4), 1);
    // The curve falls from 1 to -1, so a distance of 1 in a radius of 4 gives 1 - 2 * 0.25 = 0.5.
    // Past the radius the result stops at 0 instead of turning negative, and a radius of 0 means
    // no falloff.
    const AnimationCurve falloff = AnimationCurve::Straight({{0, 1}, {1, -1}});
    policy.DistanceFalloff = &falloff;
    EXPECT_EQ(policy.GetMultiplier(1, 4), 0.5f);
    EXPECT_EQ(policy.GetMultiplier(6, 4), 0);
    EXPECT_EQ(policy.GetMultiplier(6, 0), 1);
}

TEST(EntityDamageZoneTests, ComesOffWithTheCellsBehindIt)
{
    Application application;
    SceneObject& plate = Scenes::Current().Active().Create("Plate");
    // Kept inactive while it is put together, so that the binding and the listener are in place
    // when the zone wakes.
    plate.SetActive(false);
    plate.Add<Cindrel::VoxelsAttachment>().Bindings = {{nullptr, {{1, 2, 3}}, {}}}; // of an object that is gone
    auto& zone = plate.Add<EntityDamageZone>();
    int heard = 0;
    const Subscription listener = zone.Detached.Subscribe([&](const auto&) { heard++; });
    plate.SetActive(true);
    EXPECT_TRUE(zone.IsDetached());
    EXPECT_EQ(heard, 1);
}

TEST(ProjectileDamageTests, LosesNothingToRounding)
{
    Random random(11);
    for (int run = 0; run < 300; run++)
    {
        const double actionDamage = random.Range(0.f, 500.f);
        auto open = ProjectileDamageAllocation::CreateRoots(actionDamage, random.Range(1, 8));
        std::map<int, double> exact;
        std::map<int, int> points;
        while (!open.empty())
        {
            const auto projectile = open.back();
            open.pop_back();
            // A split hands the whole remainder to the children, so the parent then lands with 0.
            // Splitting stops while 30 or more are waiting, which keeps the stack at 32 or fewer.
            if (open.size() < 30 && random.Range(0, 3) == 0)
                for (const auto& child : projectile->ReserveShares({{1, 0, random.Range(0.f, 5.f)}}))
                    open.push_back(child);
            const int target = random.Range(1, 4);
            const float zone = random.Range(0.f, 2.f);
            // Has to be read before Consume, which spends it.
            exact[target] += projectile->RemainingDamage() * zone;
            const int dealt = projectile->Consume(1).Resolve(target, 100, zone, 1, 0);
            EXPECT_GE(dealt, 0);
            points[target] += dealt;
        }
        // Two hits of 0.6 should give 0 and then 1, so a target's points are the floor of its
        // exact total. If that total lies within 1e-8 of a whole number, tiny errors in the sums
        // can put it on either side, and one point of difference is allowed.
        for (const auto& [target, total] : exact)
            EXPECT_NEAR(points[target], std::floor(total + 1e-9), std::abs(total - std::round(total)) < 1e-8 ? 1 : 0);
    }
}

TEST(ProjectileDamageTests, SharesByWeightAndSpendsOnce)
{
    const auto roots = ProjectileDamageAllocation::CreateRoots(120, 3);
    // Each root holds 120 / 3 = 40, and the weights 1, 0 and 3 divide that into 10, 0 and 30.
    const auto shares = roots[0]->ReserveShares({{1, 0, 3}});
    EXPECT_EQ(shares[0]->RemainingDamage(), 10);
    EXPECT_EQ(shares[1]->RemainingDamage(), 0);
    EXPECT_EQ(shares[2]->RemainingDamage(), 30);
    EXPECT_EQ(roots[0]->RemainingDamage(), 0);

    // Healing leaves the damage unspent, and its fractions are carried across the roots of one
    // action: the first 0.7 gives 0, the second makes 1.4 and gives 1.
    EXPECT_EQ(roots[1]->ResolveHealing(1, 0.7), 0);
    EXPECT_EQ(roots[1]->Consume(0.5).Resolve(1, 100, 1, 1, 0), 20);
    EXPECT_EQ(roots[2]->ResolveHealing(1, 0.7), 1);
    // Consume(0.5) dealt half of the 40 but closed the whole allocation, so the other half can't
    // be spent or reserved.
    EXPECT_THROW(roots[1]->Consume(1), InvalidOperationError);
    EXPECT_THROW(roots[1]->Reserve(0.5), InvalidOperationError);
    EXPECT_THROW(roots[2]->ReserveShares({{0, 0}}), ArgumentError);
    EXPECT_THROW(roots[2]->Reserve(std::nan("")), ArgumentOutOfRangeError);
    EXPECT_THROW(ProjectileDamageAllocation::CreateRoots(-1, 1), ArgumentOutOfRangeError);
    EXPECT_EQ(roots[2]->RemainingDamage(), 40);
}

TEST(ProjectileDamageTests, EndsAtTheLargestNumber)
{
    ProjectileActionDamage action;
    EXPECT_EQ(action.Resolve(1, 1e308), std::numeric_limits<int>::max());
    // The points ran out with the first call. A plain sum of two such numbers would leave the
    // range of double and become infinite, and the answer still has to be 0.
    EXPECT_EQ(action.Resolve(1, 1e308), 0);
    EXPECT_EQ(action.Resolve(1, 1e308), 0);
}

TEST(EntityHealthTests, Counts)
{
    const auto health = [](int now, int most) {
        const auto made = std::make_shared<EntityHealth>(GameEntityStats{most});
        // An entity starts with full health, so the wanted value is reached by damage, and a now
        // of 0 gives a dead one.
        EntityDamageSystem(*made).ApplyDamage(most - now, {});
        return made;
    };

    // TryRestore takes a percentage and answers yes or no, here 1 or 0, while Heal and SpendHealth
    // return the points moved. 30 percent of 7 is 2.1, which is rounded up to 3.
    const struct
    {
        const char* What;
        int Before, Most;
        std::function<int(EntityHealth&)> Act;
        int Result, After;
    } cases[] = {
        {"heals up to the maximum", 95, 100, [](EntityHealth& h) { return h.Heal(10); }, 5, 100},
        {"heals no dead", 0, 100, [](EntityHealth& h) { return h.Heal(10); }, 0, 0},
        {"doesn't heal backwards", 50, 100, [](EntityHealth& h) { return h.Heal(-10); }, 0, 50},
        {"pays all but one", 20, 100, [](EntityHealth& h) { return h.SpendHealth(50); }, 19, 1},
        {"can't pay with the last", 1, 100, [](EntityHealth& h) { return h.SpendHealth(50); }, 0, 1},
        {"the dead can't pay", 0, 100, [](EntityHealth& h) { return h.SpendHealth(5); }, 0, 0},
        {"restores rounded up", 0, 7, [](EntityHealth& h) { return h.TryRestore(30); }, 1, 3},
        {"restores one at least", 0, 100, [](EntityHealth& h) { return h.TryRestore(0); }, 1, 1},
        {"restores all at most", 0, 100, [](EntityHealth& h) { return h.TryRestore(900); }, 1, 100},
        {"restores no living", 1, 100, [](EntityHealth& h) { return h.TryRestore(50); }, 0, 1},
        {"can't restore nothing", 0, 0, [](EntityHealth& h) { return h.TryRestore(50); }, 0, 0},
    };

    for (const auto& c : cases)
    {
        const auto subject = health(c.Before, c.Most);
        EXPECT_EQ(c.Act(*subject), c.Result) << c.What;
        EXPECT_EQ(subject->CurrentHealth().Value(), c.After) << c.What;
    }
}

TEST(EntityDamageTests, KnowsTheBlowThatKilled)
{
    EntityHealth health({5});
    EntityDamageSystem damage(health);
    EntityCombatAttribution combat(damage);
    DeathCause seen = DeathCause::Other;
    // Asked from within the death event, so the context must be stored before the health tells of
    // the death.
    const Subscription death = health.IsAlive().Subscribe([&] { seen = damage.LastDeathContext().Cause; });
    int applied = 0;
    const Subscription hits = damage.DamageApplied.Subscribe([&](const auto&...) { applied++; });

    // The four numbers are the damage asked for, the damage done, and the health before and after.
    EXPECT_EQ(damage.ApplyDamage(2, {DeathCause::Water}), (EntityDamageResult{2, 2, 5, 3}));
    EXPECT_EQ(damage.ApplyDamage(-4, {DeathCause::Water}), (EntityDamageResult{-4, 0, 3, 3}));
    EXPECT_EQ(damage.LastDeathContext().Cause, DeathCause::Other);
    EXPECT_TRUE(combat.ApplyDamage(9, {}, {}).WasKilled());
    EXPECT_EQ(seen, DeathCause::Combat);
    EXPECT_FALSE(damage.ApplyDamage(9, {DeathCause::LevelBounds}).WasApplied());
    EXPECT_EQ(damage.LastDeathContext().Cause, DeathCause::Combat);
    // The first blow and the deadly one. Negative damage and damage to the dead aren't told.
    EXPECT_EQ(applied, 2);
}

TEST(EntityDamageTests, GathersBlowsIntoOneNumber)
{
    EntityHealth health({100}), otherHealth({100});
    EntityDamageSystem damage(health), otherDamage(otherHealth);
    EntityCombatAttribution target(damage), other(otherDamage);
    std::vector<EntityDamageResult> told;
    const auto tell = [&](const EntityDamageApplication& application) { told.push_back(application.Damage); };
    const Subscription first = target.DamageApplied.Subscribe(tell), second = other.DamageApplied.Subscribe(tell);
    {
        // Holds the news back until the block ends and then tells one sum for each target: 10 and
        // 15 become 25, with the health before the first blow and after the last.
        EntityDamageNotificationBatch batch;
        target.ApplyDamage(10, {}, {}, &batch);
        other.ApplyDamage(1, {}, {}, &batch);
        target.ApplyDamage(15, {}, {}, &batch);
        target.ApplyDamage(0, {}, {}, &batch);
        EXPECT_TRUE(told.empty());
    }
    EXPECT_EQ(told, (std::vector<EntityDamageResult>{{25, 25, 100, 75}, {1, 1, 100, 99}}));
}

} // namespace
