/*
 * Drives one kind of vehicle over many strips of voxel ground at once and writes down how it
 * fared. Each trial is a coroutine that waits for a common start; those with ground of their own
 * lay it out before that, so that colliders and craters are ready when the first tank appears. Run
 * then steps the application until the tasks are done and joins their results in the order of its
 * table. The trials share the count of lanes, the list of craters and the start signal, so one
 * DriveTrials serves for one Run.
 */
#include "game/rehearsal/proving/DriveTrials.h"

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/async/Waits.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/physics/Contact.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/battle/water/WaterBody.h"
#include "game/combat/entities/EntityHealth.h"
#include "game/meta/vehicles/PlayerVehiclesConfig.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/recipes/ModelRecipe.h"
#include "voxels/recipes/ModelShapes.h"

#include <algorithm>
#include <fmt/format.h>
#include <functional>
#include <numeric>

namespace KV
{

using Cindrel::ModelRecipe;
using Cindrel::ModelStep;

namespace
{

constexpr double FrameTime = 0.02;
constexpr int LanesInRow = 12;
// With cells of 0.2 m a lane is 9.6 m wide and 3.2 m deep, and 1.6 m of it lie behind the tank.
// Lanes stand 12 m apart, which is just their width when cells measure 0.25 m.
constexpr int Width = 48, Depth = 16, Start = 8; // of a lane, in cells
constexpr float CraterDistance = 6;
constexpr double Patience = 20;

/// Hears when the hull runs into something.
class HullWatch : public Component, public IContactListener
{
public:
    // Grows only when touching goes from 0 to 1: two boxes that hit together add one, and the next
    // knock counts once both have let go.
    int Touches = 0;

    /// One knock may reach several of its boxes.
    void OnContactEnter(const Contact&) override { Touches += touching++ == 0; }

    void OnContactExit(const Contact&) override { touching--; }

private:
    int touching = 0;

    BOOST_DESCRIBE_CLASS(HullWatch, (Component), (), (), ())
};

Task<double> TimeUntil(std::function<bool()> condition)
{
    const double begin = Clock::Current().Now();
    const auto passed = [begin] { return Clock::Current().Now() - begin; };
    co_await WaitUntil([&] { return condition() || passed() > Patience; });
    co_return passed();
}

// Three numbers for the corner and three for the size, in cells: {0, Depth, 24, Width, 2, 76} lies
// on the surface, is 2 high and reaches from 24 to 100.
ModelStep Fill(std::array<int, 6> box)
{
    return {.Box = box, .Color = "earth"};
}

// Empties cells that earlier steps have filled, so a cut must come after them.
ModelStep Cut(std::array<int, 6> box)
{
    return {.Box = box, .Color = "none"};
}

ModelRecipe Level(int length)
{
    return {.Size = {Width, Depth + 8, length},
            .Colors = {{"earth", {{{122, 91, 61}}}}},
            .Steps = {Fill({0, 0, 0, Width, Depth, length})}};
}

/// A tank and the hand that holds its throttle.
class Driver
{
public:
    // The member tank is declared first, because Body() already reads it for origin. The origin is
    // taken right at the spawn, before the springs settle.
    explicit Driver(VehicleScope& scope) : tank(scope), origin(Body().Position()), hull(scope.Object().Add<HullWatch>())
    {
        Get<BotVehicleInputController>().IsMovementActive().Set(true);
    }

    void Press(float throttle) const { Get<BotVehicleInputController>().SetThrottle(throttle); }

    RigidBody& Body() const { return *tank->Get<RigidBody>(); }

    /// Since the beginning.
    Vec3 Way() const { return Body().Position() - origin; }

    float Speed() const { return Length(Body().Velocity()); }

    int HullTouches() const { return hull->Touches; }

    bool IsAlive() const { return Get<EntityHealth>().IsAlive().Value(); }

    template <class T>
    T& Get() const
    {
        return tank->Resolve<T>();
    }

    /// Makes room for the others.
    void Leave() const { tank->Dispose(); }

private:
    Ref<VehicleScope> tank;
    Vec3 origin;
    Ref<HullWatch> hull;
};

/// Each lane is a task that tells what happened on it.
class DriveTrials : public Living
{
public:
    explicit DriveTrials(ProvingGround& ground) : ground(ground) {}

    /// One line a lane.
    std::string Run();

private:
    /// The ground of one lane; its surface begins under the tank.
    struct Land
    {
        Cindrel::ModelRecipe Recipe;
        float Cell = 0.2f;
        Quaternion Tilt;
    };

    struct Crater
    {
        float Radius, Beside; // the middle of the lane
    };

    enum class Way
    {
        Through,
        Back,
        Stuck
    };

