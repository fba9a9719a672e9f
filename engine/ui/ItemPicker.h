#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Template.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/binding/ViewModel.h"

#include <memory>
#include <unordered_map>

namespace Engine
{

class Scope;

/// A component on an item's top object that wants to know when the item is taken from the pool and when it goes back.
class IPooledItem
{
public:
    /// With its view model, before it wakes.
    virtual void OnTaken() = 0;
    virtual void OnReturned() = 0;

protected:
    ~IPooledItem() = default;
};

/// Makes the element that shows a view model, from the template for its class, and keeps those that were returned for
/// the next ones: `"Templates": { "ProjectileCardViewModel": "UI/Items/ProjectileCard" }`. A class without a template
/// of its own takes that of its nearest base.
class ItemPicker : public UiComponent
{
public:
    OrderedMap<std::string, Template<SceneObject>> Templates;

    /// An active item at the end of the parent's children; null when no template fits.
    SceneObject* Take(const std::shared_ptr<ViewModel>& viewModel, SceneObject& parent);

    void Return(SceneObject& item);

    /// Items are injected from the scope of the view that they are on.
    void Construct(Scope& value) { scope = value; }

    void OnDestroyed() override;

private:
    const Template<SceneObject>* FindTemplate(const ViewModel& viewModel);
    SceneObject* TakeIdle(const SceneObject& model);
    static void Tell(SceneObject& item, void (IPooledItem::*call)());

    Ref<Scope> scope;
    std::unordered_map<const SceneObject*, std::vector<Ref<SceneObject>>> idle; // by template
    std::unordered_map<int, const SceneObject*> models;                         // of the items in use, by id
    bool isLogged = false;

    BOOST_DESCRIBE_CLASS(ItemPicker, (UiComponent), (Templates), (), ())
};

} // namespace Engine
