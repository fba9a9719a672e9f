/*
 * Draws a room offscreen and compares the gray of its far wall, first for rooms made closed or
 * open, then for one room that gets a hole and loses it while the application steps on.
 */
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/host/Folders.h"
#include "game/app/GameTypes.h"
#include "tools/gallery/LightPage.h"

#include <gtest/gtest.h>

using namespace KV;
using Gallery::LightPage;

namespace
{

TEST(LightLook, HolesBringLightIntoDarkRooms)
{
    Application application({{"display", "offscreen"}, {"size", "480x360"}});
    const GameTypes types;
    Assets assets(types, FindAssetFolders());
    AddGameDecoders(assets);
    const auto config = assets.Load<VoxelGIConfig>("Configs/VoxelGI");
    const auto grayOfFarWall = [](LightPage& page) { return page.GrayAt(page.DrawInside(), LightPage::OnFarWall); };

    // Each gray may be off by 6: the closed room passes from 23 to 35, the one with windows from
    // 60 to 72, so dark and lit can't be confused.
    const struct
    {
        const char* Name;
        LightPage::Opening Opening;
        int Gray;
    } rooms[] = {{"closed", LightPage::Opening::None, 29},
                 {"with windows", LightPage::Opening::Windows, 66},
                 {"with a hole", LightPage::Opening::Hole, 63}};

    for (const auto& [name, opening, gray] : rooms)
    {
        LightPage page(opening, config);
        EXPECT_NEAR(grayOfFarWall(page), gray, 6) << name;
    }

    LightPage page(LightPage::Opening::None, config);
    const int dark = grayOfFarWall(page);
    page.SetHole(true);
    // The light gets eight frames, about 0.13 seconds, to follow the change.
    for (int i = 0; i < 8; i++)
        application.Step(1.0 / 60);
    EXPECT_NEAR(grayOfFarWall(page), 63, 6) << "eight frames after the hit";
    page.SetHole(false);
    for (int i = 0; i < 8; i++)
        application.Step(1.0 / 60);
    // Exact, unlike the others: the hole must leave no trace in the light.
    EXPECT_EQ(grayOfFarWall(page), dark) << "once it is closed again";
}

} // namespace
