/*
 * Plays a scripted battle frame by frame. Begin builds the level, the barrels, the entities and
 * the battle scope in that order; Advance then does what is due, starts the gameplay and steps the
 * application until it returns false; End takes all of it down, the battle first and the level
 * last. Script events come in by two ways, by the clock in Advance and by moments in Reach, and
 * both lead to Do. What Do decides flows back through isLeft and the caller's token, with which
 * the gameplay was started.
 */
#include "game/rehearsal/Rehearsal.h"

#include "engine/async/Combine.h"
#include "engine/async/FrameLoop.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/data/Values.h"
#include "engine/host/Application.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "game/battle/GameplaySystem.h"
#include "game/battle/InstallBattle.h"
#include "game/battle/OpponentEntitySetup.h"
#include "game/battle/VehicleSpawnPose.h"
#include "game/battle/aim/PlayerAimInputSystem.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/battle/input/BaseProjectileInputController.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/combat/hazards/ExplosiveDetonationQueue.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/shots/Armament.h"
#include "game/core/GameConfig.h"
#include "game/core/save/PersistenceManager.h"
#include "game/hud/GameplayScreen.h"
#include "game/hud/battle/InstallBattleHud.h"
#include "game/levels/bots/BotDifficultyConfig.h"
#include "game/meta/projectiles/PlayerAmmoConfig.h"
#include "game/rehearsal/Actors.h"
#include "game/rehearsal/RehearsalLevel.h"
#include "game/rehearsal/ScriptedEffect.h"
#include "game/rehearsal/VehicleRequest.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr float Fuel = 10; // seconds

/// The game's first shell, with an end of its own for each vehicle.
std::shared_ptr<ProjectileConfig> MakeShell()
{
    // The asset is copied into a config of our own, so that the new TerminalEffect does not end up
    // in the loaded one. The effect is set after the copy, which could otherwise overwrite it.
    auto shell = std::make_shared<ProjectileConfig>("Shell");
    const auto model = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/Shell");
    CopyValue(TypeOf<ProjectileConfig>(), model.get(), shell.get());
    auto end = std::make_shared<ScriptedEffectConfig>();
    end->Blast = ResourceReference<PoolableParticles>("Projectiles/Blast");
    shell->TerminalEffect = std::move(end);
    return shell;
}

/// Besides that one it carries all that the script names.
ArmamentSetup MakeArmament(const BattleScript& script)
{
    // The loop below runs over the kinds of ammo and not over the turns, so a weapon named by
    // several turns is added once. Turns that name A, B and A give the shell, then A and B in the
    // order of the ammo config. A name that no kind has adds nothing.
    std::vector<ArmamentEntryPointer> entries{std::make_shared<const ArmamentEntry>(MakeShell())};
    for (const auto& kind : Assets::Current().Load<PlayerAmmoConfig>("Configs/PlayerAmmo")->Configs)
        if (std::ranges::count(script.Turns, kind->SharedConfig->Id(), &ScriptedTurn::Weapon) > 0)
            entries.push_back(std::make_shared<const ArmamentEntry>(kind->SharedConfig, kind->BaseDamage));
    return ArmamentSetup(std::move(entries));
}

/// The player looks along z at all opponents, who stand beside each other and look back.
EntitySpawnPose PoseOf(int index)
{
    // Index 0 is the player, who stands at the default pose. Opponents 1, 2 and 3 get x = -8, 0
    // and 8, all at z = 30, and the half turn about the up axis makes them face back.
    if (index == 0) return {};
    return {{static_cast<float>(index - 1) * 8 - 8, 0, 30}, AngleAxis(180, Axis::Up)};
}

} // namespace

// There is one counter for each value up to Finished, so Finished has to stay the last moment of
// the enum, or Reach would index past the end. The roster is empty until Begin fills it.
Rehearsal::Rehearsal(BattleScript given)
    : script(std::move(given)), momentsReached(static_cast<std::size_t>(BattleMoment::Finished) + 1), roster({}, {})
{}

// Stands here because the header merely declares GameplayScreen and RehearsalLevel, while here
// they are complete.
Rehearsal::~Rehearsal() = default;

// Needs the level that Begin adds, so it must not be called earlier.
Scope& Rehearsal::Level() const
{
    return level->Services();
}

