/*
 * Copies a tree in two passes and then puts the copy in its place. Make creates all objects and
 * components and records each with its original; Fill then copies the values, when every reference
 * into the tree already has a twin to point to. Afterwards Place puts the whole copy below a
 * parent or into a scene and may wake it, while MoveChildrenTo hands over only the children of its
 * top.
 */
#include "engine/scene/TreeCopy.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/Values.h"
#include "engine/scene/Remains.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"

#include <fmt/format.h>

namespace Engine
{

TreeCopy::TreeCopy(const SceneObject& model)
{
    try
    {
        top = &Make(model);
        Fill();
    }
    catch (...)
    {
        Remains remains; // keeps the memory of those that stand further down in the list
        // A child joins its parent only after everything below it is made, so an error in a
        // grandchild can leave three loose trees. `top` isn't set yet at that point, hence the
        // walk through the list.
        for (const auto [from, to] : objects)
            if (!to->IsDestroyed() && !to->parent) remains.Take(*to); // the last ones haven't found their parents yet
        throw;
    }
}

SceneObject& TreeCopy::Make(const SceneObject& from)
{
    SceneObject& to = *SceneObject::Make(from.name, from.transform->Type());
    objects.push_back({&from, &to});
    to.isSwitchedOn = from.isSwitchedOn;
    to.layer = from.layer;
    to.transform->CopyLocal(*from.transform);
    components.push_back({from.transform.get(), to.transform.get()});
    to.components.reserve(from.components.size());
    // Starts at 1 because the transform stands at 0; it came with the object and is paired above.
    for (std::size_t i = 1; i < from.components.size(); i++)
        Make(*from.components[i], to);
    for (const SceneObject* child : from.children)
        Make(*child).Join(&to, nullptr);
    return to;
}

Component& TreeCopy::Make(const Component& from, SceneObject& object)
{
    const ComponentType& type = from.Type();
    if (!type.Description)
        throw InvalidOperationError(
            fmt::format("\"{}\" can't be copied: the class of one of its components isn't registered.", from.Name()));
    Component& to = object.Attach(type);
    components.push_back({&from, &to});
    return to;
}

void TreeCopy::Fill() const
{
    // References to something outside the tree, such as an asset, have no twin and stay as they
    // are.
    const std::function<Living*(Living*)> follow = [this](Living* object) {
        Living* const twin = TwinOf(*object);
        return twin ? twin : object;
    };
    for (const auto [from, to] : components)
    {
        const TypeInfo* type = from->Type().Description;
        if (!type) continue; // a plain transform
        void* const start = dynamic_cast<void*>(to);
        CopyValue(*type, dynamic_cast<const void*>(from), start, follow);
        // CopyValue writes the members past the transform's setters, so the place is taken over
        // once more by CopyLocal, before OnRead can ask for it.
        if (to == to->object->transform.get()) to->object->transform->CopyLocal(*from->object->transform);
        LogErrors([&] { type->OnRead(start); }, to);
    }
}

void TreeCopy::Place(const Placing& placing) const
{
    Transform& transform = top->GetTransform();
    // Active can only hold a copy back: if the template's top is switched off, the copy sleeps
    // even with Active set to true.
    const bool isWanted = std::exchange(top->isSwitchedOn, false) && placing.Active; // it wakes once it is in place
    PrepareNew(*top, [&] {
        // The order matters: position and rotation are world values and need the final parent to
        // be converted, and services must be there before SetActive wakes the components.
        if (placing.Parent)
            transform.SetParent(&placing.Parent->GetTransform(), placing.KeepWorld ? Keeping::World : Keeping::Local);
        else
            top->MoveTo(placing.In.IsValid() ? placing.In : Scenes::Current().Active());
        if (placing.Position) transform.SetPosition(*placing.Position);
        if (placing.Rotation) transform.SetRotation(*placing.Rotation);
        if (placing.Services) InjectHierarchy(*placing.Services, *top);
        top->SetActive(isWanted);
    });
}

void TreeCopy::MoveChildrenTo(SceneState& scene) const
{
    // Each Leave shortens the list, so the first child is taken until none is left, which keeps
    // their order.
    while (top->children.Size() > 0)
    {
        SceneObject& child = top->children[0];
        child.Leave();
        child.Join(nullptr, &scene);
    }
    Remains().Take(*top);
}

Living* TreeCopy::TwinOf(const Living& original) const
{
    // Filled at the first question, which must come after Make has recorded the whole tree, since
    // later entries would not be added.
    if (twins.empty())
    {
        twins.reserve(objects.size() + components.size());
        for (const auto [from, to] : objects)
            twins.emplace(from, to);
        for (const auto [from, to] : components)
            twins.emplace(from, to);
    }
    const auto found = twins.find(&original);
    return found == twins.end() ? nullptr : found->second;
}

} // namespace Engine
