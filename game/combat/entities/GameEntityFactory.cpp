/*
 * Turns a spawn request into a living entity: it loads the configured template, opens a child of
 * the level's scope around it, connects the view model and names the object. The request's values
 * are registered in that scope, where the entity's own parts can resolve them.
 */
#include "game/combat/entities/GameEntityFactory.h"

#include "engine/core/Errors.h"
#include "engine/scene/Transform.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/entities/EntityViewModel.h"
#include "game/combat/entities/GameEntityConfig.h"

#include <fmt/format.h>

namespace KV
{

GameEntityScope& GameEntityFactory::Create(const GameEntitySpawnRequest& request, const Scope::Install& configure)
{
    const std::shared_ptr<GameEntityScope> model = request.Config->Model.Load();
    if (!model)
        throw InvalidOperationError(
            fmt::format("The entity configuration \"{}\" names the template \"{}\", which can't "
                        "be loaded.",
                        request.Config->Name(), request.Config->Model.Path()));

    // The request is only borrowed for this call, so auto(...) registers copies of its values. The
    // caller's configure is optional and runs last, after the request's own registrations.
    auto& entity = CreateChildScope<GameEntityScope>(levelScope, model, [&](Builder& builder) {
        builder.Use(auto(request));
        builder.Use(request.Identity);
        builder.Use(request.Config).AsItself();
        builder.Use(auto(request.Stats));
        builder.Use(auto(request.Role));
        builder.Use(auto(request.SpawnPose));
        if (configure) configure(builder);
    });
    // Both the component and the view model are optional; without either, the entity simply gets
    // no view model here.
    if (auto* view = entity.Get<ViewModelComponent>())
        if (auto* viewModel = entity.TryResolve<EntityViewModel>()) view->SetViewModel(Keep(*viewModel));
    // Moves the entity to the root of the scene, so no parent's transform carries it along.
    entity.GetTransform().SetParent(nullptr);
    entity.Object().SetName(fmt::format("{} entity {}", EnumName(request.Role), request.Identity->Index()));
    return entity;
}

} // namespace KV
