/*
 * Makes the item part of the interface known to the engine: its components, view models and panel
 * go into the type registry, while the list of flow targets, the visibility state, the factories
 * and the panel's view model go to the builder as services.
 */
#include "game/hud/items/InstallItems.h"

#include "game/hud/items/CurrencyPanel.h"
#include "game/hud/items/RewardContentViewModel.h"

namespace KV
{

void RegisterItemTypes(Engine::TypeRegistry& types)
{
    types.Add<FlowTarget>();
    types.Add<FlowItem>();
    types.Add<ItemsFlowParent>();
    types.Add<ItemFlowAnimation>();
    types.Add<ItemFlowAnimationBinder>();
    types.Add<ItemFlowAnimationViewModel>();
    types.Add<RewardContentViewModel>();
    types.Add<InventoryRewardViewModel>();
    types.Add<SoftCurrencyRewardViewModel>();
    types.Add<HardCurrencyRewardViewModel>();
    types.Add<ComponentsRewardViewModel>();
    types.Add<CurrencyPanelVisibility>();
    types.Add<CurrencyPanelItemViewModel>();
    types.Add<CurrencyPanelViewModel>();
    types.Add<CurrencyPanel>();
}

void InstallItems(Engine::Builder& builder)
{
    builder.Add<FlowTargetRegistry>();
    builder.Add<CurrencyPanelVisibilityState>();
    builder.Add<ItemFlowViewModelFactory>();
    builder.Add<RewardContentViewModelFactory>();
    builder.Add<CurrencyPanelViewModel>();
    // Added as a loadable because its work begins in OnEntryPointLoading, not in its constructor.
    builder.Add<CurrencyPanelStartup>().As<IGameEntryPointLoadable>();
}

} // namespace KV
