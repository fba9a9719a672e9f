/*
 * Loads a scene of lanes, puts a level scope with the combat services into it and steps the
 * application until the ground has its colliders. Enter then clears what the last stay left and
 * brings the player's tank to a lane; AddTarget and Put add to that stay, so AddTarget needs an
 * Enter before it. Whenever the tanks of a stay change, StartCombat gives the whole list to the
 * HUD and the effects. The token of the stay ends what still waits on a shot when the tank goes.
 */
#include "game/rehearsal/proving/ProvingGround.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/data/Suggest.h"
#include "engine/host/Application.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/render/SunShadow.h"
#include "engine/render/camera/VirtualCamera.h"
#include "engine/scene/SceneLoad.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "game/battle/InstallBattle.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/battle/input/PlayerInputsProvider.h"
#include "game/combat/InstallCombat.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/hazards/ExplosiveDetonationQueue.h"
#include "game/combat/level/LevelBounds.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/shots/Armament.h"
#include "game/combat/wind/WindSystem.h"
#include "game/common/pooling/PoolingSystem.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/scenes/GameCamera.h"
#include "game/meta/projectiles/PlayerAmmoConfig.h"
#include "game/rehearsal/VehicleRequest.h"
#include "game/rehearsal/proving/Instruments.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelsContainer.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr float Fuel = 1000;      // seconds
constexpr float SunDistance = 45; // from the beginning of a lane: that is where shadows are

// Takes the first one under the roots, in inactive objects too. It throws where there is none, so
// callers need not check.
template <class T>
T& FindIn(const Scene& scene)
{
    for (SceneObject* root : scene.Roots())
        if (T* found = root->GetInChildren<T>(Inactive::Include)) return *found;
    throw KeyNotFoundError(fmt::format("The scene {} lacks a {}.", scene.Name(), ShortClassName(typeid(T))));
}

// Only the given weather can come, and no restriction on activity is left. The settings hold the
// same weather object as the ground, which is how TurnWind can change it later.
std::shared_ptr<EffectiveWindSettings> Always(std::shared_ptr<WindWeatherConfig> weather)
{
    const auto global = Assets::Current().Load<WindConfig>("Configs/Wind");
    auto settings = std::make_shared<EffectiveWindSettings>(*global, true, 1.f, WindWeathers{std::move(weather)});
    settings->ActivityRestrictions.clear();
    return settings;
}

} // namespace

void ProvingLevel::Configure(Builder& builder)
{
    // What is passed by std::ref stays with its owner, the ground or the scene, so it has to
    // outlive this level.
    builder.Use(std::ref(*Ground));
    builder.Use(std::ref(FindIn<LevelConfigurator>(GetScene())));
    builder.Use(std::ref(FindIn<LevelBounds>(GetScene())));
    builder.Use(Assets::Current().Load<GameConfig>("Configs/Game"));
    builder.Use(std::ref(FindIn<GameCamera>(GetScene())));
    const std::shared_ptr<EffectiveWindSettings> wind = Always(Weather);
    builder.Use(wind);
    builder.Add<RestrictionsProcessor>();
    builder.Add<BoolRestrictionProcessor>().As<IRestrictionProcessor>();
    InstallCombatConfigs(builder);
    InstallAiming(builder, Assets::Current().Load<InputActions>("Configs/Input"));
    InstallCombat(builder);
    builder.Add<WindSystem>().As<IWindState, IWindTurnController>();
    AddCopy<WindEffectController>(builder, wind->EffectPrefab, Object());
}

ProvingGround::ProvingGround(float windDegrees)
{
    weather->StrengthDegrees = {windDegrees, windDegrees};
    const std::shared_ptr<SceneLoad> load = Scenes::Current().LoadAdditive("ProvingGround");
    if (!load) throw KeyNotFoundError("There is no scene ProvingGround.");
    Application::Current().Finish(load->Done());
    scene = load->GetScene();
    // Comes before the level is made, so that the scene is the active one while its services are
    // set up.
    Scenes::Current().SetActive(scene);
    instruments = FindIn<Canvas>(scene).Get<ViewModelComponent>();
    WaitForGround();

    SceneObject& object = scene.Create("Level");
    // Kept inactive until Weather and Ground are set, because Configure reads both.
    object.SetActive(false);
    auto& provingLevel = object.Add<ProvingLevel>();
    provingLevel.Weather = weather;
    provingLevel.Ground = this;
    object.SetActive(true);
    level = provingLevel;
    level->Services().Get<ExplosiveDetonationQueue>().Arm(scene);
    level->Services().Get<PlayerInputsProvider>().SetActive(true);
}

