/*
 * Builds the root container of the game. Configure gives the builder the objects that the scene
 * already has, then lets each subject add its services through its Install function. The calls are
 * grouped by subject, while RegistrationOrder sets the order in which services are made. Mark
 * requires the three references that Configure relies on.
 */
#include "game/app/GameScope.h"

#include "game/app/GameDebugOptions.h"
#include "game/app/GameEntryPoint.h"
#include "game/app/MetaProgressionDebugOptions.h"
#include "game/app/RegistrationOrder.h"
#include "game/battle/InstallBattle.h"
#include "game/campaign/InstallCampaign.h"
#include "game/combat/InstallCombat.h"
#include "game/common/pooling/PoolingSystem.h"
#include "game/core/InstallCore.h"
#include "game/effects/InstallEffects.h"
#include "game/hangar/InstallHangar.h"
#include "game/hud/InstallHud.h"
#include "game/levels/InstallLevels.h"
#include "game/lighting/InstallLighting.h"
#include "game/meta/InstallMeta.h"
#include "game/pvp/InstallPvp.h"
#include "game/shop/InstallShop.h"
#include "game/tutorials/InstallTutorials.h"

namespace KV
{

void GameScope::Configure(Builder& builder)
{
    // Pooling is reached through a static call, so it gets the scene directly and not from the
    // container.
    PoolingSystem::SetRootScene(GetScene());

    // A service added below also needs its class name in this list.
    builder.Order(RegistrationOrder());
    // The scene owns the frame and the camera; std::ref hands them over without a copy.
    builder.Use(std::ref(*uiFrame));
    builder.Use(std::ref(*gameCamera));
    builder.Add<GameEntryPoint>();
    // Added as a loadable, the page is among the participants that GameEntryPoint runs.
    builder.Add<GameDebugOptions>().As<IGameEntryPointLoadable>();
    builder.Add<MetaProgressionDebugOptions>();
    InstallCore(builder);
    InstallCombatConfigs(builder);
    InstallAiming(builder, inputActions);
    InstallBattles(builder);
    InstallHud(builder);
    InstallMeta(builder);
    InstallChestWindows(builder);
    InstallPlayerInfoPanel(builder);
    InstallHangar(builder);
    InstallEffects(builder);
    InstallShop(builder);
    InstallShopScreens(builder);
    InstallLevels(builder);
    InstallLighting(builder);
    InstallPvp(builder);
    InstallTutorials(builder);
    InstallCampaign(builder);

    // Injection needs the finished scope, so it waits for the build. The lambda copies the
    // reference to the frame and doesn't depend on this component.
    builder.OnBuilt([frame = uiFrame](Scope& scope) { InjectHierarchy(scope, frame->Object()); });
}

void GameScope::Mark(Marks<GameScope>& marks)
{
    marks[&GameScope::uiFrame].Required();
    marks[&GameScope::gameCamera].Required();
    marks[&GameScope::inputActions].Required();
}

} // namespace KV