// DisposeBattle does not reset the reference. This test and the others like it rely on a Ref
// reading as null once its scope has gone.
GameplaySystem* Rehearsal::Battle() const
{
    return battle ? &battle->Get<GameplaySystem>() : nullptr;
}

// Measured on the unscaled clock, so slowed or halted game time does not shift the script.
double Rehearsal::Now() const
{
    return Clock::Current().UnscaledNow() - beginning;
}

// A null reference is looked up as id 0, which gives "Nobody" unless an entity has that id.
std::string Rehearsal::NameOf(const Ref<GameEntityScope>& entity) const
{
    return NameOf(entity ? entity->Object().InstanceId() : 0);
}

// The name comes from the place in the roster: entry 0 is the player and entry 2 is "Opponent 2".
// Empty entries are passed over.
std::string Rehearsal::NameOf(int instanceId) const
{
    for (std::size_t i = 0; i < roster.Entities().size(); i++)
        if (const auto& entity = roster.Entities()[i]; entity && entity->Object().InstanceId() == instanceId)
            return i == 0 ? "Player" : fmt::format("Opponent {}", i);
    return "Nobody";
}

void Rehearsal::Begin()
{
    SceneObject& object = Scenes::Current().Create("Rehearsal").Create("Level");
    // The object stays inactive while the prefab is put in and Play is set, because the level
    // reads both when it configures its scope on waking.
    object.SetActive(false);
    Instantiate(Assets::Current().Load<SceneObject>("Battle/Rehearsal"), {.Parent = &object});
    level = object.Add<RehearsalLevel>();
    level->Play = this;
    object.SetActive(true);
    PlaceBarrels();
    // Time counts from here, so the frames spent waiting for barrels do not use up the script's
    // time.
    beginning = Clock::Current().UnscaledNow();
    Level().Get<PlayerInputsProvider>().SetActive(true);
    Level().Get<PersistenceManager>().Load();
    subscriptions.push_back(Level().Get<CombatActionTracker>().EntityDamageRecorded.Subscribe(
        [this](const auto&) { Reach(BattleMoment::Damage); }));

    std::vector<Ref<GameEntityScope>> entities;
    for (int i = 0; i < static_cast<int>(script.Health.size()); i++)
        entities.push_back(MakeEntity(i));
    // The first health value belongs to the player and the others to opponents: three values make
    // a player and two opponents. The list must not be empty, and the cast throws if the first
    // entity is no VehicleScope. The roster has to be complete before MakeBattle, which installs
    // the battle with it.
    roster = GameplayRoster(dynamic_cast<VehicleScope&>(*entities[0]), {entities.begin() + 1, entities.end()});
    MakeBattle();
}

// Barrels stand in a row 2.5 in front of the opponents, at x = -10, -8.8, -7.6 and so on.
void Rehearsal::PlaceBarrels()
{
    if (script.Barrels == 0) return;
    const auto model = Assets::Current().Load<Cindrel::VoxelsContainer>("Props/FuelBarrel");
    for (int i = 0; i < script.Barrels; i++)
    {
        const Vec3 place(1.2f * static_cast<float>(i) - 10, 0, 27.5f);
        const Ref barrel = Instantiate(model, {.Position = place, .In = level->GetScene()});
        // Runs the application until this barrel is initialized, before the next one is made.
        Application::Current().Finish(WaitUntil([barrel] { return barrel->IsInitialized(); }));
    }
    // Comes after the loop, so that all barrels are in the scene that the queue is armed with.
    Level().Get<ExplosiveDetonationQueue>().Arm(level->GetScene());
}

