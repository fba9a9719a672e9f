/*
 * Builds the camera, the vehicles and a battle scope for one loaded level, keeps the player's
 * vehicle in step with his choices, and then plays the battle once. Initialize subscribes, Start
 * creates the runtime, RunGameplayAsync commits to it, and Dispose takes it down. The roster,
 * playerSetup and battle belong together: a change that keeps the vehicle is applied in place,
 * while another vehicle replaces all three. After the commit, synchronizing does nothing any more.
 */
#include "game/levels/LevelEntryPoint.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/ui/UIFrame.h"
#include "game/battle/GameplayDebugOptions.h"
#include "game/battle/GameplaySystem.h"
#include "game/battle/InstallBattle.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/battle/input/PlayerInputsProvider.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/hazards/ExplosiveDetonationQueue.h"
#include "game/combat/level/LevelConfigurator.h"
#include "game/combat/shots/ProjectileFactory.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/scenes/GameCamera.h"
#include "game/core/scenes/ScenesManager.h"
#include "game/hud/GameplayScreen.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/hud/battle/InstallBattleHud.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/OpponentEntityFactory.h"
#include "game/levels/PlayerVehicleFactory.h"
#include "game/levels/bots/BotEmojiSystem.h"
#include "game/meta/profile/PlayerProfileStatisticsSystem.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

#include <fmt/format.h>
#include <ranges>

