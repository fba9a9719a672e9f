/*
 * Fires shots on a flat proving ground and steps the application by hand, to see when the stages
 * of a shot end, what a cancelled token stops, and what a shot that can't start costs. A test
 * first changes the config that Shoot hands to the weapon, then fires, then lets time pass with
 * Wait. The volleys are counted through the OnVolley callback.
 */
#include "engine/core/Errors.h"
#include "engine/data/Values.h"
#include "engine/host/Application.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/shots/WeaponShotScheduler.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/proving/ProvingGround.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class ShotTests : public testing::Test
{
protected:
    ShotTests()
    {
        ground->Enter("Flat");
        const auto shell = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/Shell");
        // The loaded asset is copied into a config of the fixture's own, so what a test changes
        // there stays out of the asset.
        CopyValue(TypeOf<ProjectileConfig>(), shell.get(), config.get());
    }

    ShotOperation Shoot(const Token& token = {})
    {
        // The same muzzle stands twice among the fire points, so a volley launches two
        // projectiles: three volleys give the six results that the first test expects.
        const Ref<Transform> muzzle = ground->Get<WeaponController>().TrajectoryRoot();
        return ground->Get<WeaponShotScheduler>().Shoot(
            {.Owner = ground->Tank(),
             .ProjectileInput = ground->Get<IProjectileInputController>(),
             .FirePoints = {muzzle, muzzle},
             .Weapon = std::make_shared<const ArmamentEntry>(config, 60),
             .Trajectory = {muzzle->Position(), {0, 5, 20}, {0, -9.81f, 0}},
             .ActionContext = ground->Get<ICombatActionFactory>().Begin(ground->Tank()),
             .OnVolley = [this] { volleys++; }},
            token);
    }

    void Wait(double seconds)
    {
        // Wait(0.5) makes 25 steps of 0.02 s.
        for (int i = 0; i < seconds * 50; i++)
            application.Step(0.02);
    }

    Application application;
    RehearsalStage stage;
    std::shared_ptr<ProvingGround> ground = std::make_shared<ProvingGround>();
    std::shared_ptr<ProjectileConfig> config = std::make_shared<ProjectileConfig>("Shell");
    int volleys = 0;
};

TEST_F(ShotTests, LeaveVolleyByVolleyAndEndTogether)
{
    config->ShotsCount = 3;
    config->ShotInterval = 0.2f;
    const ShotOperation shot = Shoot();
    // The first volley leaves within Shoot, before any step. With an interval of 0.2 s the third
    // is due after 0.4 s, so waiting 0.5 s covers the launch but not the flight.
    EXPECT_EQ(volleys, 1);
    EXPECT_TRUE(shot.LaunchStarted.IsDone());
    EXPECT_FALSE(shot.LaunchCompleted.IsDone() || shot.Tracking.IsDone());
    Wait(0.5);
    EXPECT_EQ(volleys, 3);
    EXPECT_TRUE(shot.LaunchCompleted.IsDone());
    ASSERT_TRUE(shot.Tracking.IsDone());
    EXPECT_FALSE(shot.Completion.IsDone() || shot.Tracking.Result().Ended.IsDone());
    Wait(3);
    ASSERT_TRUE(shot.Completion.IsDone());
    EXPECT_TRUE(shot.Tracking.Result().Ended.IsDone());
    const std::vector<ShotProjectileResult> results = shot.Completion.Result().ProjectileResults;
    ASSERT_EQ(results.size(), 6);
    for (int i = 0; i < 6; i++)
        EXPECT_EQ(results[static_cast<std::size_t>(i)].NodeId.Value, i + 1);
}

TEST_F(ShotTests, AreCancelledAsAWhole)
{
    config->ShotsCount = 3;
    CancellationSource recall;
    const ShotOperation shot = Shoot(recall.GetToken());
    recall.Cancel();
    Wait(1);
    EXPECT_EQ(volleys, 1);
    EXPECT_TRUE(shot.LaunchStarted.IsDone() && !shot.LaunchStarted.IsCancelled());
    EXPECT_TRUE(shot.LaunchCompleted.IsCancelled() && shot.Tracking.IsCancelled() && shot.Completion.IsCancelled());
}

TEST_F(ShotTests, CostNothingWhenTheyCantStart)
{
    config->ActionModifiers = ProjectileActionModifiersConfig{.BloodStakeHealthPercent = 10};
    const auto health = [this] { return ground->Get<EntityHealth>().CurrentHealth().Value(); };
    const int before = health();
    config->ShotsCount = 0;
    EXPECT_THROW(Shoot(), ArgumentOutOfRangeError);
    EXPECT_EQ(health(), before);
    config->ShotsCount = 1;
    Shoot();
    // The division rounds down: of 1005 health, 100 are paid.
    EXPECT_EQ(health(), before - before / 10);
}

} // namespace
