#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/SceneTypes.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/combat/level/LevelBounds.h"
#include "game/combat/projectiles/ProjectileBehaviorFactory.h"
#include "game/combat/projectiles/ProjectileFlight.h"
#include "game/combat/projectiles/ProjectileTerminalEffectDispatcher.h"
#include "game/combat/wind/WindTrajectoryEvaluator.h"
#include "game/common/pooling/PoolingSystem.h"
#include "tests/engine/physics/TestWorld.h"
#include "tests/support/Author.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

class BangConfig : public BaseProjectileTerminalEffectConfig
{};

/// Notes where projectiles go off.
class Bang : public ProjectileTerminalEffectProcessor<BangConfig>
{
public:
    std::vector<ProjectileTerminalContext> Heard;

protected:
    ProjectileTerminalResult ProcessTyped(const BangConfig&, const ProjectileTerminalContext& context) override
    {
        Heard.push_back(context);
        return {};
    }
};

class Shooter : public Living, public IProjectileInputController
{
public:
    Observable<bool>& IsActive() override { return isActive; }

    ProjectileInputState State() const override { return Input; }

    ProjectileInputState Input;

private:
    Observable<bool> isActive;
};

/// A level of 200 m with nothing in it, and a pool of plain shells.
struct Range : TestWorld
{
    Range()
    {
        RegisterSceneTypes(types);
        RegisterPhysicsTypes(types);
        types.Add<ProjectileController>();
        SceneObject& shell = scene.Create("Shell");
        shell.SetActive(false);
        shell.Add<RigidBody>().SetSettings({.UseGravity = false, .Interpolate = true});
        shell.Add<SphereCollider>().SetRadius(0.15f);
        model = Template<ProjectileController>(std::shared_ptr<void>(), &shell.Add<ProjectileController>());
        config->TerminalEffect = std::make_shared<BangConfig>();
        Author(bounds, "size", Vec3(200));
    }

    std::shared_ptr<ProjectileFlight> Launch(const BallisticTrajectory& arc, const WindShotSnapshot& wind = {})
    {
        const ProjectileLaunchContext launch{
            {.ProjectileConfig = config, .Targets = std::make_shared<std::vector<Ref<GameEntityScope>>>()},
            *shooter,
            arc,
            wind};
        const Quaternion ahead = LookRotation(arc.InitialVelocity);
        return PoolingSystem::Pool(model, {.Position = arc.Origin, .Rotation = ahead})
            ->Launch(launch, level.Get<ProjectileServices>(), Token());
    }

    TypeRegistry types;
    Template<ProjectileController> model;
    std::shared_ptr<ProjectileConfig> config = std::make_shared<ProjectileConfig>();
    std::shared_ptr<Shooter> shooter = std::make_shared<Shooter>();
    LevelBounds& bounds = Make({}).Add<LevelBounds>();
    Scope& level = application.Services().CreateChild([this](Builder& builder) {
        builder.Use(std::make_shared<GameplayFlowConfig>());
        builder.Use(std::ref(bounds));
        builder.Add<CombatDamageBatch>();
        builder.Add<Bang>().As<IProjectileTerminalEffectProcessor>();
        builder.Add<ProjectileTerminalEffectDispatcher>();
        builder.Add<ProjectileBehaviorFactory>();
        builder.Add<ProjectileServices>();
    });
};

TEST(Flights, FollowWhatIsDrawn)
{
    Range range;
    Random random(5);
    for (int run = 0; run < 40; run++)
    {
        const Vec3 aim = random.OnUnitSphere() * random.Range(5.f, 40.f);
        const BallisticTrajectory arc{{0, 10, 0}, aim, {0, -9.81f, 0}};
        const WindShotSnapshot wind(run % 2, random.Range(-10.f, 10.f), 40);
        range.config->FlightSpeed = random.Range(10.f, 60.f);
        const float speed = range.config->FlightSpeed / Length(aim);

        const auto flight = range.Launch(arc, wind);
        for (int step = 1; step <= 100; step++)
        {
            range.application.Step(0.02);
            if (Length(flight->Position()) > 90) break;
            ASSERT_EQ(flight->State(), ProjectileFlightState::AnalyticFlight) << run;
            const Vec3 drawn = WindTrajectoryEvaluator::GetPosition(arc, static_cast<float>(step * 0.02 * speed), wind);
            ASSERT_LT(Distance(flight->Position(), drawn), 0.001f) << run << ", " << step;
        }
    }
}

TEST(Flights, GoOffWhereTheyHitAndStayToBeSeen)
{
    Range range;
    range.MakeBox({0, 0, 50}, {10, 10, 2});
    const auto flight = range.Launch({{0, 0, 0}, {0, 0, 40}, {}});
    range.Run(1.3);
    ASSERT_TRUE(flight->Completion().IsDone());
    EXPECT_EQ(flight->Completion().Result().Type, ProjectileResolutionType::Impacted);
    EXPECT_TRUE(flight->TrackingEnded().IsDone());
    const std::vector<ProjectileTerminalContext>& heard = range.level.Get<Bang>().Heard;
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_NEAR(heard[0].Contact.Point.z, 49, 0.02f);
    EXPECT_NEAR(heard[0].Contact.Position.z, 48.85f, 0.02f);
    EXPECT_EQ(heard[0].Contact.Normal, Vec3(0, 0, -1));
    EXPECT_TRUE(flight->Target()->Object().IsActive());
    range.Run(3);
    EXPECT_FALSE(flight->Target()->Object().IsActive());
}

} // namespace
