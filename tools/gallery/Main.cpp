/*
 * Reads the command line and draws the pages asked for into a folder of pictures, or opens one
 * view in a window. Run picks one of four ways: a view on three screens, a view to play with, the
 * lit room, or the whole tour of pages, which can stop after the controls. Pages need a current
 * application, so each drawing function either makes its own, which ends with it, or relies on the
 * one its caller holds. Most finished pictures go through one small class that saves them and
 * prints statistics and timing.
 */
#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Folders.h"
#include "engine/host/Program.h"
#include "game/app/GameTypes.h"
#include "tools/gallery/BattlePage.h"
#include "tools/gallery/CubePage.h"
#include "tools/gallery/EffectsPage.h"
#include "tools/gallery/Flights.h"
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
    gallery                                       everything
    gallery --light                               one room in the light of a level
    gallery --views                               the pages of controls alone, and a tour through windows by a finger
    gallery --view UI/AmmoScreen [VALUES] [de]    any view file, with sample values from a JSON file
    gallery --play UI/AmmoScreen [VALUES] [de]    the same in a window, to touch
)";

// LightSetting and ViewsSetting take no value and are read with Flag; the others name their value
// and are read with Has and Text.
const Setting PicturesSetting("pictures", "FOLDER", "takes the pictures, in place of /tmp/gallery, or /tmp for a view");
const Setting LightSetting("light", "", "draws the lit room alone");
const Setting ViewsSetting("views", "", "draws controls and windows alone");
const Setting ViewSetting("view", "PATH", "draws this view on three screens");
const Setting PlaySetting("play", "PATH", "opens this view in a window");

/// Saves pictures under the names of their pages, and prints what they took.
class Exhibition
{
public:
    explicit Exhibition(std::filesystem::path folder) : folder(std::move(folder)) {}

