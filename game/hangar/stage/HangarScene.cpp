/*
 * Once the scope is built, injects the objects from the top down, then hands the top its view
 * model.
 */
#include "game/hangar/stage/HangarScene.h"

#include "engine/ui/binding/ViewModelComponent.h"
#include "game/hangar/stage/HangarSceneViewModel.h"

namespace KV
{

void HangarScene::Configure(Builder& builder)
{
    builder.OnBuilt([this](Scope& scope) {
        InjectHierarchy(scope, Object());
        Object().GetOrAdd<ViewModelComponent>().SetViewModel(Keep(scope.Get<HangarSceneViewModel>()));
    });
}

} // namespace KV
