#include "tools/gallery/BattlePage.h"
#include "tools/gallery/CubePage.h"
#include "tools/gallery/EffectsPage.h"
#include "tools/gallery/GlowPage.h"
#include "tools/gallery/RoomPage.h"
#include "tools/gallery/TankPage.h"

#include <filesystem>

using namespace Engine;

namespace
{

void DrawCube(const std::filesystem::path& folder)
{
    Application application({{"display", "offscreen"}, {"width", "160"}, {"height", "160"}});
    Gallery::CubePage().DrawAll().Save(folder / "Cube.png");
}

void DrawPages(const std::filesystem::path& folder)
{
    Application application({{"display", "offscreen"}});
    {
        Gallery::TankPage page;
        page.stage.Draw().Save(folder / "Tank.png");
        page.Drive(8);
        page.stage.Draw().Save(folder / "TankFurther.png");
    }
    Gallery::EffectsPage().Play().Save(folder / "Effects.png");
    Gallery::RoomPage().stage.Draw().Save(folder / "Room.png");
    Gallery::GlowPage().Draw(true).Save(folder / "Glow.png");
    Gallery::BattlePage().stage.Draw().Save(folder / "Battle.png");
}

} // namespace

/// Draws what the engine can show, for people to look at.
int main(int argc, char** argv)
{
    const std::filesystem::path folder = argc > 1 ? argv[1] : "/tmp/gallery";
    create_directories(folder);
    DrawCube(folder);
    DrawPages(folder);
}
