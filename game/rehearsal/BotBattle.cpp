/*
 * Plays whole battles with a bot in the player's place and reports the outcome, the figures of
 * both sides, the faults and the toasts. PlayBotBattleAsync sets a battle up from a plan and
 * PlayDuelAsync from a found match; both hand their registrations to PlayUnwatchedAsync, which
 * loads the level, runs the gameplay under a referee and collects the report. Level, clock and
 * services are shared by the whole program, so battles have to run one after another, and each
 * load first leaves the level before it.
 */
#include "game/rehearsal/BotBattle.h"

#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/ui/UIFrame.h"
#include "game/battle/BattleRules.h"
#include "game/battle/IBattleSession.h"
#include "game/common/WireboxProvider.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/adverts/DummyAdsService.h"
#include "game/hud/toasts/GameplayToastPresenter.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/LevelLoadFlow.h"
#include "game/levels/LevelScope.h"
#include "game/levels/OpponentEntityFactory.h"
#include "game/levels/analytics/ILevelAnalyticsReporter.h"
#include "game/levels/analytics/LevelAnalyticsTracker.h"
#include "game/levels/opponents/OpponentEntitySetupFactory.h"
#include "game/meta/vehicles/PlayerVehiclesConfig.h"
#include "game/pvp/battle/PvpBattleParticipants.h"
#include "game/pvp/battle/PvpBattleSession.h"
#include "game/pvp/battle/PvpLevelMode.h"
#include "game/pvp/matchmaking/PvpMatchmaker.h"
#include "game/shop/purchases/UnavailableIapBackend.h"
#include "game/tutorials/TutorialsConfig.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr int MaxTurns = 100;       // of a battle that has no limit by itself
constexpr double SettlingTime = 20; // seconds for what still flies and burns after the end
constexpr double LoadingTime = 1; // seconds from the vehicles to the first turn: light takes some of them when it is on

// Draws both sides of a planned battle. The player is drawn once, in the constructor, and the
// opponents anew at each call of CreateOpponentSetups. The plan is held by reference and has to
// outlive this object.
class BotParticipants : public Living, public IBattleParticipants
{
public:
    BotParticipants(const BotBattlePlan& plan, const OpponentEntitySetupFactory& factory,
                    const OpponentProgressionProvider& progression, const VehicleFuelConfig& fuel)
        : plan(plan), factory(factory), profile(progression.Resolve(plan.Stage))
    {
        const OpponentEntitySetup drawn = Draw(plan.Player, plan.PlayerBuild);
        const auto vehicle = std::dynamic_pointer_cast<VehicleConfig>(drawn.EntityConfig);
        // The player is drawn like an opponent and then turned into a player's setup. Fuel seconds
        // that come with the draw win; only without them is the vehicle's own fuel converted.
        player = {vehicle->Id(),
                  vehicle,
                  drawn.Stats.MaxHealth,
                  drawn.FuelSeconds.value_or(fuel.ToSeconds(vehicle->Fuel)),
                  OpponentEntityFactory::ArmamentOf(drawn),
                  drawn.CombatPower};
    }

    PlayerVehicleSetup CreatePlayerSetup() override { return player; }

    std::vector<OpponentEntitySetup> CreateOpponentSetups() override
    {
        std::vector<OpponentEntitySetup> opponents;
        for (const auto& difficulty : plan.Opponents)
            opponents.push_back(Draw(difficulty, plan.OpponentBuild));
        return opponents;
    }

private:
    OpponentEntitySetup Draw(const std::shared_ptr<BotDifficultyConfig>& difficulty,
                             const VehicleBuildPointer& build) const
    {
        const OpponentEntitySetup drawn = factory.Create(OpponentPoolConfig(), difficulty, difficulty->Name(), profile);
        // A given build replaces what was drawn, but the name and avatar of the first draw are
        // kept. That is why the first draw is made in either case.
        return build ? factory.Create(*build, difficulty, drawn.Name, drawn.Avatar) : drawn;
    }