// The index is the place in the roster and also selects the health and the pose. ChangeVehicle
// calls this again with 0 and so gets a new player with the same health and place. The
// subscriptions made here feed counters shared by all entities: the second Death is the second one
// of anybody, not of one vehicle.
GameEntityScope& Rehearsal::MakeEntity(int index)
{
    const bool isPlayer = index == 0;
    const GameEntitySpawnRequest request = RequestVehicle(
        isPlayer ? PlayerVehicle : "Dummy", index, script.Health[static_cast<std::size_t>(index)], PoseOf(index));
    GameEntityScope& entity = Level().Get<GameEntityFactory>().Create(request, [&](Builder& builder) {
        const auto& [position, rotation] = request.SpawnPose;
        builder.Use(VehicleSpawnPose{position, rotation, rotation * Axis::Forward});
        builder.Use(VehicleRuntimeStats{Fuel});
        builder.Use(MakeArmament(script));
        isPlayer ? ConfigurePlayer(builder) : ConfigureOpponent(builder, request);
        VehicleScope::ConfigureArmedComposition(builder);
    });
    entity.Get<RigidBody>()->SetKinematic(true); // nobody drives
    subscriptions.push_back(entity.Resolve<VehicleFireSystem>().ShotSequenceStarted.Subscribe(
        [this](const ShotOperation&) { Reach(BattleMoment::ShotStarts); }));
    // Being alive is also a value of this property, so the handler lets nothing but false through.
    subscriptions.push_back(entity.Resolve<EntityHealth>().IsAlive().Subscribe([this](bool isAlive) {
        if (!isAlive) Reach(BattleMoment::Death);
    }));
    subscriptions.push_back(entity.Resolve<IVehicleInputController>().IsActive().Subscribe([this](bool isActive) {
        if (isActive) Reach(BattleMoment::Aims);
    }));
    return entity;
}

void Rehearsal::ConfigurePlayer(Builder& builder) const
{
    // This config is the copy that RehearsalLevel has changed, not the loaded asset.
    ConfigurePlayerControls(builder, Level().Get<GameConfig>());
    builder.Add<PlayerActor>();
}

void Rehearsal::ConfigureOpponent(Builder& builder, const GameEntitySpawnRequest& request) const
{
    OpponentEntitySetup setup{.EntityConfig = request.Config, .Stats = request.Stats, .Projectiles = {{}}};
    // An opponent listed in script.Idle is left without a difficulty config. With Idle holding 2,
    // the opponent of index 2 has none and the opponent of index 1 has one.
    if (std::ranges::find(script.Idle, request.Identity->Index()) == script.Idle.end())
        setup.DifficultyConfig = std::make_shared<BotDifficultyConfig>();
    builder.Use(std::move(setup));
    builder.Add<BotVehicleInputController>().As<IVehicleInputController>();
    builder.Add<BotProjectileInputController>().As<IProjectileInputController>();
    builder.Add<CombatActionFactory>().As<ICombatActionFactory>();
    builder.Add<OpponentActor>().As<IOpponentTurnController, IOpponentEvasionController>();
}

// Makes the battle as a child of the level's scope, from the present roster. An engine Error on
// the way is logged and sets isLeft, so that the next Advance returns false instead of the error
// leaving Begin. BattleMade is raised inside the try, so an Error from one of its listeners ends
// the rehearsal in the same way.
void Rehearsal::MakeBattle()
{
    try
    {
        battle = Level().CreateChild([this](Builder& builder) {
            builder.Name("Battle");
            InstallBattle(builder, roster, Level().Get<WatchedCamera>());
            InstallBattleHud(builder, roster);
        });
        // The screen comes before BattleMade, so that listeners already find it through Screen().
        ShowScreen();
        BattleMade.Raise();
    }
    catch (const Error& error)
    {
        Log::Error(error.Sentence(), this);
        isLeft = true;
    }
}

void Rehearsal::ShowScreen()
{
    SceneObject& canvas = level->Object().GetInChildren<Canvas>()->Object();
    // Created inactive and activated last, so that the view model is in place when the screen
    // wakes.
    screen =
        Instantiate(Assets::Current().Load<GameplayScreen>("UI/GameplayScreen"), {.Active = false, .Parent = &canvas});
    screen->Object().Add<ViewModelComponent>().SetViewModel(Keep(battle->Get<GameplayScreenViewModel>()));
    screen->Object().SetActive(true);
}

// Called from End, ChangeVehicle and Do. Without a battle it returns at once, so a second call
// raises no second BattleDisposed. isDisposing covers just the time in which the scope ends, for
// those who are called from there.
void Rehearsal::DisposeBattle()
{
    if (!battle) return;
    isDisposing = true;
    battle->Dispose();
    isDisposing = false;
    if (screen) Engine::Destroy(screen->Object());
    BattleDisposed.Raise();
}

