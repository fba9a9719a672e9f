/*
 * Adds the demo's view models and components to the type registry, and DemoScene to the container
 * under the interface by which entry point loadables are known.
 */
#include "game/demo/InstallDemo.h"

#include "engine/data/TypeRegistry.h"
#include "game/demo/DemoScene.h"
#include "game/demo/DemoViewModel.h"
#include "game/demo/EaseCurve.h"
#include "game/demo/EventCounter.h"

namespace KV
{

void RegisterDemoTypes(TypeRegistry& types)
{
    types.Add<DemoViewModel>();
    types.Add<EaseViewModel>();
    types.Add<EaseCurve>();
    types.Add<EventCounter>();
}

void InstallDemo(Builder& builder)
{
    builder.Add<DemoScene>().As<IGameEntryPointLoadable>();
}

} // namespace KV