    const BotBattlePlan& plan;
    const OpponentEntitySetupFactory& factory;
    const OpponentProgressionProfile profile;
    PlayerVehicleSetup player;
};

/// Nobody's progress depends on it.
class NoSession : public IBattleSession
{
public:
    bool TryBegin() override { return true; }

    void Complete(MatchOutcome, MatchEndReason) override {}
};

/// What a battle's books say, which analytics get.
class BotReporter : public ILevelAnalyticsReporter
{
public:
    int Reports = 0;
    // Stays InProgress until a result is reported, which is what the report shows for a battle
    // that was broken off before.
    MatchOutcome Outcome = MatchOutcome::InProgress;
    BattleAnalyticsData Books;

    void TrackStarted(const std::string&) override {}

    void TrackCompleted(float, const BattleAnalyticsData& battle, const std::string&) override
    {
        Keep(battle, MatchOutcome::PlayerWon);
    }

    void TrackFailed(float, GameFailReason, const BattleAnalyticsData& battle, const std::string&) override
    {
        // Every failure counts as a loss, whatever its reason.
        Keep(battle, MatchOutcome::PlayerLost);
    }

private:
    void Keep(const BattleAnalyticsData& battle, MatchOutcome outcome)
    {
        // A second report overwrites the first, so the count is what reveals it to CheckBooks.
        Reports++;
        Outcome = outcome;
        Books = battle;
    }
};

// Compares what analytics were told with what the referee counted for itself. It makes sense only
// after the battle has run to its end, since the report comes with the result.
void CheckBooks(const BotReporter& reporter, BotReferee& referee)
{
    // Adds up the shots of all weapons of a side: 3 with one and 2 with another make 5.
    const auto shots = [](const BattleParticipantAnalyticsData& side) {
        int sum = 0;
        for (const BattleWeaponAnalyticsData& weapon : side.Weapons)
            sum += weapon.Shots;
        return sum;
    };
    referee.Require(reporter.Reports == 1, "the battle wasn't reported once");
    referee.Require(shots(reporter.Books.Player) == referee.Player().Shots, "the player's shots are in no book");
    // The books have a single entry for an opponent, so the comparison is made only in a battle
    // against one.
    if (reporter.Books.OpponentCount == 1 && reporter.Books.Opponent)
        referee.Require(shots(*reporter.Books.Opponent) == referee.Opponents().Shots,
                        "an opponent's shots are in no book");
}

// The level mode of a battle without spectators. It passes the caller's registrations on to the
// level, adds the reporter, and afterwards holds the toast counts. PlayUnwatchedAsync keeps it
// alive to the end, as the banner's callback writes into it.
class UnwatchedMode : public ILevelMode
{
public:
    explicit UnwatchedMode(Scope::Install install) : install(std::move(install)) {}

    LevelModeType Type() const override { return LevelModeType::Mission; }

    void ConfigureLevel(Builder& level) override
    {
        install(level);
        // Belongs to the level and not to the battle, because PlayUnwatchedAsync asks the level
        // for it once the gameplay is over.
        level.Add<BotReporter>().As<ILevelAnalyticsReporter>();
    }

    void ConfigureGameplay(Builder& battle) override
    {
        // The loading time counts from here. Until this has run, begin is empty and MayBegin must
        // not be asked.
        begin.emplace(LoadingTime, Time::Scaled);
        InstallLevelAnalytics(battle);
        // The presenter can be fetched only from a finished scope, so the subscription waits for
        // OnBuilt.
        battle.OnBuilt([this](Scope& scope) {
            const auto& banner = scope.Get<GameplayToastPresenter>().Banner();
            // Counts by the entry of the title, so a banner shown three times with the same title
            // gives one key with 3.
            praise = banner->ShowStarted.Subscribe([this, banner] { Toasts[banner->Title.Value().Entry]++; });
        });
    }