namespace KV
{

namespace
{

VehicleSpawnPose PoseOf(const SpawnPoint& place, Vec3 aimForward)
{
    return {place.Position(), place.Rotation(), aimForward};
}

} // namespace

LevelEntryPoint::LevelEntryPoint(ScopeComponent& level, const ResolvedLevelSetup& setup,
                                 const LevelConfigurator& spawnPoints, const GameConfig& gameConfig,
                                 PlayerInputsProvider& playerInputs, PlayerVehicleFactory& playerVehicleFactory,
                                 OpponentEntityFactory& opponentEntityFactory, IBattleParticipants& participants,
                                 ScenesManager& scenes, ILevelSceneProvider& levelScenes,
                                 PlayerVehicleDataManager& vehicles, PlayerProjectileDataManager& projectiles,
                                 const PlayerProfileDataManager& profile, ProjectileFactory& projectileFactory,
                                 ExplosiveDetonationQueue& explosives, GameCamera& gameCamera, UIFrame& uiFrame)
    : level(level), setup(setup), spawnPoints(spawnPoints), gameConfig(gameConfig), playerInputs(playerInputs),
      playerVehicleFactory(playerVehicleFactory), opponentEntityFactory(opponentEntityFactory),
      participants(participants), scenes(scenes), levelScenes(levelScenes), vehicles(vehicles),
      projectiles(projectiles), profile(profile), projectileFactory(projectileFactory), explosives(explosives),
      gameCamera(gameCamera), uiFrame(uiFrame)
{}

void LevelEntryPoint::Initialize()
{
    // Input stays off until CreateRuntime has finished, since before that there is no vehicle to
    // drive.
    playerInputs.SetActive(false);
    // The loader raises this before it collects pooled objects and unloads the scene, so battle
    // and entities are taken down while their scene still stands.
    subscriptions.push_back(levelScenes.SceneUnloading.Subscribe([this](const Scene& scene) {
        if (scene == level.GetScene()) Dispose();
    }));
    // The returned task lets whoever activates the scene wait until the vehicles, perhaps just
    // replaced, can be seen.
    subscriptions.push_back(scenes.OnSceneActivated([this](Scene scene, Token token) -> Task<> {
        if (scene != level.GetScene()) return {};
        SynchronizePlayer(true);
        return WaitForVisualsAsync(token);
    }));
    // A change of data only updates the present vehicle. If another one was chosen, the swap waits
    // for the next scene activation, RefreshPlayerSetup or the start of the battle.
    for (Event<>* changed : {&vehicles.Changed, &projectiles.Changed})
        subscriptions.push_back(changed->Subscribe([this] { SynchronizePlayer(false); }));
}

void LevelEntryPoint::Start()
{
    explosives.Arm(level.GetScene());
    CreateRuntime();
}

void LevelEntryPoint::Dispose()
{
    // The cancelled lifetime doubles as the mark that this has run, so a second call, after the
    // one from SceneUnloading, does nothing.
    if (lifetime.IsCancelled()) return;
    // Subscriptions go first, so that no change can synchronize the player while his vehicle is
    // being taken down. Cancelling the lifetime then ends any wait for visuals.
    subscriptions.clear();
    lifetime.Cancel();
    playerInputs.SetActive(false);
    // The battle was built on the roster and the camera, so it goes before them. Entities that are
    // already gone are skipped.
    if (battle) battle->Dispose();
    for (const Ref<GameEntityScope>& entity : roster.Entities() | std::views::reverse)
        if (entity) entity->Dispose();
    if (camera) Destroy(camera->Object());
}

void LevelEntryPoint::CreateRuntime()
{
    const std::vector<OpponentEntitySetup> opponentSetups = participants.CreateOpponentSetups();
    const std::size_t places = spawnPoints.OpponentSpawns().size();
    // Checked before anything is created. On failure battle stays empty, IsRuntimeReady stays
    // false, and the loader reports the level as not loaded. Two opponents for three places are
    // fine and leave the last place free; three for two places are an error.
    if (opponentSetups.empty() || opponentSetups.size() > places)
        return Log::Error(fmt::format("Level '{}' has {} opponents for {} spawn points.", setup.LevelConfig->Id(),
                                      opponentSetups.size(), places));

    // Must exist before CreateBattle, which hands the rig on by reference.
    camera =
        Instantiate(gameConfig.CameraRig, {.Parent = &level.Object(), .Services = &level.Services()})->Get<CameraRig>();
    playerSetup = participants.CreatePlayerSetup();
    VehicleScope& player = CreatePlayer();
    std::vector<Ref<GameEntityScope>> opponents;
    for (std::size_t i = 0; i < opponentSetups.size(); i++)
        opponents.emplace_back(CreateOpponent(i, opponentSetups[i]));
    roster = GameplayRoster(player, std::move(opponents));
    for (const Ref<GameEntityScope>& entity : roster.Entities())
        PreloadProjectiles(*entity);
    CreateBattle();
    gameCamera.CutToActiveCamera(); // it still looks at the last level
    playerInputs.SetActive(true);
}

VehicleScope& LevelEntryPoint::CreatePlayer()
{
    const SpawnPoint& place = *spawnPoints.PlayerSpawn();
    // The player has number 0; opponents get their place plus one, so the opponent at place 0 is
    // number 1 and numbers do not collide.
    auto identity =
        std::make_shared<EntityIdentityData>(0, true, profile.Name(), profile.Avatar(), playerSetup.CombatPower);
    return playerVehicleFactory.Create(playerSetup, std::move(identity), PoseOf(place, place.AimForward()));
}

GameEntityScope& LevelEntryPoint::CreateOpponent(std::size_t place, const OpponentEntitySetup& opponent)
{
    const SpawnPoint& spawn = *spawnPoints.OpponentSpawns()[place];
    const Vec3 aimForward = GetOpponentAimForward(spawn, *spawnPoints.PlayerSpawn());
    return opponentEntityFactory.Create(static_cast<int>(place) + 1, PoseOf(spawn, aimForward), opponent);
}

/// Nobody's first shot shall have to wait for its shell.
void LevelEntryPoint::PreloadProjectiles(const GameEntityScope& entity)
{
    std::vector<std::shared_ptr<ProjectileConfig>> kinds;
    // An entity without armament is allowed and simply adds no kinds.
    if (const auto* armament = entity.TryResolve<Armament>())
        for (const ArmamentEntryPointer& entry : armament->Projectiles())
            kinds.push_back(entry->Config);
    projectileFactory.Preload(kinds);
}

void LevelEntryPoint::CreateBattle()
{
    // Gathered anew with each battle, because a replaced vehicle takes its voxel parts with it and
    // WaitForVisualsAsync would otherwise look at the old ones.
    visuals.clear();
    for (const Ref<GameEntityScope>& entity : roster.Entities())
    {
        std::vector<Cindrel::VoxelsContainer*> parts;
        entity->Object().GetAllInChildren<Cindrel::VoxelsContainer>(parts);
        visuals.insert(visuals.end(), parts.begin(), parts.end());
    }
    // A child scope of the level: it can be disposed and made again for another vehicle while the
    // level's services, the camera and the opponents stay.
    battle = level.Services().CreateChild([this](Builder& builder) {
        builder.Name("Battle");
        InstallBattle(builder, roster, *camera);
        InstallBattleHud(builder, roster);
        builder.Add<BotEmojiSystem>().As<IGameplaySubSystem>();
        builder.Add<GameplayDebugOptions>();
        builder.Add<PlayerProfileStatisticsSystem>().As<IGameplaySubSystem>();
        setup.Mode->ConfigureGameplay(builder);
    });
}

// Compares a fresh setup with the one the vehicle was made of and does the least that is needed.
// True only when something was changed.
bool LevelEntryPoint::SynchronizePlayer(bool mayReplaceVehicle)
{
    if (!IsRuntimeReady() || isCommitted) return false;
    PlayerVehicleSetup next = participants.CreatePlayerSetup();
    if (next.Matches(playerSetup)) return false;
    const bool isSameVehicle = next.HasSameVehicle(playerSetup);
    // Leaves before playerSetup is overwritten, so the difference is still there for a later call
    // that may replace the vehicle.
    if (!isSameVehicle && !mayReplaceVehicle) return false;
    // Stored first, because UpdatePlayer and ReplacePlayer both read the new values from this
    // field.
    playerSetup = std::move(next);
    isSameVehicle ? UpdatePlayer() : ReplacePlayer();
    return true;
}

void LevelEntryPoint::UpdatePlayer()
{
    const VehicleScope& player = *roster.Player();
    player.Resolve<EntityHealth>().ApplyPreBattleMaxHealth(playerSetup.Health);
    player.Resolve<VehicleFuel>().ApplyPreBattleMaxFuel(playerSetup.Fuel);
    player.Resolve<EntityIdentityData>().ApplyPreBattleCombatPower(playerSetup.CombatPower);
    // Shells are preloaded again only when ApplySetup reports true; otherwise those loaded earlier
    // still serve.
    if (player.Resolve<Armament>().ApplySetup(playerSetup.Armament)) PreloadProjectiles(player);
}

/// What is fixed at the beginning of a battle knows the old vehicle, so there is a new battle, too.
void LevelEntryPoint::ReplacePlayer()
{
    // Held to the end of the method, so input stays suspended while there is no complete vehicle
    // and battle.
    const Subscription nobodyDrives = playerInputs.Suspend();
    battle->Dispose();
    roster.Player()->Dispose();
    // Opponents are taken over as they are; only the player is created anew, at his spawn point
    // and from the new playerSetup.
    roster = GameplayRoster(CreatePlayer(), roster.Opponents());
    PreloadProjectiles(*roster.Player());
    CreateBattle();
}

Task<> LevelEntryPoint::RunGameplayAsync(Token token)
{
    if (token.IsCancelled() || isCommitted || !IsRuntimeReady()) co_return;
    // The last chance to take over the player's choice: it has to come before isCommitted is set,
    // which makes SynchronizePlayer return at once.
    SynchronizePlayer(true);
    isCommitted = true;
    auto& gameplay = battle->Get<GameplaySystem>();
    // The preparation is called off however the battle ends, be it normally, by an error or by
    // cancellation.
    co_await Finally(RunBattleAsync(gameplay, token), [&gameplay] { gameplay.CancelGameplayPreparation(); });
}

Task<> LevelEntryPoint::RunBattleAsync(GameplaySystem& gameplay, Token token)
{
    co_await WaitForVisualsAsync(token);
    gameplay.PrepareGameplayStart();
    // The screen's transition is awaited before gameplay starts, so the battle does not begin
    // behind it.
    co_await Transit(uiFrame.Show<GameplayScreen>(battle->Get<GameplayScreenViewModel>()), token);
    co_await gameplay.StartGameplayAsync(token);
}

Task<> LevelEntryPoint::WaitForVisualsAsync(Token token)
{
    // Ends early when either the caller cancels or the level is disposed. The condition reads
    // visuals afresh on each check, so it also follows a battle that was rebuilt meanwhile.
    const CancellationScope wait({token, lifetime.GetToken()});
    co_await WaitUntil([this] { return SceneUtils::AreShown(visuals); }, wait.GetToken());
}

Vec3 LevelEntryPoint::GetOpponentAimForward(const SpawnPoint& opponent, const SpawnPoint& player)
{
    const Vec3 gravity = Physics::Current().Gravity();
    Vec3 way = player.Position() - opponent.Position();
    // Takes the part along gravity out of the direction. With gravity pointing down y, an opponent
    // at (0, 0, 0) and the player at (3, 5, 4), (3, 5, 4) becomes (3, 0, 4) and then (0.6, 0,
    // 0.8). Without gravity the direction stays as it is.
    if (Length(gravity) > 1e-5f) way = ProjectOnPlane(way, gravity / Length(gravity));
    // When the player stands right above or below, hardly anything is left to normalize, so the
    // spawn point's own direction is used.
    return SquaredLength(way) > 1e-4f ? NormalizeOrZero(way) : opponent.AimForward();
}

} // namespace KV
