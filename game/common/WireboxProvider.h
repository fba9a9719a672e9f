#pragma once

#include "engine/core/Ref.h"
#include "engine/host/Application.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Finds services of the root scope for components that scenes make outside every scope. They ask when they are
/// created; everybody else receives what he needs.
///
///     if (GameCamera* camera = WireboxProvider::Resolve<GameCamera>()) …
class WireboxProvider
{
public:
    /// Null before the game's container is built, after its end, and for what isn't registered.
    template <class T>
    static T* Resolve()
    {
        Scope* root = Current().root.Get();
        return root ? root->Find<T>() : nullptr;
    }

    static void SetRootContainer(Scope& scope) { Current().root = scope; }

    static void Clear() { Current().root = {}; }

private:
    static WireboxProvider& Current() { return Application::Current().Shared<WireboxProvider>(); }

    Ref<Scope> root;
};

} // namespace KV
