/*
 * Finds camera views in which the end of a level's land shows. PlanViews gathers places from the
 * spawn points and from simulated shots that Follow traces to their end. For each window, Studio
 * then puts the game's camera rig at each place, paints the sky below the horizon in a glaring
 * colour and captures the frame. Whatever paint CountPainted finds there isn't hidden by land.
 * MeasureEdges prints the sums and saves the views with the most paint.
 */
#include "tools/levels/Edges.h"

#include "engine/async/Combine.h"
#include "engine/host/Application.h"
#include "engine/physics/Physics.h"
#include "engine/render/Environment.h"
#include "engine/render/Graphics.h"
#include "engine/render/camera/VirtualCamera.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/battle/cameras/CameraRig.h"
#include "game/combat/level/LevelConfigurator.h"
#include "game/combat/wind/WindTrajectoryEvaluator.h"
#include "game/common/WireboxProvider.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/scenes/GameCamera.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/LevelScope.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fmt/format.h>

using namespace KV;

namespace
{

constexpr IVec2 Windows[] = {{630, 270}, {270, 630}};
constexpr Color Paint{1, 0, 1};
constexpr int Speck = 2;     // pixels: a seam between two faces, and no end
constexpr float Reach = 250; // metres: the camera draws a little more

struct View
{
    GameplayCameraMode Mode;
    Vec3 Place;
    Quaternion Heading;
};

struct Sight
{
    int Painted; // pixels
    float Away;  // from the player
    Picture Shown;
};

struct Shot
{
    std::vector<View> Views;
    bool IsSunken = false; // it has found no ground
};

float BottomOf(const LevelBounds& bounds)
{
    return bounds.GetTransform().Position().y - bounds.GetHalfSize().y;
}

/// From a quarter of the way, from before the end, and what the player looks at afterwards.
Shot Follow(const VehicleAimSolution& aim, const LevelBounds& bounds)
{
    constexpr float step = 0.05f;
    const auto at = [&](float time) { return WindTrajectoryEvaluator::GetPosition(aim.Trajectory, time, aim.Wind); };
    const LookFor land{LayerMask::All(), Triggers::Include};
    float time = step;
    std::optional<Hit> end;
    // The first pass tests the stretch from 0 to 0.05 s. The step is added after a hit too, so
    // time ends one step past the stretch that was hit: a hit between 1.95 and 2 leaves 2.05.
    for (; !end && bounds.Contains(at(time)); time += step)
    {
        const Vec3 last = at(time - step), way = at(time) - last;
        end = Physics::Current().RayCast(last, way, Length(way), land);
    }
    const auto headingAt = [&](float moment) { return LookRotation(at(moment + step) - at(moment)); };
    // With no hit the shell has left the bounds. Only leaving them below means that it went
    // through the land; one that leaves at the side has just flown far.
    Shot shot{.IsSunken = !end && at(time).y < BottomOf(bounds)};
    for (const float moment : {time / 4, time * 0.9f})
        shot.Views.push_back({GameplayCameraMode::Projectile, at(moment), headingAt(moment)});
    // Where nothing was hit, the camera looks at the first point outside the bounds.
    shot.Views.push_back({GameplayCameraMode::ProjectileAftermath, end ? end->Point : at(time), headingAt(time)});
    return shot;
}

/// The battle's cameras, before a painted sky.
class Studio
{
public:
    Studio(const Scene& scene, float bottom)
        : scene(scene), rig(*SceneUtils::GetAllComponents<CameraRig>(scene).front()),
          sky(*SceneUtils::GetAllComponents<Environment>(scene).front()), day(sky.Background), bottom(bottom),
          seen(scene.Create("Seen").GetTransform())
    {}

    Picture Take(const View& view)
    {
        const auto& camera = *WireboxProvider::Resolve<GameCamera>();
        seen->SetPose(view.Place, view.Heading);
        Forget(rig.ChangeModeAsync(view.Mode, {seen, seen, view.Heading}, Token()));
        // Without the jump and the cut, the camera could still be gliding from the view before
        // when the frame is captured.
        for (VirtualCamera* other : SceneUtils::GetAllComponents<VirtualCamera>(scene))
            other->Jump();
        camera.Brain().Cut();
        // The first drawing brings the camera to its place, since the paint depends on its height;
        // the second shows the paint.
        Application::Current().Redraw();
        PaintBelow(camera.GetTransform().Position().y - bottom);
        Application::Current().Redraw();
        return CaptureFrame();
    }

