/*
 * Lends out objects that show view models and uses returned ones again. Take finds a template by
 * class, gets an idle object or makes one, gives it the view model, tells its IPooledItem
 * components and activates it; Return puts it back. While an object is in use, models remembers
 * its template, under which Return files it in idle.
 */
#include "engine/ui/ItemPicker.h"

#include "engine/core/ClassName.h"
#include "engine/core/Log.h"
#include "engine/data/TypeRegistry.h"
#include "engine/ui/binding/SampleViewModel.h"
#include "engine/ui/binding/ViewModelComponent.h"

#include <deque>
#include <fmt/format.h>

namespace Engine
{

/// The class itself comes first, then its bases, the nearest first.
const Template<SceneObject>* ItemPicker::FindTemplate(const ViewModel& viewModel)
{
    const auto* sample = dynamic_cast<const SampleViewModel*>(&viewModel);
    // A sample names the class that it stands for, and that name is tried before its real type.
    if (const auto* found = sample ? Templates.Find(sample->ClassName()) : nullptr) return found;
    std::deque<const TypeInfo*> classes{TypeRegistry::Current().Find(typeid(viewModel))};
    for (; !classes.empty() && classes.front(); classes.pop_front())
    {
        if (const auto* found = Templates.Find(std::string(classes.front()->Name()))) return found;
        // Bases queue up at the back: for a class with bases A and B, both are tried before the
        // bases of A. A type that the registry does not know ends the search once it is in front.
        classes.insert(classes.end(), classes.front()->Bases().begin(), classes.front()->Bases().end());
    }
    // Logged once for each picker, not for each class or item.
    if (!std::exchange(isLogged, true))
        Log::Error(fmt::format("There is no item template for {}.", ShortClassName(viewModel)), this);
    return nullptr;
}

SceneObject* ItemPicker::TakeIdle(const SceneObject& model)
{
    std::vector<Ref<SceneObject>>& pool = idle[&model];
    while (!pool.empty())
    {
        const Ref<SceneObject> item = std::move(pool.back());
        pool.pop_back();
        // An object may have been destroyed while it waited; its empty reference is dropped and
        // the next one tried.
        if (item) return item.Get();
    }
    return nullptr;
}

SceneObject* ItemPicker::Take(const std::shared_ptr<ViewModel>& viewModel, SceneObject& parent)
{
    const Template<SceneObject>* model = viewModel ? FindTemplate(*viewModel) : nullptr;
    if (!model || !*model) return nullptr;
    SceneObject* item = TakeIdle(**model);
    if (item)
    {
        item->GetTransform().SetParent(&parent.GetTransform(), Keeping::Local);
        item->GetTransform().SetSiblingIndex(parent.GetTransform().ChildCount());
    }
    else
    {
        // Made inactive, so that nothing in it wakes before the view model is set and OnTaken has
        // run. A reused item is inactive since its Return.
        item = Instantiate(**model, {.Active = false, .Parent = &parent, .Services = scope.Get()}).Get();
        item->GetOrAdd<ViewModelComponent>();
    }
    models[item->InstanceId()] = model->get();
    item->Get<ViewModelComponent>()->SetViewModel(viewModel);
    Tell(*item, &IPooledItem::OnTaken);
    item->SetActive(true);
    return item;
}

void ItemPicker::Return(SceneObject& item)
{
    const auto model = models.find(item.InstanceId());
    // An item that was returned before, or that this picker did not give out, is ignored. Thus
    // none can be in the pool twice and be given to two view models.
    if (model == models.end()) return;
    idle[model->second].push_back(item);
    models.erase(model);
    // Switched off first, so that it is no longer active when its view model is taken away.
    item.SetActive(false);
    Tell(item, &IPooledItem::OnReturned);
    item.Get<ViewModelComponent>()->SetViewModel(nullptr);
}

void ItemPicker::Tell(SceneObject& item, void (IPooledItem::*call)())
{
    std::vector<IPooledItem*> listeners;
    item.GetAll<IPooledItem>(listeners);
    for (IPooledItem* listener : listeners)
        LogErrors([&] { (listener->*call)(); }, &item);
}

/// Items that wait elsewhere in the tree would stay behind.
void ItemPicker::OnDestroyed()
{
    // Only idle items are destroyed here; those in use stay with their parents.
    for (const auto& [model, pool] : idle)
        for (const Ref<SceneObject>& item : pool)
            Destroy(item);
}

} // namespace Engine
