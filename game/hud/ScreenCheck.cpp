#include "game/hud/ScreenCheck.h"

#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "engine/ui/UIView.h"
#include "game/common/UsingEngine.h"
#include "game/hud/UIConfig.h"

#include <fmt/format.h>

namespace KV::Skarnhold
{

namespace
{

void CheckScreens(Assets& assets)
{
    const std::string folder = assets.Load<UIConfig>("Configs/UI")->ViewsResourcePath;
    for (const TypeInfo* screen : assets.Types().Derived(TypeOf<UIView>()))
        if (const std::string path = fmt::format("{}/{}", folder, screen->Name()); !assets.Has(path))
            assets.Report({.File = path + ".json", .Message = "This screen has no file"});
}

} // namespace

void AddScreenCheck(Assets& assets)
{
    assets.AddRule(&CheckScreens);
}

} // namespace KV::Skarnhold
