/*
 * Fires one kind of projectile on the proving ground and joins pictures of the flight into a
 * single wide sheet. Save advances the trial step by step while the camera rig moves from the tank
 * to the shot and perhaps on to its aftermath. The camera is enabled only within Capture. The view
 * from the side is taken last, when all ways are complete, yet it goes to the left end of the
 * sheet.
 */
#include "tools/proving-ground/Sheets.h"

#include "engine/async/Combine.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "engine/render/camera/Camera.h"
#include "engine/render/particles/LineRenderer.h"
#include "engine/ui/Canvas.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/scenes/GameCamera.h"

#include <cmath>
#include <numbers>

using namespace Engine;
using namespace KV;

namespace
{

// Both are 1200 high, because PutBeside needs pictures of one height.
constexpr IVec2 Phone{540, 1200}, Side{1500, 1200};
constexpr int PlacesToAMark = 12; // a quarter of a second
constexpr double BlastSeconds = 0.12;

/// They stand side by side, all of one height.
Picture PutBeside(const std::vector<Picture>& pictures)
{
    int width = 0;
    for (const Picture& picture : pictures)
        width += picture.Width();
    // The first picture sets the height of the sheet, so the list must not be empty.
    Picture sheet(width, pictures[0].Height());
    int left = 0;
    for (const Picture& picture : pictures)
    {
        for (int y = 0; y < picture.Height(); y++)
            for (int x = 0; x < picture.Width(); x++)
                sheet.At(left + x, y) = picture.At(x, y);
        left += picture.Width();
    }
    return sheet;
}

} // namespace

// The place must already hold a GameCamera and a Canvas: the first of each is taken without a
// check.
Sheets::Sheets(ProvingGround& ground, std::filesystem::path folder)
    : ground(ground), folder(std::move(folder)), camera(SceneUtils::GetAllComponents<GameCamera>(ground.Place())[0]),
      buttons(SceneUtils::GetAllComponents<Canvas>(ground.Place())[0]->Object()),
      rig(Instantiate(Assets::Current().Load<CameraRig>("Battle/CameraRig"), {.In = ground.Place()}))
{
    rig->Construct(*camera);
    camera->Camera().SetEnabled(false); // drawing takes its time
}

std::string Sheets::Save(const std::string& kind)
{
    // The previous call has left the display at the size of the side view.
    Application::Current().Display().Resize(Phone.x, Phone.y);
    // One object serves for several kinds, so each trial has to start with both flags down.
    isFollowing = hasLanded = false;
    ArsenalTrial trial(ground, kind);
    Forget(rig->ChangeModeAsync(GameplayCameraMode::PlayerVehicle,
                                {ground.Tank().GetTransform(), ground.Tank().GetTransform()}, {}));

    std::vector<Picture> seen;
    double ended = 0;
    while (trial.Advance())
    {
        // The target is known only once Tracking is done. Until then the view stays with the tank.
        if (!isFollowing && trial.Shot() && trial.Shot()->Tracking.IsDone()) Follow(trial);
        if (isFollowing) LookAtAftermath(trial);
        if (trial.Ways().empty()) continue;
        // The length of the list tells what is still to come: at 0 the flight, at 1 the blast. If
        // a way ends after 0.5 s, the flight is still taken first, just after 0.8 s, and the blast
        // follows in the same pass, as 0.62 s have gone by.
        if (seen.empty() && trial.Seconds() > 0.8) seen.push_back(Capture());
        if (ended == 0 && trial.Ways()[0].HasEnded) ended = trial.Seconds();
        if (seen.size() == 1 && ended > 0 && trial.Seconds() > ended + BlastSeconds) seen.push_back(Capture());
    }
    seen.push_back(Capture());
    seen.insert(seen.begin(), LookFromTheSide(trial));
    PutBeside(seen).Save(folder / (kind + ".png"));
    return trial.Figures();
}