/// Does what is due, then steps one frame. False when the battle is over.
bool Rehearsal::Advance()
{
    // The window reaches from one frame back, exclusive, to now, inclusive, so an event falls into
    // one frame if a step moves the clock by script.Frame. With frames of 0.1, an event at 0.25 is
    // early at 0.2, happens at 0.3 and is past at 0.4.
    for (const ScriptedEvent& event : script.Events)
        if (event.At && *event.At <= Now() && *event.At > Now() - script.Frame) Do(event);
    // Repeated in each frame until the start, so that a battle made anew by ChangeVehicle is
    // prepared as well.
    if (!isStarted && battle) Battle()->PrepareGameplayStart();
    if (!isStarted && battle && Now() >= script.Start)
    {
        isStarted = true;
        play = Battle()->StartGameplayAsync(caller.GetToken());
    }
    if (play.IsFailed())
    {
        Log::Exception(play.Failure(), this);
        isLeft = true;
    }
    // Before the start play is an empty task, so its being done says nothing until isStarted is
    // set.
    if (isLeft || (isStarted && play.IsDone())) return false;
    // Checked after the end of the battle, so a battle that finishes in its last permitted frame
    // still counts as finished. An endless one throws, as a plain false would look like a proper
    // end.
    if (Now() > script.Patience) throw InvalidOperationError("The battle never ends.");
    Application::Current().Step(script.Frame);
    return true;
}

// The order matters. The caller's token is cancelled first, then the battle goes while its
// entities still stand, then the entities from last to first with the player at the end.
// ShotsEnded comes when all shooters are disposed but the level is not.
void Rehearsal::End()
{
    caller.Cancel();
    if (GameplaySystem* system = Battle()) system->CancelGameplayPreparation();
    DisposeBattle();
    for (auto entity = roster.Entities().rbegin(); entity != roster.Entities().rend(); ++entity)
        if (*entity) (*entity)->Dispose();
    ShotsEnded.Raise();
    // Read before the level is disposed, because the unloading below still needs it.
    const Scene scene = level->GetScene();
    level->Dispose();
    Forget(Scenes::Current().Unload(scene));
    Application::Current().Step(script.Frame);
    // Limited to three further frames, so that work which stays pending cannot hold up End for
    // good.
    for (int i = 0; i < 3 && !FrameLoop::Pending().empty(); i++) // who waits for a job hears of the end a frame later
        Application::Current().Step(script.Frame);
}

// Turns repeat: three scripted turns are handed out as 0, 1, 2, 0 and so on, whoever asks. A
// script without turns gives a default one.
const ScriptedTurn& Rehearsal::NextTurn()
{
    static const ScriptedTurn nothing;
    return script.Turns.empty() ? nothing : script.Turns[nextTurn++ % script.Turns.size()];
}

// Unlike turns, revives do not repeat. Once they are used up, the answer is a default
// ScriptedRevive.
ScriptedRevive Rehearsal::NextRevive()
{
    return nextRevive < script.Revives.size() ? script.Revives[nextRevive++] : ScriptedRevive();
}

// Target 0 is the player and is skipped, so hits on 0 and 2 give opponent 2. Without a hit on an
// opponent it falls back to entry 1, so the roster needs at least one opponent.
const GameEntityScope& Rehearsal::FirstTarget(const ScriptedTurn& turn) const
{
    const auto hit = std::ranges::find_if(turn.Hits, [](const ScriptedHit& hit) { return hit.Target != 0; });
    return *roster.Entities()[hit == turn.Hits.end() ? 1 : static_cast<std::size_t>(hit->Target)];
}

Token Rehearsal::EndToken() const
{
    return level->DestroyToken();
}

void Rehearsal::Reach(BattleMoment moment)
{
    // Counts instead of setting a flag, because an event may lead to another moment while this one
    // is still being told. The destructor also counts down when a scripted event throws.
    struct Telling
    {
        explicit Telling(int& tellers) : tellers(tellers) { tellers++; }

        ~Telling() { tellers--; }

        int& tellers;
    } telling(tellers);

    // Kept in a local, since a nested Reach of the same moment raises the counter. If the first
    // Damage causes a second, the inner call works with 2 and the outer one goes on with 1.
    const int time = ++momentsReached[static_cast<std::size_t>(moment)];
    Reached.Raise(moment);
    for (const ScriptedEvent& event : script.Events)
        if (event.On == moment && event.Time == time) Do(event);
}

