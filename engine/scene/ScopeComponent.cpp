/*
 * Builds a container scope for an object in the tree and ends it with that object's Dispose. Build
 * asks FindParent what to hang it below: the parent set by MakeChildScope, else the nearest
 * resolvable scope above, else the scene's, else the application's. Registrations come in a fixed
 * order: Configure, the component's own install, then the scene's.
 */
#include "engine/scene/ScopeComponent.h"

#include "engine/core/ClassName.h"
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneState.h"
#include "engine/scene/Scenes.h"

#include <fmt/format.h>

namespace Engine
{

/// Those who build it later than the rest of its tree may have made the scope above inactive.
Scope& ScopeComponent::FindParent() const
{
    if (parent) return *parent;
    for (const SceneObject* above = Object().Parent(); above; above = above->Parent())
        if (const auto* scope = above->Get<ScopeComponent>(); scope && scope->IsResolvable()) return *scope->scope;
    const SceneState* scene = Object().State();
    return scene && scene->ParentScope ? *scene->ParentScope : Application::Current().Services();
}

void ScopeComponent::Build()
{
    isBuilt = true;
    const SceneState* scene = Object().State();
    try
    {
        FindParent().CreateChild([&](Builder& builder) {
            builder.Name(Name());
            builder.OnBuilt([this](Scope& built) { scope = built; });
            // By reference, so the container gets this very component and not a copy.
            builder.Use(std::ref(*this)).AsItself();
            Configure(builder);
            if (install) install(builder);
            if (scene && scene->Install) scene->Install(*this, builder);
        });
    }
    catch (...)
    {
        isBuilt = false;
        throw;
    }
}

void ScopeComponent::EndServices()
{
    if (scope) scope->Dispose();
}

void ScopeComponent::Dispose()
{
    // First, so that callbacks on going inactive can still use the services. The object itself
    // goes later, at the end of the frame's logic.
    Object().SetActive(false);
    EndServices();
    Destroy(Object());
}

Scene SceneOf(Scope& scope)
{
    const auto* nearest = scope.Find<ScopeComponent>();
    const Scene scene = nearest ? nearest->GetScene() : Scene();
    // Without a scope component, or with one in a template, the active scene is taken.
    return scene.IsValid() ? scene : Scenes::Current().Active();
}

SceneObject& MakeChildScope(ScopeComponent& parent, const SceneObject& model, const ComponentType& type,
                            Scope::Install install)
{
    // Inactive, so that nothing in the copy wakes before its scope is built. The model's own
    // switch is applied at the end.
    SceneObject& object = CopyObject(model, {.Active = false, .Parent = &parent.Object()});
    PrepareNew(object, [&] {
        auto* scope = object.Get<ScopeComponent>();
        if (!scope) scope = object.Add(type).As<ScopeComponent>();
        // Build reads this and install, so both are set before it.
        scope->parent = parent.Services();
        scope->install = std::move(install);
        scope->Build();
        object.SetActive(model.IsSwitchedOn());
    });
    return object;
}

SceneObject& MakeSleeping(Scope& scope, std::string name)
{
    SceneObject& object = SceneOf(scope).Create(std::move(name));
    // Create switches it on, but so far it has only its transform; what is added from here on
    // sleeps.
    object.SetActive(false);
    return object;
}

void ThrowNotFound(const SceneObject& top, const std::type_info& type)
{
    throw KeyNotFoundError(fmt::format("There is no {} on \"{}\" or below.", ShortClassName(type), top.Name()));
}

} // namespace Engine
