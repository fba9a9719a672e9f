/*
 * Runs the game without a display, brings it to one level and reports on it in pictures and
 * numbers. Run reads the script first, then Open steps the game until the level has stood for a
 * while. From there the work goes to MeasureEdges, or to a LevelView that looks around by itself
 * or does the steps of the script at their moments. The game's time moves only as these functions
 * step the application.
 */
#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/TemplateFile.h"
#include "engine/ui/Canvas.h"
#include "game/app/Game.h"
#include "game/battle/aim/PlayerTrajectoryPreviewView.h"
#include "game/combat/entities/EntityHealth.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/impacts/ImpactEffectExecutor.h"
#include "game/combat/level/LevelConfigurator.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectConfig.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/common/WireboxProvider.h"
#include "game/common/pooling/PoolingSystem.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/scenes/GameCamera.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelScope.h"
#include "game/levels/RuntimeLevelSpoofer.h"
#include "tools/levels/Edges.h"
#include "tools/levels/Script.h"
#include "voxels/VoxelsContainer.h"

#include <cstdio>
#include <fmt/format.h>

using namespace KV;

namespace
{

constexpr const char* Usage = R"(Shows a level, without a display.
    levels Harbour                      from the player's place and from the opponents', from above and from the side
    levels Harbour --script FILE        what happens there when something goes off: see tools/levels/Script.h
    levels Harbour --edges              how often shells and cameras meet the end of the world, and the worst views
)";

const Setting PicturesSetting("pictures", "FOLDER", "takes the pictures, in place of /tmp/levels");
const Setting ScriptSetting("script", "FILE", "says what happens");
const Setting EdgesSetting("edges", "", "looks for the end of the world");

/// One level of the running game, and a camera that goes anywhere.
class LevelView
{
public:
    // The level must already stand: the references go to the first LevelScope and
    // LevelConfigurator in the scene, and hold only as long as it is loaded.
    LevelView(const Scene& scene, std::filesystem::path folder)
        : scene(scene), folder(std::move(folder)), level(*SceneUtils::GetAllComponents<LevelScope>(scene).front()),
          places(*SceneUtils::GetAllComponents<LevelConfigurator>(scene).front())
    {}

    /// From anywhere, and without the arcs and signs that help the player to aim.
    void Look(Vec3 from, Vec3 to) const
    {
        for (const PlayerTrajectoryPreviewView* arcs : SceneUtils::GetAllComponents<PlayerTrajectoryPreviewView>(scene))
            arcs->Object().SetActive(false);
        for (const Canvas* sign : SceneUtils::GetAllComponents<Canvas>(scene, Inactive::Include))
            sign->Object().SetActive(false);
        auto& camera = *WireboxProvider::Resolve<GameCamera>();
        // Otherwise the brain would move the camera back to the battle's view in the next frame.
        // It stays off from here on.
        camera.Brain().SetEnabled(false);
        camera.Camera().GetTransform().SetPose(from, LookRotation(to - from));
    }

    void Save(const std::string& name) const { CaptureFrame().Save(folder / name); }

    /// From each vehicle as its player sees it, and three views of all.
    void LookAround() const
    {
        const Vec3 player = places.PlayerSpawn()->Position();
        // Before the first Take, since that hides the aiming signs and takes the camera from the
        // game.
        Save("start.png");
        Vec3 last = player;
        int count = 0;
        for (const Ref<SpawnPoint>& opponent : places.OpponentSpawns())
        {
            last = opponent->Position();
            // Level, as the difference in height is dropped. An opponent at (0, 2, 30) and a
            // player at the origin give (0, 0, -1), so the camera stands at (0, 10, 40), behind
            // and above the opponent, and looks at (0, 2, 20).
            const Vec3 ahead = NormalizeOrZero(ProjectOnPlane(player - last, Axis::Up));
            Take(last - ahead * 10 + Vec3(0, 8, 0), last + ahead * 10, fmt::format("opponent-{}.png", ++count));
        }
        const Vec3 middle = (player + last) / 2;
        // The small shift keeps the view from being exactly vertical, where looking along the up
        // axis would leave the camera's roll undefined.
        Take(middle + Vec3(0, 62, -0.1f), middle, "above.png");
        Take(middle + Vec3(34, 22, -20), middle, "east.png");
        Take(middle + Vec3(-34, 22, -20), middle, "west.png");
    }

    void Do(const Step& step)
    {
        // A verb that is none of these does nothing.
        if (step.Verb == "look") Look(step.From, step.To);
        if (step.Verb == "land") Land(step.Name, step.To);
        if (step.Verb == "picture") Save(step.Name);
        if (step.Verb == "strip") AddToStrip(step.Name);
    }

    void PrintCost() const
    {
        int quads = 0;
        for (const Cindrel::VoxelsContainer* object : SceneUtils::GetAllComponents<Cindrel::VoxelsContainer>(scene))
            if (const auto& mesh = object->MeshFilter().Mesh; mesh && mesh->Data())
                quads += mesh->Data()->VertexCount() / 4;
        std::printf("%s: %d quads, vehicles included\n", scene.Name().c_str(), quads);
    }

