/*
 * Adds a rule to the asset check that looks for the file of every registered view class, at the
 * path from which ResourceViewFactory would load it.
 */
#include "game/hud/ScreenCheck.h"

#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "engine/ui/UIView.h"
#include "game/common/UsingEngine.h"
#include "game/hud/UIConfig.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

void CheckScreens(Assets& assets)
{
    const auto config = assets.Find<UIConfig>("Configs/UI");
    if (!config) return; // a folder that is checked by itself, not the game
    // A missing file is reported and the loop goes on, so one run lists them all.
    for (const TypeInfo* screen : assets.Types().Derived(TypeOf<UIView>()))
        if (const std::string path = fmt::format("{}/{}", config->ViewsResourcePath, screen->Name()); !assets.Has(path))
            assets.Report({.File = path + ".json", .Message = "This screen has no file"});
}

} // namespace

void AddScreenCheck(Assets& assets)
{
    assets.AddRule(&CheckScreens);
}

} // namespace KV
