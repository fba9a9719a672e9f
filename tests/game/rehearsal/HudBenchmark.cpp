/*
 * Measures parts of a battle's work with Google Benchmark: redrawing the HUD, opening and sealing
 * an effect, judging a hit, and a frame with flying icons. The battle cases first play a real game
 * up to the player's turn; all setup stays before the timed loop.
 */
#include "engine/data/Assets.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/hud/GameplayScreen.h"
#include "game/hud/items/ItemFlowAnimation.h"
#include "game/rehearsal/CampaignWay.h"
#include "tests/game/app/PlayedGame.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

/// The moment at which the player may aim.
struct PlayersTurn
{
    PlayersTurn()
    {
        game.BeginAndLoad();
        game.StartBattle();
        const auto hud = game.WaitFor<GameplayScreen>();
        // The controls may still be appearing when they are first reported, so two more seconds
        // let the screen settle.
        while (!hud->ShowAimControls.Value())
            game.Play(0.1);
        game.Play(2);
    }

    // Resolves from the roster of the running battle, so a PlayersTurn must be alive.
    template <class T>
    static T& OfPlayer()
    {
        return CampaignWay::Roster().Player()->Resolve<T>();
    }

    PlayedGame game;
};

/// The whole screen, arranged anew where it has to be. `isAiming`: both rulers move.
void HudOfAFrame(benchmark::State& state, bool isAiming)
{
    const PlayersTurn turn;
    auto& aim = PlayersTurn::OfPlayer<PlayerAimState>();
    if (isAiming) aim.BeginPreview();
    const HeapCount heap(state);
    for (float angle = 0; auto _ : state)
    {
        // Braces evaluate from left to right, so both rulers use the angle already advanced: 31.5
        // gives 31.5 and 1.5.
        if (isAiming) aim.Update({{std::fmod(angle += 0.7f, 45.f), std::fmod(angle, 30.f)}});
        Application::Current().Redraw();
    }
}

BENCHMARK_CAPTURE(HudOfAFrame, AtRest, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(HudOfAFrame, WhileAFingerAims, true)->Unit(benchmark::kMicrosecond);

/// Such as a fire begins fifty a second. Nobody praises it.
void ActionThatEarnsNothing(benchmark::State& state)
{
    const PlayersTurn turn;
    auto& actions = PlayersTurn::OfPlayer<CombatActionTracker>();
    const CombatActor player{CampaignWay::Roster().Player()->InstanceId(), true};
    const CombatActionId shot = actions.Begin(player).ActionId();
    const HeapCount heap(state);
    // All effects hang on the one shot begun above, and each is sealed before the next begins.
    for (auto _ : state)
        actions.Seal(actions.BeginEffect(player, shot));
}

BENCHMARK(ActionThatEarnsNothing);

/// Through detection and all rules.
void HitThatIsJudged(benchmark::State& state)
{
    const PlayersTurn turn;
    auto& actions = PlayersTurn::OfPlayer<CombatActionTracker>();
    const CombatActor player{CampaignWay::Roster().Player()->InstanceId(), true};
    const CombatActionContext hit = actions.Begin(player).DeriveProjectile(2);
    const EntityDamageOutcome outcome{.Context = hit, .Target = {1, false}, .Damage = {.RequestedDamage = 1}};
    // The same outcome is recorded again and again on one projectile's context.
    for (auto _ : state)
        hit.TryRecord(outcome);
}

BENCHMARK(HitThatIsJudged);

/// Compare the two.
void FrameWithFlyingIcons(benchmark::State& state)
{
    PlayedGame game;
    game.BeginAndLoad();
    game.Play(3);
    auto& frame = PlayedGame::Get<UIFrame>();
    SceneObject& tile = frame.GetScene().Create("Tile", frame.Object());
    tile.Add<RectTransform>();
    auto& flight = tile.Add<ItemFlowAnimation>();
    flight.itemPrefab = Assets::Current().Load<FlowItem>("UI/Items/FlowItem");
    // So long that no icon arrives during the measurement and their number stays the same.
    flight.flowDuration = 1e6f;
    const auto request = std::make_shared<ItemFlowAnimationRequest>(
        PlayedGame::Get<FlowTargetRegistry>(),
        ItemFlow{.Data = {static_cast<int>(state.range(0)), nullptr}, .Target = "SoftCurrency"});
    request->Play(flight);
    game.Play(2);
    for (auto _ : state)
        game.application.Step(1.0 / 60);
}

// With 0 icons the same frame is measured as a baseline; the difference to 36 is what the icons
// cost.
BENCHMARK(FrameWithFlyingIcons)->Arg(0)->Arg(36)->Unit(benchmark::kMicrosecond);

} // namespace
