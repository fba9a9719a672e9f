/*
 * Holds a view model, set by code or through a bound slot, and keeps it enabled while the
 * component is active. Changes of either end in `Follow`, which compares what should be enabled
 * with what is.
 */
#include "engine/ui/binding/ViewModelComponent.h"

#include "engine/core/ClassName.h"

namespace Engine
{

void ViewModelComponent::SetViewModel(std::shared_ptr<ViewModel> value)
{
    if (value == viewModel) return;
    viewModel = std::move(value);
    // Comes before `Changed`, so that listeners find the new one enabled.
    Follow();
    Changed.Raise();
}

std::string ViewModelComponent::Describe() const
{
    return viewModel ? ShortClassName(*viewModel) : "no view model";
}

BindingTarget ViewModelComponent::Find(std::string_view name)
{
    Follow(); // whoever asks is about to connect
    return FindMember(viewModel, name);
}

void ViewModelComponent::OnCreated()
{
    if (source.IsBound())
        slots.On(
            source, [this](const std::shared_ptr<ViewModel>& value) { SetViewModel(value); },
            [this] { SetViewModel(nullptr); });
}

void ViewModelComponent::OnEnabled()
{
    slots.Connect(*this);
    Follow();
}

void ViewModelComponent::OnParentChanged()
{
    slots.Connect(*this);
}

void ViewModelComponent::OnDisabled()
{
    slots.Disconnect();
    if (source.IsBound()) SetViewModel(nullptr);
    Follow();
}

void ViewModelComponent::Follow()
{
    const std::shared_ptr<ViewModel> wanted = IsActive() ? viewModel : nullptr;
    if (wanted == enabled) return;
    // Stored before the calls, since `Disable` may lead back here. If that changed `enabled`, the
    // check below leaves out the outdated `Enable`.
    const std::shared_ptr<ViewModel> previous = std::exchange(enabled, wanted);
    if (previous) previous->Disable();
    if (wanted && wanted == enabled) wanted->Enable();
}

} // namespace Engine