    Task<std::string> DriveFlat();
    Task<std::string> Climb(float slope);
    Task<std::string> DriveAcross(float slope);
    Task<std::string> DriveOver(std::vector<Cindrel::ModelStep> obstacle);
    Task<std::string> CrossCraters();
    Task<Way> CrossCrater(Crater crater);
    Task<std::string> CrossFields();
    Task<float> CrossField(int height, int number);
    Task<std::string> GetUp(float roll);
    Task<std::string> ComeBack(Vec3 place, Vec3 velocity);
    Task<std::string> Drown();
    Task<std::string> LeaveLevel();

    /// Lays out the ground; when all is laid out, brings a tank onto it.
    Task<Driver> Begin(Land land, std::optional<Crater> crater = {});
    Vec3 LayOut(const Land& land);
    Task<Driver> Enter(VehicleSpawnPose pose);

    ProvingGround& ground;
    int lanes = 0;
    std::vector<std::pair<Vec3, float>> craters; // to be blasted
    CompletionSource<> start;
};

std::string DriveTrials::Run()
{
    // Filling the table calls each trial, which runs up to its wait for start. After that the
    // lanes are laid out and the list of craters is full, as the lines below need it.
    const std::pair<std::string, Task<std::string>> trials[] = {
        {"Flat", DriveFlat()},
        {"Slope of 15°", Climb(15)},
        {"Slope of 30°", Climb(30)},
        {"Slope of 45°", Climb(45)},
        {"Across 40°", DriveAcross(40)},
        {"Step of 0.5 m", DriveOver({Fill({0, Depth, 24, Width, 2, 76})})},
        {"Step of 1 m", DriveOver({Fill({0, Depth, 24, Width, 4, 76})})},
        {"Gap of 1.5 m", DriveOver({Cut({0, 0, 24, Width, Depth, 6})})},
        {"Gap of 2 m", DriveOver({Cut({0, 0, 24, Width, Depth, 8})})},
        {"48 craters", CrossCraters()},
        {"24 hilly fields", CrossFields()},
        {"On its side", GetUp(90)},
        {"On its back", GetUp(180)},
        {"1 m aside", ComeBack({1, 0.1f, 0}, {})},
        {"Thrown up", ComeBack({0, 0.1f, 0}, {1, 9, 0})},
        {"Pool", Drown()},
        {"Edge", LeaveLevel()},
    };
    // Blast finds the ground by its colliders, so these must be there first.
    ground.WaitForGround();
    std::vector<Task<>> holes;
    for (const auto& [center, radius] : craters)
        holes.push_back(ground.Blast(center, radius));
    Application::Current().Finish(WhenAll(std::move(holes)));
    start.TrySetResult();

    std::string lines;
    for (const auto& [lane, figures] : trials)
    {
        // A step moves all lanes on, so the others drive as well while one is waited for, and
        // later lines may be done already.
        while (!figures.IsDone())
            Application::Current().Step(FrameTime);
        lines += fmt::format("{:<18}{}\n", lane, figures.Result());
    }
    return lines;
}

/// Gives the place on its surface where the tank begins.
Vec3 DriveTrials::LayOut(const Land& land)
{
    const ModelRecipe& recipe = land.Recipe;
    const Cindrel::VoxelGrid cells(recipe.Size.x, recipe.Size.y, recipe.Size.z);
    for (const ModelStep& step : recipe.Steps)
        DrawStep(cells, recipe, step, {});
    const auto model = std::make_shared<Cindrel::VoxModelAsset>("Trial");
    model->SetData(cells, Cindrel::VoxDataCompression::None);

    // Twelve lanes to a row, rows 40 m apart: lane 13 stands at x = 12, z = 130. The longest, 180
    // cells of 0.2 m, take 36 m and so fit between the rows.
    const Vec3 place(static_cast<float>(lanes % LanesInRow) * 12, 0, 90 + static_cast<float>(lanes / LanesInRow) * 40);
    lanes++;
    SceneObject& lane = ground.Place().Create("Trial");
    lane.GetTransform().SetPose(place, land.Tilt);
    SceneObject& object = ground.Place().Create("Land", lane);
    object.GetTransform().SetLocalScale(Vec3(1, 1, 1) * land.Cell);
    // Puts the middle of the surface, Start cells from the near end, at the lane's origin, where
    // the tank begins and about which the lane is tilted. With cells of 0.2 m the shift is (-4.8,
    // -3.2, -1.6).
    object.GetTransform().SetLocalPosition(Vec3(-Width / 2, -Depth, -Start) * land.Cell);
    object.Add<Cindrel::VoxelsContainer>().SetAsset(model);
    object.Add<Cindrel::DestructibleVoxels>();
    return place;
}

Task<Driver> DriveTrials::Begin(Land land, std::optional<Crater> crater)
{
    const Vec3 place = LayOut(land);
    // Reckoned without the tilt, so it suits level lanes. It must be noted before the wait, as Run
    // reads the list before it gives the start.
    if (crater) craters.emplace_back(place + Vec3(crater->Beside, 0, CraterDistance), crater->Radius);
    co_await start.GetTask();
    co_return co_await Enter({place, land.Tilt, land.Tilt * Axis::Forward});
}

Task<Driver> DriveTrials::Enter(VehicleSpawnPose pose)
{
    const Driver driver(ground.AddTank(
        pose, [](Builder& builder) { builder.Add<BotVehicleInputController>().As<IVehicleInputController>(); }));
    co_await Delay(1); // its springs settle
    co_return driver;
}

Task<std::string> DriveTrials::DriveFlat()
{
    const Driver tank = co_await Begin({Level(120)});
    tank.Press(1);
    co_await Delay(0.5);
    const float speed = tank.Speed();
    co_await Delay(2);
    // Noted as the throttle is let go, so that the rest of the way is the braking distance.
    const Vec3 braked = tank.Way();
    tank.Press(0);
    co_await Delay(2);
    co_return fmt::format("{:.2f} m/s after half a second, {:.2f} m to a stop", speed, Distance(tank.Way(), braked));
}

Task<std::string> DriveTrials::Climb(float slope)
{
    const Driver tank = co_await Begin({Level(100), 0.2f, AngleAxis(-slope, Axis::Right)});
    // The creep is counted from where the tank has settled, not from its spawn, or the sinking of
    // the springs would be part of it.
    const Vec3 parked = tank.Way();
    co_await Delay(10);
    const float moved = Distance(tank.Way(), parked);
    tank.Press(1);
    co_await Delay(3);
    co_return fmt::format("moves {:.1f} mm in 10 s, climbs at {:.2f} m/s", 1000 * moved, tank.Speed());
}

Task<std::string> DriveTrials::DriveAcross(float slope)
{
    // Tilted about the direction of travel, so that the slope falls to one side and x tells how
    // far the tank has slid.
    const Driver tank = co_await Begin({Level(160), 0.2f, AngleAxis(slope, Axis::Forward)});
    tank.Press(1);
    co_await Delay(5);
    co_return fmt::format("{:.2f} m beside its line at {:.2f} m/s", std::abs(tank.Way().x), tank.Speed());
}

Task<std::string> DriveTrials::DriveOver(std::vector<ModelStep> obstacle)
{
    // With cells of 0.25 m the obstacle begins (24 - 8) × 0.25 = 4 m ahead of the tank, and 2 or 4
    // cells of height make steps of 0.5 or 1 m.
    Land land{Level(100), 0.25f};
    std::ranges::move(obstacle, std::back_inserter(land.Recipe.Steps));
    const Driver tank = co_await Begin(std::move(land));
    tank.Press(1);
    co_await Delay(5);
    co_return fmt::format("{:.1f} m in 5 s, {} knocks on the hull", tank.Way().z, tank.HullTouches());
}

Task<std::string> DriveTrials::CrossCraters()
{
    std::vector<Task<Way>> tanks;
    // Twelve tanks for each radius, which meet the crater from 1.65 m on one side of its middle to
    // 1.65 m on the other, 0.3 m apart.
    for (const float radius : {1.5f, 2.f, 2.5f, 3.f})
        for (int i = 0; i < 12; i++)
            tanks.push_back(CrossCrater({radius, -1.65f + 0.3f * static_cast<float>(i)}));
    const std::vector<Way> ways = co_await WhenAll(std::move(tanks));
    const auto count = [&](Way way) { return std::ranges::count(ways, way); };
    // Those that are through count as out again too: 40 through, 5 back and 3 stuck give 40 and
    // 45.
    co_return fmt::format("{} through, {} out again", count(Way::Through), std::ssize(ways) - count(Way::Stuck));
}

Task<DriveTrials::Way> DriveTrials::CrossCrater(Crater crater)
{
    const Driver tank = co_await Begin({Level(85)}, crater);
    const float rim = crater.Radius + 1;
    // Seconds for each direction, more for slow tanks: at 3 m/s, 1 + 0.9 is cut to 1 and gives 8;
    // at 2 m/s, 1.5 + 0.9 is cut to 2 and gives 16.
    const int patience = 8 * std::max(1, static_cast<int>(3 / tank.Get<TankController>().MaxSpeed() + 0.9f));
    tank.Press(1);
    // Looks once a second. With a radius of 2 m the tank is through at 9 m and back at 3 m, a
    // metre beyond the edge on either side. Only one that fails to get through spends time in
    // reverse.
    for (int i = 0; i < patience && tank.Way().z < CraterDistance + rim; i++)
        co_await Delay(1);
    const bool isThrough = tank.Way().z >= CraterDistance + rim;
    tank.Press(-1);
    for (int i = 0; i < patience && !isThrough && tank.Way().z > CraterDistance - rim; i++)
        co_await Delay(1);
    const bool isBack = tank.Way().z <= CraterDistance - rim;
    tank.Leave();
    co_return isThrough ? Way::Through : isBack ? Way::Back : Way::Stuck;
}

Task<std::string> DriveTrials::CrossFields()
{
    std::vector<Task<float>> tanks;
    for (const int height : {6, 9, 12, 15}) // cells from the deepest hollow to the highest hill
        for (int i = 0; i < 6; i++)
            tanks.push_back(CrossField(height, i));
    const std::vector<float> speeds = co_await WhenAll(std::move(tanks));
    const float all = std::accumulate(speeds.begin(), speeds.end(), 0.f);
    const auto stuck = std::ranges::count_if(speeds, [](float speed) { return speed < 1; });
    co_return fmt::format("{:.2f} m/s on average, {} stuck", all / static_cast<float>(speeds.size()), stuck);
}

Task<float> DriveTrials::CrossField(int height, int number)
{
    Land land{Level(180)};
    // Takes the place of the level fill. For a height of 12 the hills lie between 10 and 22 cells,
    // and Wave and At differ from field to field. The cut and the fill come last, to flatten the
    // first 16 cells, where the tank stands.
    land.Recipe.Steps = {{.Hills = {{Depth - height / 2, Depth + height / 2}},
                          .Layers = {{"earth", 1}},
                          .Wave = 24 + 2 * number,
                          .At = {1000 * number, 0, 1000 * height}},
                         Cut({0, Depth, 0, Width, 8, 2 * Start}),
                         Fill({0, 0, 0, Width, Depth, 2 * Start})};
    const Driver tank = co_await Begin(std::move(land));
    tank.Press(1);
    co_await Delay(10);
    // Progress along the lane, not speed of travel: a tank that made less than 10 m in the 10 s
    // counts as stuck in CrossFields.
    const float speed = tank.Way().z / 10;
    tank.Leave();
    co_return speed;
}

Task<std::string> DriveTrials::GetUp(float roll)
{
    const Driver tank = co_await Begin({Level(60)});
    tank.Body().SetPose(tank.Body().Position() + Vec3(0, 1.2f, 5), AngleAxis(roll, Axis::Forward));
    // The y of its up axis is 0 on its side and -1 on its back; above 0.97 it leans by less than
    // about 14°.
    const double time = co_await TimeUntil([tank] { return (tank.Body().Rotation() * Axis::Up).y > 0.97f; });
    co_return fmt::format("upright after {:.1f} s", time);
}

Task<std::string> DriveTrials::ComeBack(Vec3 place, Vec3 velocity)
{
    const Driver tank = co_await Begin({Level(60)});
    tank.Body().SetPose(tank.Body().Position() + place, {});
    tank.Body().SetVelocity(velocity);
    co_await Delay(3);
    // Way counts from the spawn, not from where the tank was put, so one that is back on its line
    // reads 0 and one that stayed 1 m aside reads 1.
    co_return fmt::format("{:.2f} m beside its line after 3 s", std::abs(tank.Way().x));
}

Task<std::string> DriveTrials::Drown()
{
    // This trial uses the pool of the scene and never calls Begin, so it waits for the start
    // itself.
    co_await start.GetTask();
    const SpawnPoint& bank = ground.StartOf("Pool");
    const Driver tank = co_await Enter({bank.Position(), bank.Rotation(), bank.AimForward()});
    tank.Press(1);
    // The time of this wait is dropped; the figure counts from when Depth has reached 1, or from
    // the end of the patience.
    co_await TimeUntil([tank] { return tank.Get<WaterBody>().Depth() >= 1; });
    co_return fmt::format("dead after {:.1f} s", co_await TimeUntil([tank] { return !tank.IsAlive(); }));
}

Task<std::string> DriveTrials::LeaveLevel()
{
    const Driver tank = co_await Begin({Level(60)});
    tank.Body().SetPose({0, 0, -50}, {});
    co_return fmt::format("dead after {:.1f} s", co_await TimeUntil([tank] { return !tank.IsAlive(); }));
}

} // namespace

std::string MeasureDriving()
{
    std::string figures;
    for (const auto& vehicle : Assets::Current().Load<PlayerVehiclesConfig>("Configs/PlayerVehicles")->Configs)
    {
        // Each vehicle gets a new ground, without craters or tanks of the one before. Vehicle must
        // be set before Run, since tanks are made from it.
        const auto ground = std::make_shared<ProvingGround>();
        ground->Vehicle = vehicle->Id();
        figures += fmt::format("{}{}\n{}", figures.empty() ? "" : "\n", vehicle->Id(),
                               std::make_shared<DriveTrials>(*ground)->Run());
    }
    return figures;
}

} // namespace KV
