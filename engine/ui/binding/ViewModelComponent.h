#pragma once

#include "engine/ui/binding/Slot.h"
#include "engine/ui/binding/ViewModel.h"

namespace Engine
{

/// Holds the view model to whose members the names on its object and below refer. It keeps the view model enabled while
/// it is active itself, and enables it before anything below connects. `Changed` tells of another view model.
class ViewModelComponent : public BindingSource
{
public:
    const std::shared_ptr<ViewModel>& GetViewModel() const { return viewModel; }

    /// The view model if it is a T, otherwise null.
    template <class T>
    std::shared_ptr<T> GetViewModel() const
    {
        return std::dynamic_pointer_cast<T>(viewModel);
    }

    void SetViewModel(std::shared_ptr<ViewModel> value);

    BindingTarget Find(std::string_view name) override;

    bool IsReady() const override { return viewModel != nullptr; }

    std::string Describe() const override;

    void OnEnabled() override;
    void OnDisabled() override;

    void OnCreated() override;
    void OnParentChanged() override;

    static void Mark(Marks<ViewModelComponent>& marks) { marks[&ViewModelComponent::source].Named("ViewModel").Main(); }

private:
    void Follow();

    VariableSlot<std::shared_ptr<ViewModel>> source; // opens a nested view model: "{PlayerStatus}"
    Slots slots;

    std::shared_ptr<ViewModel> viewModel;
    std::shared_ptr<ViewModel> enabled; // the one that this component has enabled

    BOOST_DESCRIBE_CLASS(ViewModelComponent, (BindingSource), (), (), (source))
};

} // namespace Engine
