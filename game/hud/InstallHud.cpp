/*
 * Puts the services that screens share into the builder, along with the two configs they read.
 */
#include "game/hud/InstallHud.h"

#include "engine/data/Assets.h"
#include "game/hud/BottomMenuVisibility.h"
#include "game/hud/LoadScreens.h"
#include "game/hud/ResourceViewFactory.h"
#include "game/hud/UIConfig.h"
#include "game/hud/items/InstallItems.h"
#include "game/hud/toasts/GameplayToastsConfig.h"
#include "game/hud/widgets/RewardedAdButtonViewModel.h"

namespace KV
{

void InstallHud(Builder& builder)
{
    const auto config = Assets::Current().Load<UIConfig>("Configs/UI");
    builder.Use(config);
    // The config must be loaded by now, as it names the folder. Callers ask for IViewFactory, so
    // they don't depend on where views come from.
    builder.Add<ResourceViewFactory>().With(config->ViewsResourcePath).As<IViewFactory>();
    builder.Add<GameLoadScreenViewModel>();
    builder.Add<BottomMenuVisibility>();
    builder.Add<RewardedAdButtonViewModelFactory>();
    builder.Use(Assets::Current().Load<GameplayToastsConfig>("Configs/Toasts"));
    InstallItems(builder);
}

} // namespace KV