    bool MayBegin() const { return begin->HasCome(); }

    std::map<std::string, int> Toasts;

private:
    Scope::Install install;
    std::optional<Moment> begin;
    Subscription praise;
};

Task<> LeaveLevelAsync()
{
    const auto& flow = *WireboxProvider::Resolve<LevelLoadFlow>();
    // A flow that is still busy has to finish first, or the unloading would get in its way.
    co_await WaitUntil([&flow] { return !flow.IsBusy(); });
    co_await WireboxProvider::Resolve<UIFrame>()->HideAll();
    co_await WireboxProvider::Resolve<LevelLoader>()->TryUnloadCurrentLevelAsync();
}

// Leaves the present level, loads the new one and returns its services once the mode lets the
// battle begin. The parameters are taken by value because they are needed after the first wait,
// when the caller's own may be gone.
Task<Ref<Scope>> LoadAsync(UnwatchedBattle battle, std::shared_ptr<UnwatchedMode> mode)
{
    auto& loader = *WireboxProvider::Resolve<LevelLoader>();
    co_await LeaveLevelAsync();
    if (!co_await loader.TryLoadLevelAsync({battle.Level, battle.Wind, mode}))
        throw InvalidOperationError(fmt::format("There can't be a battle in {}.", battle.Level->Id()));
    co_await WaitUntil([mode] { return mode->MayBegin(); });
    co_return SceneUtils::TryGetRootComponent<LevelScope>(loader.GetScene())->Services();
}

} // namespace

// Besides registering the two services, this empties lists in the loaded configs, so no tutorial
// and no movement restriction comes from them.
void InstallNoPartners(Builder& builder)
{
    builder.Add<DummyAdsService>().As<IAdsService>();
    builder.Add<UnavailableIapBackend>().As<IIapBackend>();
    Assets::Current().Load<TutorialsConfig>("Configs/Tutorials")->Tutorials.clear();
    Assets::Current().Load<GameConfig>("Configs/Game")->MovementAvailabilityRestrictions.clear();
}

Task<BotBattleReport> PlayUnwatchedAsync(UnwatchedBattle battle, BotReferee::Listener listener)
{
    const auto mode = std::make_shared<UnwatchedMode>(battle.Install);
    const Ref<Scope> level = co_await LoadAsync(battle, mode);
    auto& entryPoint = level->Get<LevelEntryPoint>();
    BotReferee referee(entryPoint.Roster(), level->Get<CombatActionTracker>(), level->Get<GameCamera>(), battle.Habit,
                       std::move(listener));
    // Not called below, but held until the return so that the player's side has its bot for the
    // whole battle.
    const auto player = std::make_shared<PlayerBot>(entryPoint.Roster(), battle.Player, battle.Habit);

    const double start = Clock::Current().Now();
    CancellationScope lifetime;
    // Rules with a round limit bring the battle to an end by themselves. Without one, the loop
    // goes on through turn 100 and stops when the referee counts 101.
    const bool mayLast = level->Get<BattleRules>().HasRoundLimit();
    const Task<> run = entryPoint.RunGameplayAsync(lifetime.GetToken());
    while (!run.IsDone() && (mayLast || referee.Turns() <= MaxTurns))
    {
        // Waits for the late end of the frame, so the referee sees what the frame's updates have
        // left behind.
        co_await Reach(Phase::PostLateUpdate);
        referee.LookAround();
    }
    // Taken before the settling below, so a battle of 90 seconds is reported as 90 even if fires
    // burn for another 10.
    BotBattleReport report{.Outcome = level->Get<BotReporter>().Outcome, .Seconds = Clock::Current().Now() - start};
    if (run.IsDone())
        CheckBooks(level->Get<BotReporter>(), referee);
    else
        referee.Require(false, fmt::format("no end after {} turns, {} and {} hits", MaxTurns, referee.Player().Hits,
                                           referee.Opponents().Hits));
    // Waits until everything has come to rest, at most for SettlingTime. A battle that was broken
    // off doesn't wait at all, since its run isn't done.
    for (const double end = Clock::Current().Now() + SettlingTime;
         !referee.HasSettled() && Clock::Current().Now() < end && run.IsDone();)
        co_await NextFrame();
    // Has to come before the faults are copied, or those found at the conclusion would be missing
    // from the report.
    referee.Conclude();
    report.Player = referee.Player();
    report.Opponents = referee.Opponents();
    report.Faults = referee.Faults();
    report.Toasts = mode->Toasts;
    co_return report;
}

