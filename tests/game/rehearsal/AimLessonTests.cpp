#include "engine/render/particles/LineRenderer.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/battle/aim/PlayerTrajectoryPreviewView.h"
#include "game/combat/entities/EntityHealth.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/levels/opponents/OpponentPoolConfig.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/Stroke.h"
#include "game/rehearsal/Thumb.h"
#include "game/tutorials/lessons/AimTutorial.h"
#include "tests/game/app/PlayedGame.h"
#include "tests/support/Author.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// A newcomer's first battle, when the hand shows him a stroke.
class FirstBattle
{
public:
    /// With `tolerance` degrees the first aim is near enough.
    explicit FirstBattle(std::string_view opponent, Settings settings = {}, std::optional<float> tolerance = {})
        : game(std::move(settings))
    {
        game.IsNewcomer = true;
        game.Begin();
        if (tolerance)
            Author(*Assets::Current().Load<AimTutorial>("Tutorials/AimTutorial"), "angleTolerance", *tolerance);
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

/// Whoever may stand in the first level, and however badly the arc was copied.
TEST(AimLesson, AcceptsOnlyWhatHits)
{
    constexpr Vec2 left{-0.9f, 0}, rightAndUp{0.9f, 0.9f};
    for (const auto& [vehicle, slip] :
         {std::pair("Scout", left), {"Scout", rightAndUp}, {"Wombat", left}, {"Wombat", rightAndUp}})
    {
        SCOPED_TRACE(fmt::format("{}, {}", vehicle, slip.x));
        FirstBattle battle(vehicle);
        ASSERT_TRUE(battle.IsShown());
        const auto& shooting = battle.game.Get<ShootingConfig>();
        const GameplayRoster& roster = CampaignWay::Roster();
        const Vec2 off = slip * roster.Player()->Resolve<PlayerAimState>().ReferenceAim().Value().AngleTolerance;
        const Vec2 stroke = battle.Hint()->GetViewModel()->Stroke.Value();
        ASSERT_TRUE(battle.IsFiredBy(stroke + off / Vec2(shooting.YawSensitivity, shooting.PitchSensitivity)));
        battle.game.Play(3);
        const auto& health = roster.Opponents().front()->Resolve<EntityHealth>();
        EXPECT_LT(health.CurrentHealth().Value(), health.MaxHealth().Value());
    }
}

/// However slim the screen is, and however his thumb slants: within ten seconds.
TEST(AimLesson, LetsACopiedStrokeFire)
{
    for (const auto& [size, slant, tries] : {std::tuple("540x960", 0, 1), {"540x1200", 0, 1}, {"540x960", 45, 4}})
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

/// They never fire, but whoever then waits for the green line needn't aim as well.
TEST(AimLesson, GivesMoreRoomAfterFlicks)
{
    FirstBattle battle("Scout");
    const Vec2 stroke = battle.Hint()->GetViewModel()->Stroke.Value(), slanted(stroke.y / 2, stroke.y);
    for (int i = 0; i < 3; i++)
    {
        const Vec2 from(0.6f, 0.4f), to = from + stroke;
        battle.game.application.Finish(DrawAsync({.From = from, .To = to, .Duration = 0.15f, .Lift = 0.2f}));
        battle.game.Play(0.5);
        ASSERT_TRUE(battle.IsShown());
    }
    EXPECT_TRUE(battle.IsFiredBy(slanted));
}

/// Whoever aims well within a blink mustn't let go before the shot is ready.
TEST(AimLesson, IsGreenWhenLettingGoFires)
{
    FirstBattle battle("Scout", {}, 90);
    ASSERT_TRUE(battle.IsShown());
    const auto& arcs = CampaignWay::Roster().Player()->Resolve<PlayerTrajectoryPreviewView>().GetTransform();
    const auto* line = arcs.Find("Current")->Get<LineRenderer>();
    const Vec2 place(0.6f, 0.45f);
    SendTouch(TouchEvent::Kind::Down, place);
    for (int i = 0; i < 120 && line->Colors.Evaluate(0) != Color(0, 1, 0, 1); i++)
        battle.game.Play(1.0 / 60);
    SendTouch(TouchEvent::Kind::Up, place);
    battle.game.Play(1);
    EXPECT_FALSE(battle.IsShown()) << "it was refused";
}

} // namespace