    int Triangles() const { return Graphics::Current().Statistics().front().Triangles; }

private:
    /// Land that lies farther away than one can see hides nothing, so a strip below the horizon stays as it is.
    void PaintBelow(float height)
    {
        constexpr float steps = 256; // in which the sky is drawn
        // In the gradient 0.5 is the horizon and 0 straight down. From 50 m above the bottom, land
        // 250 m away lies 11.3 degrees below the horizon: 0.5 - 11.3 / 180 is 0.437, and rounded
        // down to a step 111 / 256.
        const float seen = 0.5f - ToDegrees(std::atan(std::max(height, 0.f) / Reach)) / 180;
        const float horizon = std::floor(seen * steps) / steps;
        // Two keys at the same time make a hard edge. The other colours come from day, the sky as
        // it was at first, so paint from the view before never stays.
        std::vector<ColorKey> keys{{0, Paint}, {horizon, Paint}, {horizon, day.Evaluate(horizon)}};
        std::ranges::copy_if(day.ColorKeys, std::back_inserter(keys),
                             [&](const ColorKey& key) { return key.Time > horizon; });
        sky.Background.ColorKeys = std::move(keys);
    }

    Scene scene;
    CameraRig& rig;
    Environment& sky;
    const Gradient day;
    const float bottom; // no land lies deeper
    Ref<Transform> seen;
};

int CountPainted(const Picture& picture)
{
    // Not an exact match, so paint that the drawing changes a little still counts.
    return static_cast<int>(std::ranges::count_if(
        picture.Pixels(), [](Color32 pixel) { return pixel.r > 200 && pixel.g < 60 && pixel.b > 200; }));
}

/// Whom the battle shows, and what it shows of seventy shots. Tells how many of these sink through the land.
std::vector<View> PlanViews(Scope& level)
{
    const auto& places = level.Get<LevelConfigurator>();
    const SpawnPoint& player = *places.PlayerSpawn();
    // The player's place has to come first: MeasureEdges measures distances from it and reads the
    // triangles of that view.
    std::vector<View> views{{GameplayCameraMode::PlayerVehicle, player.Position(), player.Rotation()},
                            {GameplayCameraMode::PlayerDeath, player.Position(), player.Rotation()}};
    for (const Ref<SpawnPoint>& opponent : places.OpponentSpawns())
        views.push_back({GameplayCameraMode::OpponentEntity, opponent->Position(), opponent->Rotation()});
    const auto& aim = level.Get<LevelEntryPoint>().Roster().Player()->Resolve<VehicleAimSystem>();
    int shells = 0, sunken = 0;
    // Ten directions by seven heights make the seventy shots, with three views each.
    for (float yaw = -45; yaw <= 45; yaw += 10)
        for (const float pitch : {5.f, 15.f, 25.f, 35.f, 45.f, 55.f, 70.f})
        {
            const Shot shot = Follow(*aim.CreateSolution({pitch, yaw}), level.Get<LevelBounds>());
            std::ranges::copy(shot.Views, std::back_inserter(views));
            shells++;
            sunken += shot.IsSunken;
        }
    std::printf("%d of %d shells sink through the land\n", sunken, shells);
    return views;
}

} // namespace

void MeasureEdges(const Scene& scene, const std::filesystem::path& folder)
{
    Scope& level = SceneUtils::GetAllComponents<LevelScope>(scene).front()->Services();
    const std::vector<View> views = PlanViews(level);
    Studio studio(scene, BottomOf(level.Get<LevelBounds>()));
    for (const IVec2 window : Windows)
    {
        Application::Current().Display().Resize(window.x, window.y);
        std::vector<Sight> sights;
        std::vector<int> triangles;
        for (const View& view : views)
        {
            Picture picture = studio.Take(view);
            // The braces evaluate from left to right, so the paint is counted before the picture
            // is moved away.
            sights.push_back({CountPainted(picture), Distance(view.Place, views.front().Place), std::move(picture)});
            triangles.push_back(studio.Triangles());
        }
        const auto faults = std::ranges::count_if(sights, [](const Sight& sight) { return sight.Painted > Speck; });
        std::printf("%dx%d: %td of %zu views show the end of the world; %d triangles in the player's\n", window.x,
                    window.y, faults, views.size(), triangles.front());
        // Most paint first, and among equals the place farthest from the player.
        std::ranges::sort(sights, std::greater(),
                          [](const Sight& sight) { return std::pair(sight.Painted, sight.Away); });
        std::vector<Picture> worst;
        for (const Sight& sight : std::span(sights).first(6))
            worst.push_back(sight.Shown);
        Arrange(worst, 3).Save(folder / fmt::format("edges-{}x{}.png", window.x, window.y));
    }
}
