/*
 * Measures three paths of the game's core: asking restrictions through processors from the
 * container, spending from an inventory with listeners, and switching a scene of many objects off
 * and on. The last is timed twice, through ScenesManager and by hand with plain scene calls, so
 * that the difference shows what the manager adds.
 */
#include "engine/async/Combine.h"
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/core/scenes/ScenesManager.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

void AskFourRestrictions(benchmark::State& state)
{
    const auto services = Scope::CreateOutermost([](Builder& builder) {
        builder.Add<BoolRestrictionProcessor>().As<IRestrictionProcessor>();
        builder.Add<RestrictionsProcessor>();
    });
    const auto& processor = services->Get<RestrictionsProcessor>();
    Restrictions restrictions;
    for (int i = 0; i < 4; i++)
    {
        auto restriction = std::make_shared<BoolRestriction>();
        // No restriction fails, so the check has no reason to stop before the fourth.
        restriction->Pass = true;
        restrictions.push_back(std::move(restriction));
    }
    // Made after the setup, right before the loop, so that the setup's own allocations stay out of
    // it.
    const HeapCount heap(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(processor.IsPassed(restrictions));
}

BENCHMARK(AskFourRestrictions);

void SpendThreeItems(benchmark::State& state)
{
    const ItemType types[] = {ItemType::SoftCurrency, ItemType::HardCurrency, ItemType::Components};
    const auto config = std::make_shared<InventoryConfig>();
    // A round takes one of each item, so the stock lasts for two billion rounds and a purchase
    // doesn't fail for lack of it.
    for (const ItemType type : types)
        config->Items.push_back({type, {.InitialQuantity = 2'000'000'000}});
    InventoryStorage inventory(config);
    int heard = 0;
    std::vector<Subscription> listeners;
    for (const ItemType type : types)
        listeners.push_back(inventory.GetItemData(type).Quantity.Subscribe([&] { heard++; }));
    const ItemValue price[] = {{types[0], 1}, {types[1], 1}, {types[2], 1}};
    const HeapCount heap(state);
    for (auto _ : state)
        inventory.TrySpend(price, "shop");
    benchmark::DoNotOptimize(heard);
}

BENCHMARK(SpendThreeItems);

/// A scene of 200 top objects, each with ten below.
class Village
{
public:
    Village()
    {
        for (int i = 0; i < 200; i++)
        {
            SceneObject& top = Level.Create("House");
            for (int child = 0; child < 10; child++)
                Level.Create("Room", top);
        }
    }

    Application Game;
    // Has to stay below Game: members are initialised in the order of their declaration, both
    // before the constructor's body, and the scene is made while the application exists.
    Scene Level = Scenes::Current().Create("Level");
};

void ParkAndWake(benchmark::State& state)
{
    Village village;
    const auto manager = std::make_shared<ScenesManager>();
    for (auto _ : state)
    {
        manager->DeactivateScene(village.Level);
        Forget(manager->ActivateSceneAsync(village.Level));
        village.Game.Step(0.01);
    }
}

BENCHMARK(ParkAndWake)->Unit(benchmark::kMicrosecond);

/// The same, with nothing but the moves and switches that it takes.
void ParkAndWakeByHand(benchmark::State& state)
{
    Village village;
    for (auto _ : state)
    {
        // A copy taken before the container exists, so that the container isn't moved into itself.
        const std::vector<SceneObject*> roots = village.Level.Roots();
        SceneObject& container = village.Level.Create("SceneRoot");
        container.SetActive(false);
        for (SceneObject* root : roots)
            root->GetTransform().SetParent(&container.GetTransform());
        for (SceneObject* root : roots)
            root->GetTransform().SetParent(nullptr);
        // Comes after the roots have been moved out, so the container has no children when it
        // goes.
        Destroy(container);
        village.Game.Step(0.01);
    }
}

BENCHMARK(ParkAndWakeByHand)->Unit(benchmark::kMicrosecond);

} // namespace
