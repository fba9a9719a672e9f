/*
 * Keeps the view model enabled while the component is active. A new value, enabling and disabling
 * all lead to Follow, which compares the model that should be enabled with the one that is.
 */
#include "engine/ui/ViewModelComponent.h"

#include "engine/data/TypeRegistry.h"

namespace Engine
{

void ViewModelComponent::SetViewModel(std::shared_ptr<ViewModel> value)
{
    if (value == viewModel) return;
    viewModel = std::move(value);
    // Comes before Changed, so that listeners of an active component meet an enabled model.
    Follow();
    Changed.Raise();
}

BoundMember ViewModelComponent::Find(std::string_view name) const
{
    return FindMember(viewModel.get(), name);
}

void ViewModelComponent::OnEnabled()
{
    Follow();
}

void ViewModelComponent::OnDisabled()
{
    Follow();
}

void ViewModelComponent::Follow()
{
    const std::shared_ptr<ViewModel> wanted = IsActive() ? viewModel : nullptr;
    if (wanted == enabled) return;
    const std::shared_ptr<ViewModel> previous = std::exchange(enabled, wanted);
    if (previous) previous->Disable();
    // Disable may have led back here and chosen another model; then this one stays disabled.
    if (wanted && wanted == enabled) wanted->Enable();
}

} // namespace Engine
