#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SunShadow.h"
#include "engine/scene/Scenes.h"
#include "game/battle/PresentationAnchor.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/water/WaterBody.h"
#include "game/combat/hazards/ExplosiveObject.h"
#include "game/combat/level/LevelConfigurator.h"
#include "game/combat/wind/WindTrajectoryEvaluator.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/LevelScope.h"
#include "game/levels/LoadLevelCommands.h"
#include "game/levels/bots/BotMovementSensor.h"
#include "tests/game/app/PlayedGame.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/mesh/VoxelMeshGenerationPipeline.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

constexpr LookFor Terrain{LayerMask::Of({1})}, Solid{LayerMask::Of({0, 1})}, Land{LayerMask::Of({0, 1, 8})},
    Water{LayerMask::Of({4}), Triggers::Only};

/// Whether no water lies above that kind of ground, seen from there.
bool IsDry(Vec3 top, const LookFor& kind)
{
    const auto ground = Physics::Current().RayCast(top, -Axis::Up, 60, kind);
    const auto water = Physics::Current().RayCast(top, -Axis::Up, 60, Water);
    return !water || (ground && ground->Distance < water->Distance);
}

/// How high the ground lies there, seen from six metres above the last one.
float GroundAt(Vec3 place)
{
    const Vec3 from = place + Axis::Up * 6.f;
    const auto ground = Physics::Current().RayCast(from, -Axis::Up, 30, Solid);
    if (!ground) return -100;
    EXPECT_TRUE(IsDry(from, Solid)) << "water at " << place.z;
    return ground->Point.y;
}

/// A vehicle drives 6 m ahead and 5 m back: no wall, no water, no steep slope, nothing low overhead.
void CheckLine(const SpawnPoint& spawn)
{
    for (const float end : {6.f, -5.f})
    {
        Vec3 place = spawn.Position() + Vec3(0.01f, 0, 0.01f); // not on the seam of two tiles
        const Vec3 step = spawn.GetTransform().Forward() * (end > 0 ? 0.25f : -0.25f);
        for (float way = 0; way < std::abs(end); way += 0.25f)
        {
            place += step;
            const float height = GroundAt(place);
            EXPECT_LT(std::abs(height - place.y), 0.45f)
                << "a step at " << place.x << ", " << place.z << ", " << way << " m from " << spawn.Name();
            place.y = height;
        }
    }
}

/// Where water can be seen, there is some: no crater below a vehicle turns into a pond.
void CheckWater(const Scene& scene, const SpawnPoint& spawn)
{
    const auto surface = Assets::Current().Load<Cindrel::VoxModelAsset>("Models/WaterSurface");
    const Vec3 place = spawn.Position();
    const bool isWet = Physics::Current().RayCast(place, -Axis::Up, 30, Water).has_value();
    for (Cindrel::VoxelsContainer* thing : SceneUtils::GetAllComponents<Cindrel::VoxelsContainer>(scene))
        if (const Box shown = thing->MeshRenderer()->WorldBounds();
            thing->Asset() == surface && shown.Contains(Vec3(place.x, shown.Center().y, place.z)))
            EXPECT_TRUE(isWet) << thing->Object().Name() << " lies below " << spawn.Name();
}

/// Wherever a shell may come down, there is ground to go off on, and whatever looks like water drowns it.
void CheckLand(const Scene& scene, const LevelBounds& bounds)
{
    const auto surface = Assets::Current().Load<Cindrel::VoxModelAsset>("Models/WaterSurface");
    std::vector<Box> waters;
    for (Cindrel::VoxelsContainer* thing : SceneUtils::GetAllComponents<Cindrel::VoxelsContainer>(scene))
        if (thing->Asset() == surface) waters.push_back(thing->MeshRenderer()->WorldBounds());

    constexpr float step = 1.87f; // metres, so that no line of places lies on seams
    const Vec3 middle = bounds.GetTransform().Position(), reach = bounds.GetHalfSize();
    std::vector<std::string> holes, dry;
    for (float x = -reach.x; x <= reach.x; x += step)
        for (float z = -reach.z; z <= reach.z; z += step)
        {
            const Vec3 top = middle + Vec3(x, reach.y, z);
            const std::string place = fmt::format("{:.0f}, {:.0f}", top.x, top.z);
            const auto ground = Physics::Current().RayCast(top, -Axis::Up, 2 * reach.y, Land);
            const float height = ground ? ground->Point.y : middle.y - reach.y;
            if (!ground) holes.push_back(place);
            for (const Box& water : waters)
                if (const Vec3 shown(top.x, water.Max.y, top.z);
                    water.Contains(shown) && shown.y > height + 0.1f &&
                    !Physics::Current().RayCast(top, -Axis::Up, top.y - shown.y + 0.5f, Water))
                    dry.push_back(place);
        }
    EXPECT_TRUE(holes.empty()) << holes.size() << " holes in the land, the first one at " << holes.front();
    EXPECT_TRUE(dry.empty()) << "water without water at " << dry.size() << " places, the first one at " << dry.front();
}

