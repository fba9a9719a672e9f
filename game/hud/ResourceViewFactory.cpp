/*
 * Turns a view class into a sleeping instance of its file.
 */
#include "game/hud/ResourceViewFactory.h"

#include "engine/core/ClassName.h"
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/scene/ScopeComponent.h"

#include <fmt/format.h>

namespace KV
{

UIView* ResourceViewFactory::Create(const std::type_info& type)
{
    const std::string path = fmt::format("{}/{}", resourcesPath, ShortClassName(type));
    const auto model = Assets::Current().Find<SceneObject>(path);
    // A missing file is left to the caller, but a file with the wrong view throws.
    if (!model) return nullptr;
    const UIView* authored = model->Get<UIView>();
    // Even a derived class is refused. The typed Create relies on this for its static_cast.
    if (!authored || typeid(*authored) != type)
        throw InvalidCastError(fmt::format("The view in {} isn't a {}.", path, ShortClassName(type)));
    return Instantiate(model, {.Active = false, .In = SceneOf(scope), .Services = &scope})->Get<UIView>();
}

} // namespace KV