ProvingGround::~ProvingGround()
{
    // The order matters: first the waits on a shot end, then the HUD that shows the tank is
    // switched off, then the tank goes, and last the level whose factory has made it.
    stay.reset();
    if (instruments) instruments->Object().SetActive(false);
    if (tank) tank->Dispose();
    if (level) level->Dispose();
    Forget(Scenes::Current().Unload(scene));
    PoolingSystem::ReleaseScene(scene);
}

/// Colliders come from workers, some frames after the cells.
void ProvingGround::WaitForGround() const
{
    std::vector<Cindrel::VoxelsContainer*> pieces = SceneUtils::GetAllComponents<Cindrel::VoxelsContainer>(scene);
    // Pieces that generate no collider would keep the wait below from ever ending.
    std::erase_if(pieces, [](const auto* piece) {
        return piece->ColliderGenerationMode() == Cindrel::VoxelColliderGenerationMode::None;
    });
    Application::Current().Finish(WaitUntil([pieces] {
        return std::ranges::all_of(pieces, [](const auto* piece) {
            // A collider with empty bounds has not got its mesh yet, so its presence alone is not
            // enough.
            const auto* collider = piece->template Get<MeshCollider>();
            return piece->IsInitialized() && collider && SquaredLength(collider->Bounds().Size()) > 0;
        });
    }));
}

void ProvingGround::TurnWind(float degrees)
{
    // The settings made by Always share this object; Initialize makes the wind system start again
    // from it.
    weather->StrengthDegrees = {degrees, degrees};
    level->Services().Get<WindSystem>().Initialize();
}

Transform& ProvingGround::Land() const
{
    // Two steps up from the player's spawn, which must therefore lie at <lane>/Start, as StartOf
    // expects of the lanes.
    return *FindIn<LevelConfigurator>(scene).PlayerSpawn()->GetTransform().Parent()->Parent();
}

std::vector<std::string> ProvingGround::Lanes() const
{
    std::vector<std::string> names;
    for (const Transform* lane : Land().Children())
        names.push_back(lane->Object().Name());
    return names;
}

const SpawnPoint& ProvingGround::StartOf(std::string_view lane) const
{
    const Transform* start = Land().Find(fmt::format("{}/Start", lane));
    const auto* spawn = start ? start->Get<SpawnPoint>() : nullptr;
    // Thrown both for an unknown lane and for one whose Start has no SpawnPoint; the message is
    // made with the names of the lanes.
    if (!spawn) throw KeyNotFoundError(DescribeMissing("lane", lane, Lanes()));
    return *spawn;
}

VehicleScope& ProvingGround::AddTank(const VehicleSpawnPose& start, const Scope::Install& configure)
{
    // Index 0 belongs to the player's tank, and all others share 1.
    return CreateTank(1, start, configure);
}

VehicleScope& ProvingGround::CreateTank(int index, const VehicleSpawnPose& start, const Scope::Install& configure)
{
    const GameEntitySpawnRequest request = RequestVehicle(Vehicle, index, 100, {start.Position, start.Rotation});
    const auto install = [&](Builder& builder) {
        builder.Use(VehicleRuntimeStats{Fuel});
        builder.Use(auto(start));
        // The caller's part comes after the fuel and the pose, on the same builder. Here it
        // chooses who holds the controls and whether the tank is armed.
        configure(builder);
    };
    return dynamic_cast<VehicleScope&>(level->Services().Get<GameEntityFactory>().Create(request, install));
}

