/*
 * Runs the battle's main loop: turns alternate between the player and an opponent until the
 * fighting stops, then the terminal flow says whether there are more. Initialize has to come
 * first, since it makes the subscriptions and starts the camera move that RunBattleAsync waits
 * for. Deaths, settled damage and the timer come in through those subscriptions; they set flags
 * and cancel the turn loop, which unwinds to RunBattleAsync. The inputs member holds who may act,
 * and ApplyInputPhase turns it into switches on the controllers.
 */
#include "game/battle/GameplaySystem.h"

#include "engine/async/Waits.h"
#include "engine/scene/Transform.h"
#include "game/battle/GameplayTurnTimer.h"
#include "game/battle/IBattleSession.h"
#include "game/battle/IOpponentControllers.h"
#include "game/battle/OpponentEntitySetup.h"
#include "game/battle/PresentationAnchor.h"
#include "game/battle/input/IVehicleInputController.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/projectiles/IProjectileInputController.h"

namespace KV
{

namespace
{

constexpr std::string_view InputListenerFailed = "A listener of the battle's inputs failed: {0}";

bool IsActionableOpponent(const Ref<GameEntityScope>& opponent)
{
    if (!IsAlive(opponent)) return false;
    const auto* setup = TryResolve<OpponentEntitySetup>(opponent);
    return setup && setup->CanTakeTurn() && TryResolve<IOpponentTurnController>(opponent);
}

} // namespace

// Keeps references to nearly everything it is given, so those objects have to outlive it. Nothing
// is subscribed before Initialize.
GameplaySystem::GameplaySystem(All<IGameplaySubSystem> subSystems, GameplayRoster& roster, MatchState& matchState,
                               IGameplayCameraController& cameras, const GameConfig& gameConfig,
                               const GameplayFlowConfig& pace, IWindTurnController& wind, PlayerRevival& revival,
                               BattleEffectsSystem& effects, CombatDamageBatch& damage, const BattleRules& rules,
                               IBattleSession& session, GameplayTurnTimer& timer)
    : subSystems(std::move(subSystems)), roster(roster), matchState(matchState), cameras(cameras),
      gameConfig(gameConfig), pace(pace), wind(wind), revival(revival), effects(effects), damage(damage), rules(rules),
      session(session), timer(timer)
{}

void GameplaySystem::Initialize()
{
    ApplyInputPhase({});
    FollowHealth();
    effects.Initialize(roster.Entities());
    subscriptions.push_back(damage.Completed.Subscribe([this] { TryStartTerminalFlow(); }));
    subscriptions.push_back(timer.Expired.Subscribe([this] { OnTurnTimerExpired(); }));
    for (IGameplaySubSystem& subSystem : subSystems)
        subSystem.OnGameplayInitialized(*this);
    // Hangs on lifetime because no caller has come yet; StartGameplayAsync picks the task up
    // later.
    playerCameraPreparation = ShowPlayerAsync(lifetime.GetToken());
}

void GameplaySystem::Dispose()
{
    // Unsubscribed first, so that nothing the following steps set off comes back in here. The
    // steps that may throw are wrapped, so the timer is stopped in any case.
    subscriptions.clear();
    lifetime.Cancel();
    LogErrors([this] { effects.Clear(); }, this);
    LogErrors([this] { CloseInputs(); }, this);
    timer.Stop();
}

void GameplaySystem::FollowHealth()
{
    for (const Ref<GameEntityScope>& entity : roster.Entities())
    {
        const ReadOnly<bool>& isAlive = entity->Resolve<EntityHealth>().IsAlive();
        // An opponent who is dead from the outset counts as defeated too. If several are, the last
        // in roster order stays.
        if (!isAlive.Value() && entity != roster.Player()) lastDefeatedOpponent = entity;
        subscriptions.push_back(
            isAlive.Subscribe([this, entity](bool isAliveNow) { OnEntityAliveChanged(entity, isAliveNow); }));
    }
}

void GameplaySystem::OnEntityAliveChanged(const Ref<GameEntityScope>& entity, bool isAlive)
{
    Transform &root = entity->GetTransform(), &anchor = PresentationAnchorOf(*entity);
    if (isAlive) return cameras.ResumeEntityTargets(root, anchor);

    cameras.FreezeEntityTargets(root, anchor);
    // The context is stored before TryStartTerminalFlow, because RevivePlayerAsync decides by it.
    if (entity == roster.Player())
        playerDeathContext = entity->Resolve<EntityDamageSystem>().LastDeathContext();
    else
        lastDefeatedOpponent = entity;
    // The phase is the same, but applying it again takes the inputs from whoever has just died.
    ApplyInputPhase(inputs);
    TryStartTerminalFlow();
}

/// The dead get no inputs, and nobody does once the fighting is over. Whoever hears of a change may bring about the
/// next one: what stands last holds for all.
void GameplaySystem::ApplyInputPhase(InputPhase next)
{
    inputs = std::move(next);
    // Reads isEnding and the health at each call, and the loop reads the member instead of a copy.
    // If a listener sets another phase inside SetEach, the outer loop therefore goes on with the
    // newer one and doesn't bring back its own. An empty choice matches no entity, so an empty
    // phase closes everything.
    const auto may = [this](const Ref<GameEntityScope>& entity, const Ref<GameEntityScope>& chosen) {
        return entity == chosen && !isEnding && IsAlive(entity);
    };
    for (const Ref<GameEntityScope>& entity : roster.Entities())
    {
        if (auto* vehicle = TryResolve<IVehicleInputController>(entity))
        {
            vehicle->IsActive().SetEach(InputListenerFailed, may(entity, inputs.Combat));
            // Passing the entity as its own choice leaves only the checks for life and for the
            // end. With the player in Movement and OpponentMovement set, a living opponent fails
            // the first test and drives by this one.
            const bool dodges = inputs.OpponentMovement && entity != roster.Player() && may(entity, entity);
            vehicle->IsMovementActive().SetEach(InputListenerFailed, may(entity, inputs.Movement) || dodges);
        }
        if (auto* projectile = TryResolve<IProjectileInputController>(entity))
            projectile->IsActive().SetEach(InputListenerFailed, may(entity, inputs.Projectile));
    }
}

void GameplaySystem::LetPlayerSelectWeapon(bool may)
{
    canSelectPlayerWeapon.SetEach(InputListenerFailed, may);
}

void GameplaySystem::CloseInputs()
{
    LetPlayerSelectWeapon(false);
    ApplyInputPhase({});
}

void GameplaySystem::SetEffectsActive(bool areActive)
{
    LogErrors([&] { effects.SetCombatActive(areActive); }, this);
}

void GameplaySystem::TellAll(const std::function<void(IGameplaySubSystem&)>& tell)
{
    for (IGameplaySubSystem& subSystem : subSystems)
        if (!IsLeft()) LogErrors([&] { tell(subSystem); }, this);
}

void GameplaySystem::PrepareGameplayStart()
{
    if (isPrepared || isStarting || isStarted || isFinished || isEnding || IsLeft()) return;
    isPrepared = true;
    TellAll([](IGameplaySubSystem& subSystem) { subSystem.OnGameplayPreparing(); });
    // A subsystem may have called the preparation off inside its callback; the inputs then stay
    // closed.
    if (!isPrepared || IsLeft()) return;
    ApplyInputPhase({.Movement = roster.Player()});
    LetPlayerSelectWeapon(true);
}

void GameplaySystem::CancelGameplayPreparation()
{
    if (isStarted || IsLeft()) return;
    CloseInputs();
    // The inputs are closed in any case, but the subsystems hear of a cancel only if they were
    // told of a preparation.
    if (!std::exchange(isPrepared, false)) return;
    TellAll([](IGameplaySubSystem& subSystem) { subSystem.OnGameplayPreparationCanceled(); });
}

Task<> GameplaySystem::StartGameplayAsync(Token token)
{
    if (isStarting || isStarted || isFinished) co_return;
    isStarting = true;
    // isStarting falls however the run ends, which allows another try after a refusal. Once
    // isStarted is set, the check above keeps a second run out.
    co_await Finally(RunBattleAsync(token), [this] { isStarting = false; });
}

Task<> GameplaySystem::RunBattleAsync(Token caller)
{
    // A cancelled wait gives no value and a cancelled camera gives false; either way the session
    // hasn't been asked yet.
    const std::optional<bool> isReady = co_await UnlessCancelled(Abandonable(playerCameraPreparation, caller));
    if (!isReady.value_or(false) || IsLeft()) co_return;
    const bool mayBegin = session.TryBegin();
    if (IsLeft()) co_return;
    if (!mayBegin) co_return ApplyInputPhase({});

    // Has to precede the check below, which does nothing while IsBattleActive is false.
    isStarted = true;
    SetEffectsActive(true);
    TryStartTerminalFlow(); // the player may have drowned on the way here
    if (!isEnding && matchState.Evaluate() == MatchOutcome::InProgress) NotifyGameplayStarted();

    const CancellationScope gameplay({lifetime.GetToken(), caller});
    bool goesOn = true;
    // Each pass is one stretch of fighting and its end. If the end began before the first turn,
    // the turn loop returns without one and the terminal flow follows directly; true from it,
    // after ResumeFighting, starts another pass.
    while (goesOn && !isFinished && !gameplay.IsCancelled())
    {
        co_await RunTurnLoopAsync(gameplay.GetToken());
        goesOn = !gameplay.IsCancelled() && isEnding &&
                 (co_await UnlessCancelled(RunTerminalFlowAsync(gameplay.GetToken()))).value_or(false);
    }
}

Task<> GameplaySystem::RunTurnLoopAsync(Token gameplay)
{
    CancellationScope loop({gameplay});
    // Points to a local, so it must be cleared before this method is left. Settle catches a
    // failure until that is done and the inputs are closed; only then is it thrown on.
    turnLoop = &loop;
    const Outcome<> end = co_await Settle(TakeTurnsAsync(loop.GetToken()));
    turnLoop = nullptr;
    CloseInputs();
    if (end.IsFailed()) end.Rethrow();
}

bool GameplaySystem::CanGoOn(const Token& token) const
{
    return !token.IsCancelled() && !isEnding && matchState.Outcome() == MatchOutcome::InProgress;
}

Task<> GameplaySystem::TakeTurnsAsync(Token token)
{
    // Only for the opening turn. After a revival this method runs again with a higher number, and
    // the player goes first.
    if (!rules.PlayerStarts && currentTurn.Number == 0 && !isEnding)
        if (const Ref<GameEntityScope> first = GetNextActionableOpponent()) co_await RunOpponentTurnAsync(first, token);

    while (CanGoOn(token))
    {
        const int turnsBefore = currentTurn.Number;
        const Ref<GameEntityScope> next = co_await RunPlayerTurnAsync(token);
        if (CanGoOn(token)) co_await LetAnOpponentActAsync(next, token);
        // Without this wait the loop could spin within one frame when neither side gets a turn.
        if (currentTurn.Number == turnsBefore) co_await NextFrame(token); // nobody could even begin
    }
}

/// The chosen one, or else the first that can. Who couldn't isn't asked again before the player was.
Task<> GameplaySystem::LetAnOpponentActAsync(Ref<GameEntityScope> chosen, Token token)
{
    std::vector<Ref<GameEntityScope>> refused;
    Ref<GameEntityScope> next = IsActionableOpponent(chosen) ? chosen : GetNextActionableOpponent();
    // False means that the opponent didn't get to act. Each refusal is left out of the next
    // search, so the loop runs out of candidates at the latest when all have refused.
    while (next && !co_await RunOpponentTurnAsync(next, token))
    {
        if (!CanGoOn(token)) co_return;
        refused.push_back(next);
        next = GetNextActionableOpponent(refused);
    }
    if (!next) co_await ShowPlayerAsync(token);
}

// Goes round the roster from where the last search stopped. With three opponents and
// nextOpponentIndex 2 it tries 2, 0, 1; if 0 is taken, the next search begins at 1. A search that
// finds nobody leaves the index alone, and an empty roster never reaches the modulo.
Ref<GameEntityScope> GameplaySystem::GetNextActionableOpponent(const std::vector<Ref<GameEntityScope>>& refused)
{
    const auto& opponents = roster.Opponents();
    for (std::size_t i = 0; i < opponents.size(); i++)
    {
        const std::size_t index = (nextOpponentIndex + i) % opponents.size();
        if (!IsActionableOpponent(opponents[index]) || Contains(refused, opponents[index])) continue;
        nextOpponentIndex = (index + 1) % opponents.size();
        return opponents[index];
    }
    return {};
}

} // namespace KV
