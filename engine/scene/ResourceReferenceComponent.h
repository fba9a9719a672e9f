#pragma once

#include "engine/data/ResourceReference.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{

/// Lets an object carry the name of a resource, for whoever finds the object. Derive one class for each T.
template <class T>
class ResourceReferenceComponent : public Component
{
public:
    ResourceReference<T> Reference;

    static void Mark(Marks<ResourceReferenceComponent>& marks) { marks[&ResourceReferenceComponent::Reference].Main(); }

protected:
    ResourceReferenceComponent() = default;

private:
    BOOST_DESCRIBE_CLASS(ResourceReferenceComponent, (Component), (Reference), (), ())
};

/// For templates of any kind: "EngineObjectResourceReferenceComponent": "Props/Flag".
class EngineObjectResourceReferenceComponent : public ResourceReferenceComponent<SceneObject>
{
    BOOST_DESCRIBE_CLASS(EngineObjectResourceReferenceComponent, (ResourceReferenceComponent<SceneObject>), (), (), ())
};

} // namespace Engine
