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

    /// Another finger may have come to the screen before, and leave after it.
    bool IsFiredBy(const Stroke& stroke, bool hasCompany = false)
    {
        constexpr Vec2 edge(0.2f, 0.3f);
        if (hasCompany) SendTouch(TouchEvent::Kind::Down, edge, 1);
        for (const Task<> drawing = DrawAsync(stroke); !drawing.IsDone();)
            game.Play(game.Frame);
        if (hasCompany) SendTouch(TouchEvent::Kind::Up, edge, 1);
        game.Play(0.5);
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
        ASSERT_FALSE(battle.IsFiredBy({.From = from, .To = to, .Duration = 0.15f, .Lift = 0.2f}));
    }
    EXPECT_TRUE(battle.IsFiredBy(slanted));
}

/// Whoever only touches mustn't switch it off, but nobody who could fire stays there for good, and who slides gets on.
TEST(AimLesson, IsLearntByAiming)
{
    constexpr Vec2 place(0.6f, 0.45f), up(0, 0.125f), slip(12 / 540.f, 0); // 12 pixels
    constexpr int most = 12;
    for (const double frame : {1 / 60.0, 1 / 12.0})
        for (const auto& [habit, stroke, hasCompany, refused] :
             {std::tuple("taps", Stroke{place, place, 0, 0.05f}, false, most),
              {"presses", {place, place, 0, 0.8f}, false, 9},
              {"slips", {place, place + slip, 0.2f, 0.8f}, false, 9},
              {"slides a quarter of the way", {place, place + up / 4.f, 0.9f, 1.4f}, false, 2},
              {"slides as far in a blink", {place, place + up / 4.f, 0.1f, 0.8f}, false, 3},
              {"has another finger on the screen", {place, place + up, 0.9f, 1.4f}, true, 9}})
        {
            SCOPED_TRACE(fmt::format("{}, {:.0f} frames", habit, 1 / frame));
            FirstBattle battle("Scout");
            battle.game.Frame = frame;
            int count = 0;
            while (count < most && !battle.IsFiredBy(stroke, hasCompany))
                count++;
            EXPECT_EQ(count, refused);
            if (count == most) EXPECT_TRUE(battle.IsFiredBy(battle.Hint()->GetViewModel()->Stroke.Value()));
        }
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