/// Craters at the edges of a level are closed by the land beyond: what rolls into them doesn't get below that. River
/// beds are deeper than any land, and need none.
void CheckRims(const Scene& scene)
{
    Box ground = Box::Nothing();
    for (Cindrel::VoxelsContainer* thing : SceneUtils::GetAllComponents<Cindrel::VoxelsContainer>(scene))
        if (thing->Object().Layer() == 1) ground.Encapsulate(thing->MeshRenderer()->WorldBounds());
    constexpr LookFor end{LayerMask::Of({0, 4, 8}), Triggers::Include};
    const Vec3 half = ground.Size() / 2.f;
    std::vector<std::string> gaps;
    for (const Vec3 out : {Axis::Forward, -Axis::Forward, Axis::Right, -Axis::Right})
    {
        const Vec3 along = Cross(Axis::Up, out), edge = ground.Center() + out * (std::abs(Dot(out, half)) - 0.5f);
        const float length = std::abs(Dot(along, half));
        for (float way = 0.7f - length; way < length; way += 1.93f)
        {
            Vec3 place = edge + along * way;
            place.y = ground.Max.y + 10;
            const auto top = Physics::Current().RayCast(place, -Axis::Up, 90, Terrain);
            if (!top) continue;
            place.y = top->Point.y - 1.2f;
            if (place.y > 0 && !Physics::Current().RayCast(place, out, 1.5f, end) &&
                !Physics::Current().RayCast(place + out, -Axis::Up, 30, end))
                gaps.push_back(fmt::format("{:.1f}, {:.1f}, {:.1f}", place.x, place.y, place.z));
        }
    }
    EXPECT_TRUE(gaps.empty()) << gaps.size() << " gaps below the land, the first one at " << gaps.front();
}

/// The longest shots come down, as far to the side as one can aim: none vanishes over land that everybody sees.
void CheckShots(const GameEntityScope& player, const LevelBounds& bounds)
{
    for (const float yaw : {-45.f, 0.f, 45.f})
    {
        const VehicleAimSolution shot = *player.Resolve<VehicleAimSystem>().CreateSolution({45, yaw});
        Vec3 place = shot.Trajectory.Origin;
        for (float time = 0; place.y >= shot.Trajectory.Origin.y; time += 0.05f)
            place = WindTrajectoryEvaluator::GetPosition(shot.Trajectory, time, shot.Wind);
        EXPECT_TRUE(bounds.Contains(place)) << "a shot at " << yaw << " degrees ends in the air";
    }
}

/// Behind the player hangs his camera, and there he drives without a look until something stops him, or his way ends:
/// not into water, nor into a house that a shell has opened.
void CheckBack(const GameEntityScope& player)
{
    const auto& tank = player.Resolve<TankController>();
    const Vec3 start = player.GetTransform().Position();
    float highest = 0;
    for (float way = 0; way < 12 || (highest < 1 && way < tank.GetOpenWay(-1)); way += 0.5f)
    {
        const Vec3 top = start - tank.MovementForward() * way + Axis::Up * 40.f;
        if (const auto ground = Physics::Current().RayCast(top, -Axis::Up, 60, Solid))
            highest = std::max(highest, ground->Point.y - start.y);
        EXPECT_LT(highest, 3) << way << " m behind the player";
        EXPECT_TRUE(IsDry(top, Solid)) << "water " << way << " m behind him";
    }
}

