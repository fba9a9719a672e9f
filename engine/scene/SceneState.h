#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/core/Ref.h"
#include "engine/inject/Scope.h"
#include "engine/scene/Siblings.h"

#include <functional>
#include <string>

namespace Engine
{

class Builder;
class ScopeComponent;

/// What a Scene stands for. Known to the scenes themselves only.
class SceneState final : public Living
{
public:
    explicit SceneState(std::string name) : Name(std::move(name)) {}

    std::string Name;
    Siblings Roots;
    Ref<Scope> ParentScope; // of the outer scopes on its objects; none: that of the application
    std::function<void(ScopeComponent&, Builder&)> Install; // sees each of its scopes before that is built
    bool IsAwake = true;                                    // false while it is being loaded: nothing in it is active
    bool IsDoomed = false;                                  // waits for its end
    CompletionSource<> Gone;
};

} // namespace Engine
