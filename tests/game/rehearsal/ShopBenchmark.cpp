/*
 * Measures what orders, the open shop and the books of a battle cost in time and, for some, on the
 * heap. Each benchmark first builds a game or a smaller career, brings it to the state in question
 * and then repeats one step in the timed loop. Battle extends StartedBattle with a ledger and a
 * collector of its own, so that hits can be recorded without those that the running game uses.
 */
#include "game/campaign/MissionLevelAnalyticsReporter.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelScope.h"
#include "game/levels/analytics/BattleAnalyticsCollector.h"
#include "game/levels/analytics/GameAnalyticsMetaInfoProvider.h"
#include "game/meta/cards/ProjectileCardsDataManager.h"
#include "game/meta/cards/ProjectileCardsRules.h"
#include "game/meta/profile/PlayerProfileDataManager.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/upgrades/ProjectileUpgradeEligibility.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"
#include "game/shop/purchases/PurchaseFulfillment.h"
#include "game/shop/screen/OpenShopCommand.h"
#include "tests/game/app/PlayedGame.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

/// Diamonds in the purse, order in the journal, state on its way to the disk, and everybody told.
void GrantAnOrder(benchmark::State& state)
{
    PlayedGame game;
    game.BeginAndLoad();
    auto& fulfillment = PlayedGame::Get<PurchaseFulfillment>();
    const auto product = PlayedGame::Get<IapProductsConfig>().Find("hard_small");
    // Each round takes the next number, 0, 1, 2 and so on, so that it grants a new order and does
    // not repeat an old one.
    for (int order = 0; auto _ : state)
        benchmark::DoNotOptimize(fulfillment.Apply(*product, std::to_string(order++), false, "benchmark"));
}

// With a fixed count each run leaves the same 300 orders behind, so the figures stay comparable
// even if the cost grows with them.
BENCHMARK(GrantAnOrder)->Iterations(300)->Unit(benchmark::kMicrosecond);

/// The loop that looks after orders, with none open, and the frame around it.
void QuietRoundOfTheStore(benchmark::State& state)
{
    Application application;
    const RehearsalStage stage;
    const CareerGame game;
    // Lets 10 seconds pass in 100 steps, so that the work of the start is not timed.
    for (int i = 0; i < 100; i++)
        application.Step(0.1);
    for (auto _ : state)
        application.Step(5);
}

BENCHMARK(QuietRoundOfTheStore)->Iterations(1000)->Unit(benchmark::kMicrosecond);

void FrameOfTheShop(benchmark::State& state)
{
    PlayedGame game;
    game.BeginAndLoad();
    game.application.Finish(PlayedGame::Get<CommandsFactory>().Create<OpenShopCommand>()->ExecuteAsync());
    game.Play(3);
    // Made after the shop has opened and 3 seconds have passed, so that it counts the frames and
    // not the loading.
    const HeapCount heap(state);
    for (auto _ : state)
        game.application.Step(1.0 / 60);
}

BENCHMARK(FrameOfTheShop)->Unit(benchmark::kMicrosecond);

struct StartedBattle
{
    StartedBattle()
    {
        game.BeginAndLoad();
        game.StartBattle();
    }

    PlayedGame game;
};

// Its members need a level that is already running. The base class is built before them, and so
// the battle has started when their initialisers ask for the roster and the level's services.
struct Battle : StartedBattle
{
    template <class T>
    static T& Get()
    {
        return PlayedGame::Get<T>();
    }

    static Scope& Level()
    {
        return SceneUtils::TryGetRootComponent<LevelScope>(Get<LevelLoader>().GetScene())->Services();
    }

    std::shared_ptr<CombatActionTracker> ledger = std::make_shared<CombatActionTracker>(); // nobody else listens
    // Must come after the ledger, which it dereferences here: members are built in the order in
    // which they are declared.
    std::shared_ptr<BattleAnalyticsCollector> books = std::make_shared<BattleAnalyticsCollector>(
        CampaignWay::Roster(), *ledger, Level().Get<IBattleParticipants>(), Get<MetaProgressionConfigProvider>(),
        Get<PlayerProfileDataManager>(), Get<PlayerProgressionDataManager>(), Get<PlayerVehicleDataManager>(),
        Get<PlayerProjectileDataManager>(), Get<ProjectileUpgradeEligibility>(), Get<ProjectileCardsRules>(),
        Get<ProjectileCardsDataManager>());
};

/// A hit as the ledger takes it, without and with the collector.
void HitInTheBooks(benchmark::State& state)
{
    const Battle battle;
    // The collector exists in both runs, but with 0 it is not told of a start.
    if (state.range(0) == 1) battle.books->OnGameplayStarted();
    const CombatActionContext shot = battle.ledger->Begin(CombatActor::FromEntity(CampaignWay::Roster().Player()));
    const EntityDamageOutcome hit{
        .Context = shot, .Target = {1, false}, .Damage = {.RequestedDamage = 3, .AppliedDamage = 2}};
    const HeapCount heap(state);
    for (auto _ : state)
        battle.ledger->TryRecord(shot, hit);
}

BENCHMARK(HitInTheBooks)->Arg(0)->Arg(1);

/// From the record of a battle to the line in the publisher's file.
void ReportOfABattle(benchmark::State& state)
{
    const Battle battle;
    battle.books->OnGameplayStarted();
    const auto reporter = Battle::Level().Create<MissionLevelAnalyticsReporter>();
    const auto& player = Battle::Get<GameAnalyticsMetaInfoProvider>();
    // Taken once, outside the loop, so that the report alone is timed and each round sends the
    // same record.
    const BattleAnalyticsData& record = battle.books->Freeze();
    for (auto _ : state)
        reporter->TrackCompleted(60, record, player.MetaInfo());
}

BENCHMARK(ReportOfABattle)->Unit(benchmark::kMicrosecond);

} // namespace