    void PrintHealth() const
    {
        for (const GameEntityScope* entity : SceneUtils::GetAllComponents<GameEntityScope>(scene))
        {
            const Vec3 at = entity->GetTransform().Position();
            const auto& health = entity->Resolve<EntityHealth>();
            std::printf("%-24s at %5.1f,%5.1f,%5.1f  %3d of %d\n", entity->Name().c_str(), at.x, at.y, at.z,
                        health.CurrentHealth().Value(), health.MaxHealth().Value());
        }
    }

private:
    void Take(Vec3 from, Vec3 to, const std::string& name) const
    {
        Look(from, to);
        // Steps of no time draw the new view while the battle stands still.
        Application::Current().Step(0);
        Application::Current().Step(0);
        Save(name);
    }

    /// As if a projectile of this kind had come down there.
    void Land(const std::string& name, Vec3 place)
    {
        const auto kind = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/" + name);
        // Only this kind of ending is handled, since the damage and its falloff are read from it.
        const auto* blast = dynamic_cast<DamageExplosionTerminalEffectConfig*>(kind->TerminalEffect.get());
        if (!blast) throw InvalidOperationError(name + " doesn't simply go off.");
        PoolingSystem::Pool(blast->ExplosionEffectResource.Load(), {.Position = place, .Rotation = Quaternion()});
        const ImpactExecution impact = level.Services().Get<ImpactEffectExecutor>().Execute(
            {.Point = place,
             .Normal = Axis::Up,
             .Direction = -Axis::Up,
             .HitMask = Assets::Current().Load<ShootingConfig>("Configs/Shooting")->HitMask,
             .Settings = blast->Damage,
             .Damage = ImpactDamage(10),
             .Policy = {.DistanceFalloff = &blast->DistanceFalloff}});
        // Nobody waits here: what is left of the impact runs on as Run steps the game.
        Forget(impact.Completion);
        std::printf("%s lands at %.1f,%.1f,%.1f\n", name.c_str(), place.x, place.y, place.z);
    }

    /// The moments go from left to right, the first three above the others.
    void AddToStrip(const std::string& name)
    {
        PrintHealth();
        strip.push_back(CaptureFrame());
        // The sixth call writes the file under its own name, and the next strip starts empty.
        // Fewer than six leave no file.
        if (strip.size() < 6) return;
        // 1 2 3 4 5 6 becomes 4 5 6 1 2 3, as Arrange begins with the lower row.
        std::ranges::rotate(strip, strip.begin() + 3);
        Arrange(strip, 3).Save(folder / name);
        strip.clear();
    }

    Scene scene;
    std::filesystem::path folder;
    LevelScope& level;
    LevelConfigurator& places;
    std::vector<Picture> strip;
};

/// Until the game stands on the start screen of that level.
Scene Open(Application& application, const std::string& name)
{
    // At 60 frames a second, a minute to get there and two seconds to settle.
    constexpr int patience = 3600, settling = 120; // frames
    const Task<> start = StartGame();
    std::string scene;
    for (int frame = 0, left = settling; frame < patience; frame++)
    {
        application.Step(1.0 / 60);
        // A failed start ends the wait at once with its own error, not after a minute with the
        // wrong one.
        if (start.IsFailed()) start.Result();
        // The spoofer may be there only after some frames of the start. It gets the scene's name
        // once, since scene is no longer empty then.
        if (auto* spoofer = WireboxProvider::Resolve<RuntimeLevelSpoofer>(); spoofer && scene.empty())
        {
            scene = Assets::Current().Load<SceneFile>("Scenes/" + name)->Name();
            spoofer->SaveLevelSpoofScene(scene);
        }
        const auto* levels = WireboxProvider::Resolve<ILevelSceneProvider>();
        // The countdown is last in the condition, so it runs only in frames in which the right
        // level stands.
        if (levels && levels->GetScene().IsValid() && levels->GetScene().Name() == scene && left-- == 0)
            return levels->GetScene();
    }
    throw InvalidOperationError(name + " is no level.");
}

int Run(const Settings& given)
{
    if (given.Words().size() != 1) return WronglyUsed;
    std::vector<Step> steps;
    if (given.Has(ScriptSetting))
    {
        const std::optional<std::string> text = ReadFile(given.Text(ScriptSetting));
        if (!text) throw KeyNotFoundError(given.Text(ScriptSetting) + " can't be read.");
        steps = ReadScript(*text);
    }
    const Subscription console = Log::AddConsole();
    // Declared before the application, so that the folder outlasts the game that writes to it.
    const TemporaryFolder data;
    Settings settings = Settings::ForPlayer("levels", given);
    settings.Set("display", "offscreen");
    settings.Set("data", data.Path());
    Application application(settings);
    const std::filesystem::path pictures = settings.Text(PicturesSetting, "/tmp/levels");
    const Scene level = Open(application, given.Words()[0]);
    // Empties the list of what is drawn on the screen itself each time a frame is prepared, for as
    // long as the subscription lives.
    const Subscription withoutControls =
        Graphics::Current().Preparing.Subscribe([] { Graphics::Current().Screen.clear(); });
    if (given.Has(EdgesSetting))
    {
        MeasureEdges(level, pictures);
        return 0;
    }
    LevelView view(level, pictures);
    view.PrintCost();
    view.PrintHealth();
    if (steps.empty()) view.LookAround();
    double now = 0;
    for (const Step& step : steps)
    {
        // Steps at the same moment follow each other without a frame between them, and one whose
        // moment has passed is done at once.
        for (; now < step.At; now += 1.0 / 60)
            application.Step(1.0 / 60);
        view.Do(step);
    }
    return 0;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