void ProvingGround::Enter(std::string_view lane)
{
    // Looked up before anything is cleared, so that a wrong name throws and leaves the present
    // stay as it is.
    const SpawnPoint& start = StartOf(lane);
    // Replacing the scope ends the token of the former stay, and with it a RestAsync that still
    // waits, before its tank is disposed.
    stay = std::make_unique<CancellationScope>();
    level->Services().Get<BattleEffectsSystem>().Clear();
    if (tank) tank->Dispose();
    // The list is emptied first, so it holds none of the targets while they are disposed. One may
    // be gone already, hence the check.
    for (const Ref<GameEntityScope>& target : std::exchange(targets, {}))
        if (target) target->Dispose();
    for (const Ref<SceneObject>& prop : std::exchange(props, {}))
        Destroy(prop);
    tank = CreateTank(0, {start.Position(), start.Rotation(), start.AimForward()}, [this](Builder& builder) {
        const auto kind = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/" + Ammunition);
        level->Services().Get<ProjectileFactory>().Preload({{kind}});
        const auto upgrades = Assets::Current().Load<PlayerProjectileConfig>("Configs/PlayerAmmo#" + Ammunition);
        builder.Use(ArmamentSetup({std::make_shared<const ArmamentEntry>(kind, upgrades->BaseDamage)}));
        ConfigurePlayerControls(builder, level->Services().Get<GameConfig>());
        VehicleScope::ConfigureArmedComposition(builder);
    });
    // Subscribed anew for each tank, since the fire system belongs to the tank's scope. The token
    // is taken when the shot begins, so it is that of the current stay.
    shots = Get<VehicleFireSystem>().ShotSequenceStarted.Subscribe(
        [this](const ShotOperation& shot) { Forget(RestAsync(tank, shot, stay->GetToken()), this); });
    auto& hand = Get<IVehicleInputController>();
    hand.IsActive().Set(true);
    hand.IsMovementActive().Set(true);
    StartCombat();

    Transform& sun = FindIn<SunShadow>(scene).GetTransform();
    // Moved back along its own rays, so that the light's direction stays the same while its place
    // follows the lane.
    sun.SetPosition(start.Position() - sun.Forward() * SunDistance);
    auto& camera = FindIn<VirtualCamera>(scene);
    // The camera must let go of the former tank, which is disposed by now.
    camera.Follow = camera.LookAt = tank->GetTransform();
    camera.Jump();
}

VehicleScope& ProvingGround::AddTarget(Vec3 position, Quaternion rotation)
{
    // Its controls exist but nobody activates them here, so it stands still until a caller does.
    VehicleScope& target = AddTank({position, rotation, rotation * Axis::Forward}, [](Builder& builder) {
        builder.Add<BotVehicleInputController>().As<IVehicleInputController>();
    });
    targets.emplace_back(target);
    StartCombat();
    return target;
}

SceneObject& ProvingGround::Put(const std::string& prop, Vec3 position)
{
    const auto model = Assets::Current().Load<SceneObject>("Props/" + prop);
    props.emplace_back(*Instantiate(model, {.Position = position, .In = scene}));
    // The new prop may bring voxels whose colliders are still to come. Only then is the scene
    // armed again, now with the prop in it.
    WaitForGround();
    level->Services().Get<ExplosiveDetonationQueue>().Arm(scene);
    return *props.back();
}

void ProvingGround::StartCombat()
{
    auto& effects = level->Services().Get<BattleEffectsSystem>();
    std::vector<Ref<GameEntityScope>> all = targets;
    // The player's tank is in the list as well, so that its own damage shows too. The view model
    // is made before the move, which gives the list away.
    all.insert(all.begin(), tank);
    instruments->SetViewModel(std::make_shared<InstrumentsViewModel>(tank, all));
    effects.Initialize(std::move(all));
    effects.SetCombatActive(true);
}

/// The tank rests while its shot is on the way, and a moment longer, to look at the place.
Task<> ProvingGround::RestAsync(Ref<VehicleScope> tank, ShotOperation shot, Token token)
{
    tank->Resolve<IVehicleInputController>().IsActive().Set(false);
    tank->Resolve<IProjectileInputController>().IsActive().Set(true);
    // Both waits heed the token, which ends before the tank is disposed, so the lines below do not
    // give controls back to a tank that is gone.
    co_await Settle(Abandonable(shot.Completion, token));
    co_await Delay(1, token);
    tank->Resolve<IProjectileInputController>().IsActive().Set(false);
    tank->Resolve<IVehicleInputController>().IsActive().Set(true);
}

// Starts the repair of all pieces at once; the work is done only when the returned task is, so
// callers finish it before they fire.
Task<> ProvingGround::Mend()
{
    std::vector<Task<>> repairs;
    for (Cindrel::DestructibleVoxels* piece : SceneUtils::GetAllComponents<Cindrel::DestructibleVoxels>(scene))
        repairs.push_back(piece->RecoverAsync());
    return WhenAll(std::move(repairs));
}

Task<> ProvingGround::Blast(Vec3 center, float radius)
{
    std::vector<Ref<Collider>> near;
    // Finds pieces by their colliders, so ground without one yet gets no hole; WaitForGround has
    // to come before. The same sphere serves for the search and for the damage, and colliders that
    // are not destructible are passed over.
    Physics::Current().OverlapSphere(center, radius, {}, near);
    std::vector<Task<>> holes;
    for (const Ref<Collider>& collider : near)
        if (auto* piece = collider->Get<Cindrel::DestructibleVoxels>())
            holes.emplace_back(piece->DamageAsync(
                {.Shape = Cindrel::DamageShape::Sphere(center, radius), .ColorFill = {{60, 50, 42, 255}, 0.3f}}));
    return WhenAll(std::move(holes));
}

} // namespace KV
