#pragma once

#include "engine/data/ResourceReference.h"
#include "engine/scene/Template.h"
#include "game/common/pooling/PoolingSystem.h"

namespace KV
{

/// An asset that names a template, for those who can't name it themselves:
///
///     PoolingSystem::Pool(splash->GetTemplate<PoolableParticles>(), {.Position = hit});
class ScriptableTemplate : public Asset
{
public:
    Template<SceneObject> Model;

    /// Null when there is no template, or no T on it.
    template <class T>
    Template<T> GetTemplate() const
    {
        return Template<T>(Model, Model ? Model->Get<T>() : nullptr);
    }

private:
    BOOST_DESCRIBE_CLASS(ScriptableTemplate, (Asset), (Model), (), ())
};

/// The same by a resource path, which is loaded when somebody asks.
class ScriptableResource : public Asset
{
public:
    ResourceReference<SceneObject> Path;
    int PreloadedCount = 0;

    template <class T>
    Template<T> GetTemplate() const
    {
        return Path.As<T>().Load();
    }

    /// Also makes the first instances.
    template <class T>
    Template<T> Load() const
    {
        Template<T> model = GetTemplate<T>();
        PoolingSystem::Preload(model, PreloadedCount);
        return model;
    }

private:
    BOOST_DESCRIBE_CLASS(ScriptableResource, (Asset), (Path, PreloadedCount), (), ())
};

} // namespace KV