/// Where the way ahead ends, he stays until somebody is dead: not on a bridge, which falls.
void CheckFront(const GameEntityScope& player)
{
    const auto& tank = player.Resolve<TankController>();
    const Vec3 end = player.GetTransform().Position() + tank.MovementForward() * tank.GetOpenWay(1);
    const Vec3 top = end + Vec3(0.01f, 40, 0); // not on the seam of two tiles
    EXPECT_TRUE(IsDry(top, Terrain)) << "the way ahead ends above water";
}

/// Whoever backs off the end of the level stands on the land there, or lies in water.
void CheckEnd(const GameEntityScope& player, const LevelBounds& bounds)
{
    auto& tank = player.Resolve<TankController>();
    const Vec3 start = player.GetTransform().Position();
    const Vec3 top(start.x, 30, bounds.GetTransform().Position().z - bounds.GetHalfSize().z + 5);
    const auto land = Physics::Current().RayCast(top, -Axis::Up, 60, Land);
    if (!land) return;
    tank.SetPositionAndRotation(land->Point + Axis::Up * 0.5f, player.GetTransform().Rotation());
    Application::Current().Finish(Delay(1));
    const auto* water = player.GetTransform().Get<WaterBody>();
    EXPECT_TRUE((water && water->IsInWater()) || std::ranges::all_of(tank.Wheels(), &RaycastWheel::IsGrounded))
        << "nothing carries " << player.Name() << " on " << land->Collider->Name();
}

/// What keeps the first shell from the other one; empty: it gets there.
std::string FindObstacle(const GameEntityScope& shooter, const GameEntityScope& target, AimArc arc)
{
    const auto* aim = shooter.TryResolve<VehicleAimSystem>();
    if (!aim) return "";
    const Vec3 goal = PresentationAnchorOf(target).Position();
    const VehicleAimTargetSolution solution = aim->SolveTarget(goal, 1, arc);
    if (!solution.HasSolution || !solution.IsInRange || !solution.IsWithinAimLimits) return "the distance";
    const VehicleAimSolution shot = *aim->CreateSolution(solution.Angles);
    Vec3 last = shot.Trajectory.Origin;
    for (float time = 0.05f; Distance(last, goal) > 1.5f && time < 10; time += 0.05f)
    {
        const Vec3 next = WindTrajectoryEvaluator::GetPosition(shot.Trajectory, time, shot.Wind);
        if (const auto wall = Physics::Current().RayCast(last, next - last, Distance(last, next), Solid))
            return fmt::format("{}, {:.1f} m before {}", wall->Collider->Name(), Distance(wall->Point, goal),
                               target.Name());
        last = next;
    }
    return "";
}

/// An opponent may drive some way without coming near a mine.
void CheckDrive(const GameEntityScope& opponent, std::string_view place)
{
    if (auto* sensor = opponent.TryResolve<BotMovementSensor>())
        EXPECT_GE(std::max(sensor->GetFreeDistance(1, 3), sensor->GetFreeDistance(-1, 3)), 3) << place;
}

/// Who stands at the first place can be hit with a flat shot, and others at least from above.
void CheckArcs(const GameEntityScope& player, const GameEntityScope& opponent, std::span<const Ref<SpawnPoint>> places)
{
    for (const auto& [shooter, target] : {std::pair(&player, &opponent), {&opponent, &player}})
        EXPECT_EQ(FindObstacle(*shooter, *target, AimArc::Low), "");
    for (const Ref<SpawnPoint>& place : places)
    {
        opponent.Resolve<TankController>().SetPositionAndRotation(place->Position(), place->Rotation());
        Application::Current().Finish(Delay(0.5));
        CheckDrive(opponent, place->Name());
        for (const auto& [shooter, target] : {std::pair(&player, &opponent), {&opponent, &player}})
        {
            const std::string low = FindObstacle(*shooter, *target, AimArc::Low);
            if (!low.empty())
                EXPECT_EQ(FindObstacle(*shooter, *target, AimArc::High), "") << place->Name() << ", " << low;
        }
    }
}

/// Shells may fly 10 m beyond the ground, or up to a row of houses, and 40 m above it.
void CheckBounds(const LevelBounds& bounds, const Box& ground)
{
    const Vec3 half = ground.Size() / 2.f, top = ground.Center() + Axis::Up * half.y, middle = top + Axis::Up * 3.f;
    EXPECT_TRUE(bounds.Contains(top - Axis::Up * ground.Size().y) && bounds.Contains(top + Axis::Up * 40.f));
    for (const Vec3 out : {Axis::Forward, -Axis::Forward, Axis::Right, -Axis::Right})
    {
        const auto end = bounds.TryGetExitDistance(middle, middle + out * (std::abs(Dot(out, half)) + 10));
        EXPECT_TRUE(!end || Physics::Current().RayCast(middle, out, *end, Solid)) << "the bounds end too early";
    }
}

