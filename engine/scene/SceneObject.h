#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Siblings.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

/// Whether a search also finds what is inactive.
enum class Inactive
{
    Skip,
    Include
};

/// A thing in the world or on the screen: a name, a place in the tree, and components. It belongs to its scene;
/// everybody else holds a Ref.
///
///     SceneObject& turret = scene.Create("Turret");
///     Ref<RigidBody> body = turret.Add<RigidBody>();
///     Destroy(turret);
///
/// One that was never active is a working object all the same: searches, transforms and fields do what they always do,
/// only the callbacks wait until it wakes.
class SceneObject : public Living
{
public:
    const std::string& Name() const { return name; }

    void SetName(std::string value) { name = std::move(value); }

    Transform& GetTransform() const { return *transform; }

    /// Null at the top of a scene.
    SceneObject* Parent() const { return parent; }

    /// Not valid for what belongs to a template.
    Scene GetScene() const;

    /// Moves an object that has no parent, with all below it, to the end of the scene's top objects.
    void MoveTo(const Scene& scene);

    /// Switched on, and so is everything above it.
    bool IsActive() const { return isActive; }

    /// The object's own switch.
    bool IsSwitchedOn() const { return isSwitchedOn; }

    /// Throws the object's own switch. All callbacks that follow come inside the call.
    void SetActive(bool value);

    /// Somebody has destroyed it, and it goes at the end of this frame's logic.
    bool IsDoomed() const { return isDoomed; }

    int Layer() const { return layer; }

    /// 0 to 31. Children keep theirs.
    void SetLayer(int value);

    /// On an active object the new component wakes inside the call, but its Start comes later: the caller can still set
    /// what that needs. A kind of transform takes the place of the present one, with its values.
    template <class T>
    T& Add()
    {
        return static_cast<T&>(Add(ComponentTypeOf<T>()));
    }

    Component& Add(const ComponentType& type);

    /// The first component that is a T, or null. Here and below T may be a class, a base or an interface.
    template <class T>
    T* Get() const;

    /// The same for a type that is known at run time only. Finds registered classes.
    Component* Get(const TypeInfo& type) const;

    template <class T>
    T& GetOrAdd()
    {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }

    /// The object itself comes first, then the nearest parent.
    template <class T>
    T* GetInParents(Inactive inactive = Inactive::Skip) const;

    /// The object itself comes first, then its children depth first.
    template <class T>
    T* GetInChildren(Inactive inactive = Inactive::Skip) const;

    /// These fill the caller's list, a vector of T* or Ref<T>, with all that they find, in the same order.
    template <class T, class Item>
    void GetAll(std::vector<Item>& found) const;
    template <class T, class Item>
    void GetAllInChildren(std::vector<Item>& found, Inactive inactive = Inactive::Skip) const;

    static constexpr bool IsPartOfAssets = true; // of templates
    static void Mark(Marks<SceneObject>& marks);

protected:
    explicit SceneObject(std::string name) : name(std::move(name)) {}

private:
    friend class TypeBuilder;
    friend class Lifecycle;
    friend class Remains;
    friend class Scene;
    friend class Scenes;
    friend class ScopeComponent;
    friend class Siblings;
    friend class TemplateFile;
    friend class Transform;
    friend class TreeCopy;
    friend class TreeReader;

    SceneObject() = default;
    static std::shared_ptr<SceneObject> Make(std::string name);
    static std::shared_ptr<SceneObject> Make(std::string name, const ComponentType& transform);
    Component& Attach(const ComponentType& type);
    void AddNeeds(const ComponentType& type);

    Siblings* GetSiblings() const;
    SceneObject* Child(std::string_view name) const;
    SceneState* State() const;
    bool ShouldBeActive() const;
    void Refresh();
    void MoveBelow(SceneObject* newParent);
    void Join(SceneObject* newParent, SceneState* newScene);
    void Leave();
    void TakeTransform(std::shared_ptr<Component> component);

    template <class T, class Item>
    void Append(std::vector<Item>& found) const;
    template <class T, class Item>
    void AppendTree(std::vector<Item>& found, Inactive inactive) const;

    std::string name;
    SceneObject* parent = nullptr;
    SceneState* scene = nullptr; // set at the top only
    Siblings children;
    mutable int slot = 0;                               // about where it stands among its siblings
    std::vector<std::shared_ptr<Component>> components; // the transform comes first
    std::shared_ptr<Transform> transform;
    std::shared_ptr<SceneObject> hold; // on itself, until its end
    int layer = 0;
    bool isSwitchedOn = true;
    bool isActive = false;
    bool isDoomed = false; // waits for its end
    bool isEnding = false; // will never be active again

    BOOST_DESCRIBE_CLASS(SceneObject, (), (SetActive, SetLayer), (), (isSwitchedOn, layer))
};

/// Ends a component, or an object with all below it, once the logic of this frame is over, before it is drawn. Until
/// then it works and is found.
void Destroy(Component& component);
void Destroy(SceneObject& object);

template <class T>
void Destroy(const Ref<T>& reference)
{
    if (T* object = reference.Get()) Destroy(*object);
}

/// What somebody does to a new object before he hands it out. An error of that ends the object and reaches the caller.
template <class Prepare>
decltype(auto) PrepareNew(SceneObject& object, Prepare prepare)
{
    try
    {
        return prepare();
    }
    catch (...)
    {
        Destroy(object);
        throw;
    }
}

template <class T>
T* SceneObject::Get() const
{
    for (const auto& component : components)
        if (T* found = component->As<T>()) return found;
    return nullptr;
}

template <class T>
T* SceneObject::GetInParents(Inactive inactive) const
{
    for (const SceneObject* object = this; object; object = object->parent)
        if (object->isActive || inactive == Inactive::Include)
            if (T* found = object->Get<T>()) return found;
    return nullptr;
}

template <class T>
T* SceneObject::GetInChildren(Inactive inactive) const
{
    if (!isActive && inactive == Inactive::Skip) return nullptr;
    if (T* found = Get<T>()) return found;
    for (const SceneObject* child : children)
        if (T* found = child->GetInChildren<T>(inactive)) return found;
    return nullptr;
}

template <class T, class Item>
void SceneObject::GetAll(std::vector<Item>& found) const
{
    found.clear();
    Append<T>(found);
}

template <class T, class Item>
void SceneObject::GetAllInChildren(std::vector<Item>& found, Inactive inactive) const
{
    found.clear();
    AppendTree<T>(found, inactive);
}

template <class T, class Item>
void SceneObject::Append(std::vector<Item>& found) const
{
    for (const auto& component : components)
        if (T* match = component->As<T>()) found.emplace_back(match);
}

template <class T, class Item>
void SceneObject::AppendTree(std::vector<Item>& found, Inactive inactive) const
{
    if (!isActive && inactive == Inactive::Skip) return;
    Append<T>(found);
    for (const SceneObject* child : children)
        child->AppendTree<T>(found, inactive);
}

template <class T>
T* Component::Get() const
{
    return object->Get<T>();
}

} // namespace Engine