Task<BotBattleReport> PlayBotBattleAsync(BotBattlePlan plan, BotReferee::Listener listener)
{
    // The plan is captured by value: the level is configured later, when this function has already
    // returned.
    const auto install = [plan](Builder& level) {
        level.Use(auto(plan));
        level.Use(BattleRules{
            .PlayerStarts = plan.PlayerStarts, .ReviveEnabled = false, .TurnDurationSeconds = plan.TurnSeconds});
        level.Add<BotParticipants>().As<IBattleParticipants>();
        level.Add<NoSession>().As<IBattleSession>();
    };
    // Settings of this battle's own, so that clearing the restrictions leaves the shared
    // WindConfig as it is.
    const auto wind = std::make_shared<EffectiveWindSettings>(*WireboxProvider::Resolve<WindConfig>());
    wind->ActivityRestrictions.clear(); // newcomers have none
    return PlayUnwatchedAsync({plan.Level, wind, plan.Player, install, plan.Habit}, std::move(listener));
}

Task<BotBattleReport> PlaySeededBattleAsync(std::uint64_t seed, std::function<BotBattlePlan()> draw,
                                            BotReferee::Listener listener)
{
    co_await LeaveLevelAsync(); // who is still there would draw, too
    Random random(seed);
    // Current before draw is called, so the plan comes from the seed as well as the battle. It is
    // declared after random and thus goes first, before the generator it refers to.
    const Subscription chance = Random::MakeCurrent(random);
    // Awaited here instead of handing the task on, because random and chance must live until the
    // battle is over.
    co_return co_await PlayBotBattleAsync(draw(), std::move(listener));
}

Task<BotDuel> PlayDuelAsync(std::shared_ptr<BotDifficultyConfig> player, BotReferee::Listener listener)
{
    const std::string vehicle = WireboxProvider::Resolve<PlayerVehicleDataManager>()->Current().Value().Id;
    WireboxProvider::Resolve<PvpService>()->TrySelectVehicle(vehicle);
    // The vehicle may still be under repair, for instance after an earlier duel. The clock jumps
    // over the remaining time instead of waiting for it.
    Clock::Current().Skip(WireboxProvider::Resolve<PvpDataManager>()->GetRepairRemaining(vehicle).count());
    auto& matchmaker = *WireboxProvider::Resolve<PvpMatchmaker>();
    const PvpMatchPointer match = co_await matchmaker.FindMatchAsync(vehicle, {});
    // Thrown before a level is loaded, so the present one stays.
    if (!match) throw InvalidOperationError("Nobody was found for a duel.");

    const auto install = [match](Builder& level) {
        level.Use(auto(*match));
        level.Use(PvpLevelMode::RulesOf(*WireboxProvider::Resolve<PvpConfig>(), *match));
        level.Add<PvpBattleParticipants>().As<IBattleParticipants>();
        level.Add<PvpBattleSession>().As<IBattleSession>();
    };
    const ResolvedLevelSetup arena = matchmaker.CreateLevelSetup(match);
    // Level and wind come from the match, not from a plan, and the habit keeps its default. The
    // match is returned beside the report so the caller can see who was met.
    co_return {match, co_await PlayUnwatchedAsync({arena.LevelConfig, arena.WindSettings, player, install},
                                                  std::move(listener))};
}

} // namespace KV