/// All that stands in the level lies in the sun's box: beside that, nothing casts a shadow.
void CheckSun(const Scene& scene)
{
    const SunShadow& sun = *SceneUtils::GetAllComponents<SunShadow>(scene).front();
    const Matrix4 toSun = sun.GetTransform().WorldToLocal();
    Box seen = Box::Nothing();
    for (Cindrel::VoxelsContainer* thing : SceneUtils::GetAllComponents<Cindrel::VoxelsContainer>(scene))
        if (const MeshRenderer& shape = *thing->MeshRenderer(); shape.StaticShadowCaster)
            seen.Encapsulate(TransformBox(toSun, shape.WorldBounds()));
    const float half = sun.Size / 2;
    const Box box({-half, -half, 0}, {half, half, sun.Distance});
    EXPECT_TRUE(box.Contains(seen.Min) && box.Contains(seen.Max)) << "the sun shines past " << scene.Name();
}

/// Blasts that dig leave soot, and no holes as black as their initial colour.
void CheckSoot(const Scene& scene)
{
    for (const ExplosiveObject* explosive : SceneUtils::GetAllComponents<ExplosiveObject>(scene))
        if (explosive->Damage.DamageRadius > 0)
            EXPECT_NE(explosive->Damage.DamageColor, Color()) << explosive->Object().Name();
}

int CountQuads(Cindrel::VoxelsContainer& thing)
{
    static std::map<std::shared_ptr<const Cindrel::VoxModelAsset>, int> known; // of levels that have gone, too
    const auto [quads, isNew] = known.try_emplace(thing.Asset());
    if (isNew)
        quads->second =
            Cindrel::VoxelMeshGenerationPipeline::GenerateMesh(thing.Data, {}, false)->Data()->VertexCount() / 4;
    return quads->second;
}

/// Its sides hold it, and it may break: there is water below.
bool IsIce(const Cindrel::VoxelsContainer& ground)
{
    const auto* ice = ground.Object().Get<Cindrel::DestructibleVoxels>();
    return ice && !Has(ice->SupportFaces(), Cindrel::VoxelSupportFaces::NegativeY);
}

/// No shell digs a hole through which one falls out of the world.
void CheckFloor(const Cindrel::VoxelsContainer& ground)
{
    const auto* land = ground.Object().Get<Cindrel::DestructibleVoxels>();
    if (land)
        EXPECT_FALSE(Has(land->DestroySupportVoxels(), Cindrel::VoxelSupportDestructionFlags::OnDamage))
            << ground.Name();
}

/// How high the rock rises that no shell breaks.
float RockOf(const Cindrel::VoxelsContainer& ground)
{
    const auto* land = ground.Object().Get<Cindrel::DestructibleVoxels>();
    if (!land) return ground.MeshRenderer()->WorldBounds().Max.y;
    float top = -100;
    for (const Cindrel::VoxelSupportBox& rock : land->SupportBoxes())
        top = std::max(top, ground.GetTransform().ToWorldPoint(Vec3(rock.Min() + rock.Size())).y);
    return top;
}

/// Nor does one dig oneself under the land beside it, where there is nothing.
void CheckRock(const std::vector<Cindrel::VoxelsContainer*>& land)
{
    for (const Cindrel::VoxelsContainer* ground : land)
        for (const Cindrel::VoxelsContainer* other : land)
        {
            const Box own = ground->MeshRenderer()->WorldBounds(), next = other->MeshRenderer()->WorldBounds();
            if (Box{own.Min - Vec3(0.1f), own.Max + Vec3(0.1f)}.Intersects(next))
                EXPECT_GE(RockOf(*ground), next.Min.y) << ground->Name() << " beside " << other->Name();
        }
}

