#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Folders.h"
#include "engine/host/Program.h"
#include "game/app/GameTypes.h"
#include "tools/gallery/BattlePage.h"
#include "tools/gallery/CubePage.h"
#include "tools/gallery/EffectsPage.h"
#include "tools/gallery/GlowPage.h"
#include "tools/gallery/LightPage.h"
#include "tools/gallery/RoomPage.h"
#include "tools/gallery/ShotPage.h"
#include "tools/gallery/TankPage.h"
#include "tools/gallery/Tour.h"
#include "tools/gallery/ViewPages.h"

#include <cstdio>
#include <filesystem>

using namespace Engine;
using namespace Gallery;

namespace
{

constexpr const char* Usage = R"(Draws what the engine can show, for people to look at.
    gallery [FOLDER]                          everything
    gallery --light [FOLDER]                  one room in the light of a level
    gallery --views [FOLDER]                  the pages of controls alone, and a tour through windows by a finger
    gallery --view UI/AmmoScreen [VALUES] [de]    any view file, with sample values from a JSON file
    gallery --play UI/AmmoScreen [VALUES] [de]    the same in a window, to touch
)";
constexpr const char* Folder = "/tmp/gallery";

/// Saves pictures under the names of their pages, and prints what they took.
class Exhibition
{
public:
    explicit Exhibition(std::filesystem::path folder) : folder(std::move(folder)) {}

    void Hang(const std::string& name, const Picture& picture) const
    {
        picture.Save(folder / (name + ".png"));
        std::printf("%-14s", name.c_str());
        for (const CameraStatistics& camera : Graphics::Current().Statistics())
            std::printf(" %4d visible, %4d culled, %4d draws, %6d triangles", camera.Visible, camera.Culled,
                        camera.Draws, camera.Triangles);
        std::printf(", %5.1f ms\n", MeasureFrame());
    }

private:
    std::filesystem::path folder;
};

void DrawShot(const Exhibition& gallery)
{
    const Application application({{"display", "offscreen"}, {"width", "180"}, {"height", "320"}});
    ShotPage page;
    std::vector<Picture> pictures;
    std::string live;
    for (int frame = 0; frame < 150; frame++)
    {
        const float time = static_cast<float>(frame) / 30;
        const Picture picture = page.Play(time);
        if (frame % 15 == 8) pictures.push_back(picture);
        if (const std::string now = page.Live(); now != live)
            std::printf("    %.2f s: %s\n", static_cast<double>(time), (live = now).c_str());
    }
    gallery.Hang("Shot", Arrange(pictures, static_cast<int>(pictures.size())));
}

void DrawCube(const Exhibition& gallery)
{
    const Application application({{"display", "offscreen"}, {"width", "160"}, {"height", "160"}});
    CubePage page;
    gallery.Hang("Cube", page.DrawAll());
}

void DrawTank(const Exhibition& gallery)
{
    TankPage page;
    gallery.Hang("Tank", page.stage.Draw());
    page.Drive(8);
    gallery.Hang("Tank, further", page.stage.Draw());
}

template <class Page>
void Draw(const Exhibition& gallery, const char* name)
{
    Page page;
    gallery.Hang(name, page.Draw());
}

/// One room whose front is closed, has windows, or a hole; and the frames from a hit to its light.
void DrawLight(const std::filesystem::path& folder)
{
    const Application application({{"display", "offscreen"}, {"width", "480"}, {"height", "360"}});

    struct Types : TypeRegistry
    {
        Types() { KV::RegisterGameTypes(*this); }
    };

    const Types types;
    Assets assets(types, FindAssetFolders());
    KV::AddGameDecoders(assets);
    const auto config = assets.Load<KV::VoxelGIConfig>("Configs/VoxelGI");
    std::vector<Picture> pictures;
    for (const auto& [name, opening] :
         {std::pair("closed", LightPage::Opening::None), std::pair("windows", LightPage::Opening::Windows),
          std::pair("hole", LightPage::Opening::Hole)})
    {
        LightPage page(opening, config);
        const Picture outside = page.DrawOutside(), inside = page.DrawInside();
        std::printf("Light, %-8s far wall %d\n", name, page.GrayAt(inside, LightPage::OnFarWall));
        pictures.insert(pictures.end(), {outside, inside});
    }
    Arrange(pictures, 2).Save(folder / "Light.png");
}

int DrawAll(const std::filesystem::path& folder, bool isViewsOnly)
{
    create_directories(folder);
    DrawViewPages(folder);
    TakeTour(folder);
    if (isViewsOnly) return 0;
    DrawLight(folder);
    const Exhibition gallery(folder);
    DrawCube(gallery);
    DrawShot(gallery);
    const Application application({{"display", "offscreen"}});
    DrawTank(gallery);
    Draw<EffectsPage>(gallery, "Effects");
    Draw<RoomPage>(gallery, "Room");
    Draw<GlowPage>(gallery, "Glow");
    Draw<BattlePage>(gallery, "Battle");
    std::printf("Pictures are in %s\n", folder.c_str());
    return 0;
}

int DrawOnAllScreens(const ViewChoice& view)
{
    DrawView(view, Phone).Save("/tmp/view.png");
    DrawView(view, Tall).Save("/tmp/view-tall.png");
    DrawView(view, Wide).Save("/tmp/view-wide.png");
    std::printf("The pictures are in /tmp/view.png, view-tall.png and view-wide.png\n");
    return 0;
}

int Run(Arguments arguments)
{
    const auto argument = [&](std::size_t i, const char* initial) {
        return std::string(i < arguments.size() ? arguments[i] : initial);
    };
    const std::string what = argument(0, "");
    if (what == "--views") return DrawAll(argument(1, Folder), true);
    if (what == "--light")
    {
        create_directories(std::filesystem::path(argument(1, Folder)));
        DrawLight(argument(1, Folder));
        return 0;
    }
    if (!what.starts_with("--")) return DrawAll(argument(0, Folder), false);
    const ViewChoice view{argument(1, ""), argument(2, ""), argument(3, "en")};
    if (what == "--view" && !view.Path.empty()) return DrawOnAllScreens(view);
    if (what == "--play" && !view.Path.empty()) return PlayView(view), 0;
    std::fputs(Usage, stderr);
    return 2;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run);
}