// One event may ask for several things, which are done in this order. Drown and Destroy are tested
// for presence, so the value 0, the player, is valid. Throw comes last, so that the rest has
// happened by then.
void Rehearsal::Do(const ScriptedEvent& event)
{
    if (event.Drown) Destroy(*event.Drown, true);
    if (event.Destroy) Destroy(*event.Destroy, false);
    if (event.OpenDamage > 0) Forget(OpenDamageAsync(event.OpenDamage), this);
    if (event.ChangeVehicle) ChangeVehicle();
    if (GameplaySystem* system = event.Abandon ? Battle() : nullptr) system->AbandonBattle();
    DoToPlayer(event);
    // Set before the cancelling and disposing, so that whoever is called from there already sees
    // IsLeft().
    if (event.Leave || event.Dispose) isLeft = true;
    if (event.Leave) caller.Cancel();
    if (event.Dispose) DisposeBattle();
    // Perform does not count logged errors with "Scripted: " in their text as faults.
    if (event.Throw) throw Error("Scripted: a listener has failed.");
}

void Rehearsal::DoToPlayer(const ScriptedEvent& event)
{
    if (event.Stroke) Forget(DrawAsync(*event.Stroke, level->DestroyToken(), 1), this);
    if (event.LookAway > 0)
    {
        Application::Current().SetFocus(false);
        // The focus comes back when the subscription is released, after the delay or when the
        // level's end cancels it.
        Forget(HoldAsync(event.LookAway, Subscription([] { Application::Current().SetFocus(true); })), this);
    }
    auto* aim = TryResolve<PlayerAimInputSystem>(roster.Player());
    if (aim && event.LockAim > 0) Forget(HoldAsync(event.LockAim, aim->AimLock.Acquire()), this);
    // Shots can be refused only after the start and while the player has an aim system.
    if (!aim || !isStarted || event.RefuseShots <= 0) return;
    const auto refuse = [](const VehicleAimSnapshot&) { return false; };
    // The lock and the constraint are held together, so RefusesShots() is true for as long as the
    // constraint turns down all aims.
    Forget(HoldAsync(event.RefuseShots, refusal.Acquire(),
                     aim->AddShotConstraint(refuse, PlayerAimRejectionResponse::RestoreTurnStartAim)),
           this);
}

// Both subscriptions live in the coroutine and are released when it ends, by time or by
// cancellation. Array elements are destroyed from last to first, so the second goes before the
// first.
Task<> Rehearsal::HoldAsync(float seconds, Subscription first, Subscription second)
{
    const Subscription held[] = {std::move(first), std::move(second)};
    co_await Delay(seconds, level->DestroyToken());
}

// Deals exactly the current health as damage, so the death takes the same path as one in battle.
// Participants without a damage system are left alone.
void Rehearsal::Destroy(int participant, bool inWater)
{
    const Ref<GameEntityScope>& entity = roster.Entities()[static_cast<std::size_t>(participant)];
    if (auto* damage = TryResolve<EntityDamageSystem>(entity))
        damage->ApplyDamage(entity->Resolve<EntityHealth>().CurrentHealth().Value(),
                            {inWater ? DeathCause::Water : DeathCause::Other});
}

Task<> Rehearsal::OpenDamageAsync(float seconds)
{
    const CombatDamageBatch::Lease open = Level().Get<CombatDamageBatch>().Begin();
    co_await Delay(seconds, level->DestroyToken());
}

// Works only before the start and while there is a battle. The battle is disposed before the old
// player whom it refers to; the opponents are kept, and a new battle is made for the new roster.
void Rehearsal::ChangeVehicle()
{
    if (isStarted || !battle) return;
    DisposeBattle();
    roster.Player()->Dispose();
    roster = GameplayRoster(dynamic_cast<VehicleScope&>(MakeEntity(0)), roster.Opponents());
    MakeBattle();
}

} // namespace KV