/// The whole level, hills on the horizon included, can be drawn without a graphics card.
void CheckSize(const Scene& scene, const LevelBounds& bounds)
{
    int quads = 0;
    std::vector<Cindrel::VoxelsContainer*> land;
    for (SceneObject* top : scene.Roots())
    {
        std::vector<Cindrel::VoxelsContainer*> things;
        top->GetAllInChildren<Cindrel::VoxelsContainer>(things);
        for (Cindrel::VoxelsContainer* thing : things)
        {
            quads += CountQuads(*thing);
            if (thing->Object().Layer() != 1) continue;
            CheckBounds(bounds, thing->MeshRenderer()->WorldBounds());
            if (IsIce(*thing)) continue;
            CheckFloor(*thing);
            land.push_back(thing);
        }
    }
    CheckRock(land);
    EXPECT_LT(quads, 35'000);
}

TEST(Levels, LeaveRoomToDriveShootAndSee)
{
    PlayedGame game;
    game.BeginAndLoad();
    for (const auto& level : game.Get<LevelsConfig>().Configs)
    {
        SCOPED_TRACE(level->Id());
        const auto load = game.Get<CommandsFactory>().Create<LoadLevelCommand>()->WithLevel(level);
        const LogCapture log;
        game.application.Finish(load->ExecuteAsync());
        game.Play(2);
        for (const LogEntry& entry : log.Entries())
            EXPECT_EQ(entry.Level, LogLevel::Info) << entry.Text;
        Scope& services = SceneUtils::TryGetRootComponent<LevelScope>(Scenes::Current().Active())->Services();
        CheckSize(Scenes::Current().Active(), services.Get<LevelBounds>());
        CheckLand(Scenes::Current().Active(), services.Get<LevelBounds>());
        CheckRims(Scenes::Current().Active());
        CheckSoot(Scenes::Current().Active());
        const auto& places = services.Get<LevelConfigurator>();
        std::vector<Ref<SpawnPoint>> spawns = places.OpponentSpawns();
        spawns.push_back(places.PlayerSpawn());
        for (const Ref<SpawnPoint>& spawn : spawns)
        {
            CheckLine(*spawn);
            CheckWater(Scenes::Current().Active(), *spawn);
        }

        const GameplayRoster& roster = services.Get<LevelEntryPoint>().Roster();
        CheckBack(*roster.Player());
        CheckFront(*roster.Player());
        CheckArcs(*roster.Player(), *roster.Opponents()[0], places.OpponentSpawns());
        CheckShots(*roster.Player(), services.Get<LevelBounds>());
        CheckEnd(*roster.Player(), services.Get<LevelBounds>());
        CheckSun(Scenes::Current().Active());
    }
}

TEST(Levels, LetTheirWindBeSeenAndHeardWhileTheyAreAwake)
{
    for (const bool isWindy : {true, false})
    {
        PlayedGame game;
        game.Begin();
        game.Get<WindConfig>().WindyLevelProbability = isWindy;
        game.Load();
        const auto mixer = Assets::Current().Load<AudioMixer>("Configs/AudioMixer");
        mixer->SetLevel(mixer->Music.ExposedName, AudioMixer::Silence);
        const auto notice = [&game] {
            game.Play(2);
            const bool isHeard = game.Listen(2).Peak > 0.01f;
            int streaks = 0;
            for (const auto* wind : SceneUtils::GetAllComponents<WindEffectController>(Scenes::Current().Active()))
                streaks += wind->Object().GetInChildren<ParticleSystem>()->ParticleCount();
            return std::pair(streaks > 0, isHeard);
        };
        EXPECT_EQ(notice(), std::pair(isWindy, isWindy));
        game.application.Finish(game.Get<CommandsFactory>().Create<OpenHangarCommand>()->ExecuteAsync());
        EXPECT_EQ(notice(), std::pair(false, false));
        game.Get<HangarScreenViewModel>().Close.Execute();
        EXPECT_EQ(notice(), std::pair(isWindy, isWindy));
    }
}

TEST(Levels, GoWhereADeveloperWantsThemOnce)
{
    PlayedGame game;
    game.Begin();
    game.Get<RuntimeLevelSpoofer>().SaveLevelSpoofScene("Weir");
    game.Load();
    EXPECT_EQ(Scenes::Current().Active().Name(), "Weir");
    game.application.Finish(game.Get<CommandsFactory>().Create<LoadNextLevelCommand>()->ExecuteAsync());
    EXPECT_EQ(Scenes::Current().Active().Name(), "Millbrook");
}

} // namespace
