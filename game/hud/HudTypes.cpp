/*
 * Enters the HUD's assets, view models, views and binders in the type registry, and passes the
 * registry on to the toasts, widgets and items for their own. The screen check goes through
 * registered view classes, so a screen that is left out of the registry isn't missed there when it
 * has no file.
 */
#include "game/hud/HudTypes.h"

#include "game/hud/GameplayScreen.h"
#include "game/hud/LoadScreens.h"
#include "game/hud/UIConfig.h"
#include "game/hud/battle/DamageNumbersBinder.h"
#include "game/hud/battle/OpponentTargetIndicatorViewModel.h"
#include "game/hud/battle/OverheadSign.h"
#include "game/hud/connection/NoInternetPopup.h"
#include "game/hud/items/InstallItems.h"
#include "game/hud/settings/RestoreSuccessfulScreen.h"
#include "game/hud/settings/SettingsScreen.h"
#include "game/hud/toasts/GameplayToastPresenter.h"
#include "game/hud/widgets/WidgetTypes.h"

namespace KV
{

void RegisterHudTypes(Engine::TypeRegistry& types)
{
    types.Add<UIConfig>();
    types.Add<LoadScreenViewModel>();
    types.Add<GameLoadScreenViewModel>();
    types.Add<GameLoadScreen>();
    // Has no model class of its own: it shows the plain LoadScreenViewModel registered above.
    types.Add<LevelLoadScreen>();
    types.Add<GameplayScreenViewModel>();
    types.Add<AimAnglesViewModel>();
    types.Add<EntityStatusViewModel>();
    types.Add<PlayerStatusViewModel>();
    types.Add<ProjectileSelectionViewModel>();
    types.Add<ArmamentViewModel>();
    types.Add<DamageNumberViewModel>();
    types.Add<DamageNumbersViewModel>();
    types.Add<DamageNumberTween>();
    types.Add<DamageNumbersBinder>();
    types.Add<WindIndicatorViewModel>();
    types.Add<GameplayScreen>();
    types.Add<SettingsScreenViewModel>();
    types.Add<SettingsScreen>();
    types.Add<RestoreSuccessfulScreenViewModel>();
    types.Add<RestoreSuccessfulScreen>();
    types.Add<NoInternetPopup>();
    types.Add<OpponentTargetIndicatorViewModel>();
    types.Add<OverheadSign>();
    types.Add<GameplayToastDefinition>();
    // Hands over GetFault as well, so this config brings its own check along with its type.
    types.Add<GameplayToastsConfig>().Check(&GameplayToastsConfig::GetFault);
    types.Add<GameplayToastViewModel>();
    types.Add<GameplayToastVisibilityBinder>();
    RegisterToastRules(types);
    RegisterWidgetTypes(types);
    RegisterItemTypes(types);
}

} // namespace KV
