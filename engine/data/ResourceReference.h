#pragma once

#include "engine/data/Assets.h"

namespace Engine
{

/// Names a resource that is loaded on demand: an asset, a template, or a component on a template's top object. In
/// documents it is {"resourcePath": "Vehicles/Scout"}, in our own files the bare path.
template <class T>
class ResourceReference
{
public:
    ResourceReference() = default;

    explicit ResourceReference(std::string path) : resourcePath(std::move(path)) {}

    const std::string& Path() const { return resourcePath; }

    bool IsValid() const { return !resourcePath.empty(); }

    /// Null for an empty path, an unknown one, and one that holds something else.
    std::shared_ptr<T> Load() const { return IsValid() ? Assets::Current().Find<T>(resourcePath) : nullptr; }

    /// The same without holding up the frame. An empty path is done at once.
    Task<std::shared_ptr<T>> LoadAsync() const
    {
        if (!IsValid()) return std::shared_ptr<T>();
        return Assets::Current().FindAsync<T>(resourcePath);
    }

    /// The same path, to be loaded as another type.
    template <class Other>
    ResourceReference<Other> As() const
    {
        return ResourceReference<Other>(resourcePath);
    }

    bool operator==(const ResourceReference&) const = default;

    static void Mark(Marks<ResourceReference>& marks)
    {
        marks[&ResourceReference::resourcePath].Main();
        marks.template Names<T>();
    }

private:
    std::string resourcePath;
    BOOST_DESCRIBE_CLASS(ResourceReference, (), (), (), (resourcePath))
};

} // namespace Engine
