#pragma once

#include "engine/scene/Template.h"

#include <unordered_map>
#include <vector>

namespace Engine
{

/// Makes a sleeping copy of a tree, which belongs to no scene yet. Whoever takes it owns it.
class TreeCopy
{
public:
    explicit TreeCopy(const SceneObject& model);

    SceneObject& Top() const { return *top; }

    /// Puts the copy into its scene, where it wakes if it may. An error on this way ends it.
    void Place(const Placing& placing) const;

    /// Makes top objects of what stands below the top one, which goes. They wake with the scene.
    void MoveChildrenTo(SceneState& scene) const;

    /// The copy of an object or component of the tree; null for what doesn't belong to it.
    Living* TwinOf(const Living& original) const;

private:
    template <class T>
    struct Twins
    {
        const T* From;
        T* To;
    };

    SceneObject& Make(const SceneObject& from);
    Component& Make(const Component& from, SceneObject& object);
    void Fill() const;

    SceneObject* top = nullptr;
    std::vector<Twins<SceneObject>> objects;
    std::vector<Twins<Component>> components;
    mutable std::unordered_map<const Living*, Living*> twins; // made when the first reference asks
};

} // namespace Engine