void Sheets::Follow(const ArsenalTrial& trial)
{
    // Keeps Save from changing the mode again at each step.
    isFollowing = true;
    const Ref<Transform> target = trial.Shot()->Tracking.Result().Target;
    Forget(rig->ChangeModeAsync(GameplayCameraMode::Projectile, {target, target}, {}));
}

/// The view that a battle takes when a kind has more to show after its flight.
void Sheets::LookAtAftermath(const ArsenalTrial& trial)
{
    const ShotTracking& tracking = trial.Shot()->Tracking.Result();
    if (hasLanded || !tracking.AftermathStarted.IsDone()) return;
    // Set even if no aftermath follows, so that the question is settled once for each trial.
    // Cancellation is checked before the result is read.
    hasLanded = true;
    if (tracking.AftermathStarted.IsCancelled() || !tracking.AftermathStarted.Result()) return;
    Forget(rig->ChangeModeAsync(GameplayCameraMode::ProjectileAftermath, {tracking.Target, tracking.Target}, {}));
}

Picture Sheets::Capture()
{
    camera->Camera().SetEnabled(true);
    // A step of zero seconds draws the frame without moving the trial on.
    Application::Current().Step(0);
    Picture picture = CaptureFrame();
    camera->Camera().SetEnabled(false);
    return picture;
}

Picture Sheets::LookFromTheSide(const ArsenalTrial& trial)
{
    constexpr Color32 colors[] = {{255, 90, 40},  {255, 210, 40},  {60, 200, 255},
                                  {230, 80, 220}, {120, 255, 120}, {255, 255, 255}};
    for (std::size_t i = 0; i < trial.Ways().size(); i++)
    {
        const std::vector<Vec3>& places = trial.Ways()[i].Places;
        const Color32 color = colors[i % std::size(colors)];
        Draw(places, 0.15f, color);
        // Short upright strokes, starting with the first place of the way.
        for (std::size_t place = 0; place < places.size(); place += PlacesToAMark)
            Draw({places[place] - Vec3(0, 0.16f, 0), places[place] + Vec3(0, 0.16f, 0)}, 0.32f, color);
        std::vector<Vec3> ring;
        // The 32 points end at an angle of 6.2, not at the full 6.28. The gap that remains is
        // about 0.06 long, less than the width of the line. The ring has one x throughout, so it
        // faces the camera, which looks along that axis.
        for (float angle = 0; angle <= 2.01f * std::numbers::pi_v<float>; angle += 0.2f)
            ring.push_back(places.back() + Vec3(0, std::sin(angle), std::cos(angle)) * 0.7f);
        Draw(ring, 0.08f, color);
    }

    Application::Current().Display().Resize(Side.x, Side.y);
    // With the brain on, the rig could move the camera away from the pose that is set here.
    camera->Brain().SetEnabled(false);
    const Vec3 start = ground.StartOf("Range").Position();
    const Vec3 eye = start + Vec3(36, 13, 17);
    // Looks straight across the range from 36 to the side, and about 14 degrees down: 9 lower over
    // a distance of 36.
    camera->GetTransform().SetPose(eye, LookRotation(start + Vec3(0, 4, 17) - eye));
    const float usual = std::exchange(camera->Camera().FieldOfView, 46);
    buttons->SetActive(false);
    Picture picture = Capture();
    // From here on all is put back for the next trial: buttons, field of view, brain, and the
    // scene without its lines. Only the display keeps its size, which Save sets itself.
    buttons->SetActive(true);
    camera->Camera().FieldOfView = usual;
    camera->Brain().SetEnabled(true);
    for (const Ref<SceneObject>& line : lines)
        Destroy(line);
    lines.clear();
    return picture;
}

void Sheets::Draw(std::vector<Vec3> points, float width, Color32 color)
{
    SceneObject& object = ground.Place().Create("Line");
    auto& line = object.Add<LineRenderer>();
    line.Points = std::move(points);
    line.Width = width;
    line.Colors = Gradient::Between(ToColor(color), ToColor(color));
    // Remembered so that LookFromTheSide can destroy it after the picture.
    lines.emplace_back(object);
}
