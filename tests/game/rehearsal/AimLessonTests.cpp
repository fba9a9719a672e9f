#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/combat/entities/EntityTarget.h"
#include "game/levels/opponents/OpponentPoolConfig.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/Thumb.h"
#include "game/tutorials/lessons/AimTutorial.h"
#include "tests/game/app/PlayedGame.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// A newcomer's first battle, when the hand shows him a stroke.
class FirstBattle
{
public:
    explicit FirstBattle(std::string_view opponent, Settings settings = {}) : game(std::move(settings))
    {
        game.IsNewcomer = true;
        game.Begin();
        const auto pool = Assets::Current().Load<OpponentPoolConfig>("Configs/Opponents/Recruits");
        pool->SelectionMode = OpponentSelectionMode::Manual;
        pool->ManualEntity = Assets::Current().Load<GameEntityConfig>(fmt::format("Configs/Vehicles/{}", opponent));
        pool->ManualHealth = 60;
        game.Load();
        for (int i = 0; i < 600 && !IsShown(); i++)
            game.Play(1.0 / 60);
    }

    static const AimTutorialScreen* Hint() { return PlayedGame::Get<UIFrame>().Find<AimTutorialScreen>(); }

    static bool IsShown() { return Hint() && Hint()->IsVisible(); }

    /// Once the lesson has let the player fire, it shows nothing any more.
    bool IsFiredBy(Vec2 stroke)
    {
        game.application.Finish(Thumb(game.application.ExitToken()).CopyAsync(stroke));
        game.Play(1);
        return !IsShown();
    }

    PlayedGame game;
};

/// What lies in the way of a shot.
const SceneObject* FirstMet(const BallisticTrajectory& flight)
{
    constexpr float step = 0.02f;
    for (float time = 0; time < 10; time += step)
    {
        const Vec3 from = flight.GetPosition(time), way = flight.GetPosition(time + step) - from;
        if (const auto hit = Physics::Current().RayCast(from, way, Length(way))) return &hit->Collider->Object();
    }
    return nullptr;
}

/// Whoever may stand in the first level.
TEST(AimLesson, AcceptsOnlyWhatHits)
{
    for (const char* vehicle : {"Scout", "Wombat"})
    {
        SCOPED_TRACE(vehicle);
        FirstBattle battle(vehicle);
        ASSERT_TRUE(battle.IsShown());
        const GameplayRoster& roster = CampaignWay::Roster();
        const auto& aim = roster.Player()->Resolve<VehicleAimSystem>();
        const PlayerAimReference reference = roster.Player()->Resolve<PlayerAimState>().ReferenceAim().Value();
        for (const auto& [pitch, yaw] : {std::pair(-1, -1), {-1, 1}, {1, -1}, {1, 1}})
        {
            const VehicleAimAngles angles{reference.Angles.Pitch + pitch * reference.AngleTolerance,
                                          reference.Angles.Yaw + yaw * reference.AngleTolerance};
            const SceneObject* met = FirstMet(aim.CreateSolution(angles)->Trajectory);
            EXPECT_TRUE(met && met->GetInParents<GameEntityScope>() == roster.Opponents().front().Get())
                << pitch << " up, " << yaw << " aside: " << (met ? met->Name() : "nothing");
        }
    }
}

/// However slim the screen is, and however his thumb slants.
TEST(AimLesson, LetsACopiedStrokeFire)
{
    for (const auto& [size, slant, tries] : {std::tuple("540x960", 0, 1), {"540x1200", 0, 1}, {"540x960", 10, 4}})
    {
        SCOPED_TRACE(fmt::format("{}, slanted by {}", size, slant));
        FirstBattle battle("Scout", {{"size", size}});
        int tried = 0;
        for (bool hasFired = false; !hasFired && tried < 10; tried++)
        {
            ASSERT_TRUE(battle.IsShown());
            const Vec2 stroke = battle.Hint()->GetViewModel()->Stroke.Value();
            hasFired = battle.IsFiredBy((FromEuler({0, 0, static_cast<float>(slant)}) * Vec3(stroke, 0)).XY());
        }
        EXPECT_LE(tried, tries);
    }
}

} // namespace