    // Call this while the page still stands, because the timing draws its scene again.
    void Hang(const std::string& name, const Picture& picture) const
    {
        picture.Save(folder / (name + ".png"));
        std::printf("%-14s", name.c_str());
        // Read before MeasureFrame, which draws ten more frames. Those take steps of 0 seconds, so
        // the timing doesn't move the page on.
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
    const Application application({{"display", "offscreen"}, {"size", "180x320"}});
    ShotPage page;
    std::vector<Picture> pictures;
    std::string live;
    // 150 frames at 30 a second are the five seconds of the shot. Each is played, kept or not,
    // because cameras and trail move on with every step.
    for (int frame = 0; frame < 150; frame++)
    {
        const float time = static_cast<float>(frame) / 30;
        const Picture picture = page.Play(time);
        // Keeps frames 8, 23 and so on to 143, ten in all, from the middle of each half second.
        if (frame % 15 == 8) pictures.push_back(picture);
        // Prints a line only when the set of live cameras changes, and remembers the new one in
        // the same statement.
        if (const std::string now = page.Live(); now != live)
            std::printf("    %.2f s: %s\n", static_cast<double>(time), (live = now).c_str());
    }
    gallery.Hang("Shot", Arrange(pictures, static_cast<int>(pictures.size())));
}

void DrawCube(const Exhibition& gallery)
{
    const Application application({{"display", "offscreen"}, {"size", "160x160"}});
    CubePage page;
    gallery.Hang("Cube", page.DrawAll());
}

// Works in the caller's application. The tank stands at -8 when the page is made and at 8 in the
// second picture.
void DrawTank(const Exhibition& gallery)
{
    TankPage page;
    gallery.Hang("Tank", page.stage.Draw());
    page.Drive(8);
    gallery.Hang("Tank, further", page.stage.Draw());
}

// For pages that can be made without arguments and whose Draw can be called without any. The page
// is gone on return, so the next one starts with a stage of its own.
template <class Page>
void Draw(const Exhibition& gallery, const char* name)
{
    Page page;
    gallery.Hang(name, page.Draw());
}

/// One room whose front is closed, has windows, or a hole; and the frames from a hit to its light.
void DrawLight(const std::filesystem::path& folder)
{
    const Application application({{"display", "offscreen"}, {"size", "480x360"}});
    // Declared before the assets that are given it, so it outlives them.
    const KV::GameTypes types;
    Assets assets(types, FindAssetFolders());
    // The decoders have to be known before the first Load.
    KV::AddGameDecoders(assets);
    const auto config = assets.Load<KV::VoxelGIConfig>("Configs/VoxelGI");
    std::vector<Picture> pictures;
    for (const auto& [name, opening] :
         {std::pair("closed", LightPage::Opening::None), std::pair("windows", LightPage::Opening::Windows),
          std::pair("hole", LightPage::Opening::Hole)})
    {
        LightPage page(opening, config);
        // The inside comes last because GrayAt looks through the camera as it was left, and it is
        // asked about the inside picture.
        const Picture outside = page.DrawOutside(), inside = page.DrawInside();
        std::printf("Light, %-8s far wall %d\n", name, page.GrayAt(inside, LightPage::OnFarWall));
        pictures.insert(pictures.end(), {outside, inside});
    }
    Arrange(pictures, 2).Save(folder / "Light.png");

    LightPage page(LightPage::Opening::None, config);
    pictures = {page.DrawInside()};
    page.SetHole(true);
    // One picture before the hit and nine after it make ten; the ten after closing fill the sheet
    // to 20. Each is one frame, so the sheet shows how fast the light follows.
    for (int frame = 0; frame < 9; frame++)
        pictures.push_back(page.DrawInside());
    page.SetHole(false);
    for (int frame = 0; frame < 10; frame++)
        pictures.push_back(page.DrawInside());
    Arrange(pictures, 5).Save(folder / "LightAfterHits.png");

    page.SetHole(true);
    pictures.clear();
    for (int view = 0; view < 4; view++)
    {
        // The debug view is static and would outlast this page, so it is set back to Lit after the
        // loop.
        KV::VoxelGIVolume::SetDebug(false, static_cast<KV::VoxelGIDebugView>(view));
        pictures.push_back(page.DrawOutside());
    }
    KV::VoxelGIVolume::SetDebug(false, KV::VoxelGIDebugView::Lit);
    Arrange(pictures, 2).Save(folder / "LightViews.png");
}

int DrawAll(const std::filesystem::path& folder, bool isViewsOnly)
{
    DrawViewPages(folder);
    DrawFlights(folder);
    TakeTour(folder);
    // The three calls above run either way; only the pages after them are left out.
    if (isViewsOnly) return 0;
    DrawLight(folder);
    const Exhibition gallery(folder);
    DrawCube(gallery);
    DrawShot(gallery);
    // Made only now, since the functions above bring their own applications. It has to live until
    // the last page is gone, as a stage steps the current application when it is destroyed.
    const Application application({{"display", "offscreen"}});
    DrawTank(gallery);
    Draw<EffectsPage>(gallery, "Effects");
    Draw<RoomPage>(gallery, "Room");
    Draw<GlowPage>(gallery, "Glow");
    Draw<BattlePage>(gallery, "Battle");
    std::printf("Pictures are in %s\n", folder.c_str());
    return 0;
}

int DrawOnAllScreens(const ViewChoice& view, const std::filesystem::path& folder)
{
    // Found without its namespace through the type of the argument. A folder that is already there
    // is no error.
    create_directories(folder);
    DrawView(view, Phone).Save(folder / "view.png");
    DrawView(view, Tall).Save(folder / "view-tall.png");
    DrawView(view, Wide).Save(folder / "view-wide.png");
    std::printf("The pictures are in %s/view.png, view-tall.png and view-wide.png\n", folder.c_str());
    return 0;
}

int Run(const Settings& given)
{
    // The word at this position, or the given default if the command line has fewer.
    const auto word = [&](std::size_t i, const char* initial) {
        return i < given.Words().size() ? given.Words()[i] : initial;
    };
    // With "--view UI/AmmoScreen a.json de" this gives the view, "a.json" and "de"; without
    // further words, an empty second part and "en".
    const auto choose = [&](const Setting& view) { return ViewChoice{given.Text(view), word(0, ""), word(1, "en")}; };
    // The order settles conflicts: --view wins over --play, and both over --light and --views.
    if (given.Has(ViewSetting)) return DrawOnAllScreens(choose(ViewSetting), given.Text(PicturesSetting, "/tmp"));
    if (given.Has(PlaySetting)) return PlayView(choose(PlaySetting)), 0;
    // Only the two ways above take loose words, so here one is a mistake.
    if (!given.Words().empty()) return WronglyUsed;
    const std::filesystem::path folder = given.Text(PicturesSetting, "/tmp/gallery");
    create_directories(folder);
    if (given.Flag(LightSetting)) return DrawLight(folder), 0;
    return DrawAll(folder, given.Flag(ViewsSetting));
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
