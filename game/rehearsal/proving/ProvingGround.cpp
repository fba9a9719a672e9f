#include "game/rehearsal/proving/ProvingGround.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/render/VirtualCamera.h"
#include "engine/scene/SceneLoad.h"
#include "engine/scene/Scenes.h"
#include "game/battle/InstallBattle.h"
#include "game/battle/VehicleSpawnPose.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/battle/input/PlayerInputsProvider.h"
#include "game/combat/Armament.h"
#include "game/combat/InstallCombat.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/entities/GameEntityConfig.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/combat/level/LevelBounds.h"
#include "game/combat/wind/WindSystem.h"
#include "game/rehearsal/proving/ProvingGun.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelsContainer.h"

#include <fmt/format.h>

namespace KV::Skarnhold
{

namespace
{

constexpr float Fuel = 1000; // seconds

template <class T>
T& FindIn(const Scene& scene)
{
    for (SceneObject* root : scene.Roots())
        if (T* found = root->GetInChildren<T>(Inactive::Include)) return *found;
    throw KeyNotFoundError(fmt::format("The scene {} lacks a {}.", scene.Name(), ShortClassName(typeid(T))));
}

std::shared_ptr<EffectiveWindSettings> EvenWind(float degrees)
{
    const auto weather = std::make_shared<WindWeatherConfig>();
    weather->StrengthDegrees = {degrees, degrees};
    const auto global = Assets::Current().Load<WindConfig>("Configs/Wind");
    auto settings =
        std::make_shared<EffectiveWindSettings>(*global, true, degrees == 0 ? 0.f : 1.f, WindWeathers{weather});
    settings->ActivityRestrictions.clear();
    return settings;
}

std::shared_ptr<VehicleConfig> Scout()
{
    const auto config = std::make_shared<VehicleConfig>("Scout");
    config->Model = ResourceReference<GameEntityScope>("Vehicles/Scout");
    return config;
}

} // namespace

void ProvingLevel::Configure(Builder& builder)
{
    builder.Use(std::ref(*Ground));
    builder.Use(std::ref(FindIn<LevelConfigurator>(GetScene())));
    builder.Use(std::ref(FindIn<LevelBounds>(GetScene())));
    builder.Use(Assets::Current().Load<GameConfig>("Configs/Game"));
    builder.Use(EvenWind(WindDegrees));
    builder.Add<RestrictionsProcessor>();
    builder.Add<BoolRestrictionProcessor>().As<IRestrictionProcessor>();
    InstallCombatConfigs(builder);
    InstallAiming(builder, Assets::Current().Load<InputActions>("Configs/Input"));
    InstallCombat(builder);
    builder.Add<WindSystem>().As<IWindState, IWindTurnController>();
}

ProvingGround::ProvingGround(float windDegrees)
{
    const std::shared_ptr<SceneLoad> load = Scenes::Current().LoadAdditive("ProvingGround");
    if (!load) throw KeyNotFoundError("There is no scene ProvingGround.");
    Application::Current().Finish(load->Done());
    scene = load->GetScene();
    Scenes::Current().SetActive(scene);
    WaitForGround();

    SceneObject& object = scene.Create("Level");
    object.SetActive(false);
    auto& provingLevel = object.Add<ProvingLevel>();
    provingLevel.WindDegrees = windDegrees;
    provingLevel.Ground = this;
    object.SetActive(true);
    level = provingLevel;
    level->Services().Get<PlayerInputsProvider>().SetActive(true);
}

ProvingGround::~ProvingGround()
{
    if (tank) tank->Dispose();
    if (level) level->Dispose();
    Forget(Scenes::Current().Unload(scene));
}

/// Colliders come from workers, some frames after the cells.
void ProvingGround::WaitForGround() const
{
    std::vector<Cindrel::VoxelsContainer*> pieces;
    for (SceneObject* root : scene.Roots())
        root->GetAllInChildren<Cindrel::VoxelsContainer>(pieces);
    std::erase_if(pieces, [](const auto* piece) {
        return piece->ColliderGenerationMode() == Cindrel::VoxelColliderGenerationMode::None;
    });
    Application::Current().Finish(WaitUntil([pieces] {
        return std::ranges::all_of(pieces, [](const auto* piece) {
            const auto* collider = piece->template Get<MeshCollider>();
            return piece->IsInitialized() && collider && SquaredLength(collider->Bounds().Size()) > 0;
        });
    }));
}

const SpawnPoint& ProvingGround::StartOf(std::string_view lane) const
{
    const Transform* land = FindIn<LevelConfigurator>(scene).PlayerSpawn()->GetTransform().Parent()->Parent();
    const Transform* start = land->Find(fmt::format("{}/Start", lane));
    const auto* spawn = start ? start->Get<SpawnPoint>() : nullptr;
    if (!spawn) throw KeyNotFoundError(fmt::format("There is no lane {}.", lane));
    return *spawn;
}

VehicleScope& ProvingGround::AddTank(const VehicleSpawnPose& start, const Scope::Install& configure)
{
    const auto identity = std::make_shared<EntityIdentityData>(0, true, ReadOnly<std::string>(),
                                                               ReadOnly<std::shared_ptr<AvatarConfig>>(), 0);
    const GameEntitySpawnRequest request{
        Scout(), GameEntityStats{100}, identity, GameEntityRole::Player, {start.Position, start.Rotation}};
    const auto install = [&](Builder& builder) {
        builder.Use(VehicleRuntimeStats{Fuel});
        builder.Use(auto(start));
        configure(builder);
    };
    return dynamic_cast<VehicleScope&>(level->Services().Get<GameEntityFactory>().Create(request, install));
}

void ProvingGround::Enter(std::string_view lane)
{
    const SpawnPoint& start = StartOf(lane);
    if (tank) tank->Dispose();
    tank = AddTank({start.Position(), start.Rotation(), start.AimForward()}, [this](Builder& builder) {
        const auto shell = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/Shell");
        builder.Use(ArmamentSetup({std::make_shared<const ArmamentEntry>(shell, 30.0)}));
        ConfigurePlayerControls(builder, level->Services().Get<GameConfig>());
        VehicleScope::ConfigureArmedComposition(builder);
        builder.Add<ProvingGun>();
    });
    auto& hand = Get<IVehicleInputController>();
    hand.IsActive().Set(true);
    hand.IsMovementActive().Set(true);

    auto& camera = FindIn<VirtualCamera>(scene);
    camera.Follow = camera.LookAt = tank->GetTransform();
}

void ProvingGround::Mend()
{
    for (SceneObject* root : scene.Roots())
    {
        std::vector<Cindrel::DestructibleVoxels*> pieces;
        root->GetAllInChildren<Cindrel::DestructibleVoxels>(pieces);
        for (Cindrel::DestructibleVoxels* piece : pieces)
            Application::Current().Finish(piece->RecoverAsync());
    }
}

Task<> ProvingGround::Blast(Vec3 center, float radius)
{
    std::vector<Ref<Collider>> near;
    Physics::Current().OverlapSphere(center, radius, {}, near);
    std::vector<Task<>> holes;
    for (const Ref<Collider>& collider : near)
        if (auto* piece = collider->Get<Cindrel::DestructibleVoxels>())
            holes.emplace_back(piece->DamageAsync(
                {.Shape = Cindrel::DamageShape::Sphere(center, radius), .ColorFill = {{60, 50, 42, 255}, 0.3f}}));
    return WhenAll(std::move(holes));
}

} // namespace KV::Skarnhold
