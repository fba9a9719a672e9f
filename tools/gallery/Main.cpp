#include "tools/gallery/EffectsPage.h"
#include "tools/gallery/TankPage.h"

#include <filesystem>

using namespace Engine;

int main(int argc, char** argv)
{
    const std::filesystem::path folder = argc > 1 ? argv[1] : "/tmp/gallery";
    Application application({{"display", "offscreen"}});
    {
        Gallery::TankPage page;
        page.stage.Draw().Save(folder / "tank.png");
        page.Drive(8);
        page.stage.Draw().Save(folder / "tank2.png");
    }
    Gallery::EffectsPage page;
    page.Play().Save(folder / "effects.png");
}
