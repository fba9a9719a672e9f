#pragma once

#include "engine/core/Command.h"
#include "engine/core/Observable.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/common/UsingEngine.h"

#include <algorithm>
#include <cstddef>
#include <memory>
#include <span>
#include <vector>

namespace KV
{

template <class T>
class SelectableButtonsViewModelsGroup;

/// One button of a row in which at most one is selected: tabs, projectiles, whatever one chooses from. T is the derived
/// class. A click selects it, unless HandleClickCommand does something else.
///
///     class ShopTabViewModel : public SelectableButtonViewModel<ShopTabViewModel> { … };
///
///     SelectableButtonsViewModelsGroup<ShopTabViewModel> tabs;
///     tabs.Add(std::make_shared<ShopTabViewModel>());
///     tabs.Select(0);
template <class T>
class SelectableButtonViewModel : public ViewModel
{
public:
    using DescribedAs = SelectableButtonViewModel;

    Observable<bool> IsSelected{false};
    Command<> Click;

protected:
    void OnEnabled() override
    {
        WhileEnabled(Click.Subscribe([this] { HandleClickCommand(); }));
    }

    virtual void HandleClickCommand()
    {
        if (group) group->Select(static_cast<T*>(this));
    }

private:
    friend class SelectableButtonsViewModelsGroup<T>;

    Ref<SelectableButtonsViewModelsGroup<T>> group;

    BOOST_DESCRIBE_CLASS(SelectableButtonViewModel, (ViewModel), (IsSelected, Click), (), ())
};

/// The row. It keeps its buttons, and a button belongs to one row at most.
template <class T>
class SelectableButtonsViewModelsGroup : public Living
{
public:
    /// While its index is told, the old button is off already and the new one not yet on.
    Observable<std::shared_ptr<T>> Selected;
    Observable<int> SelectedIndex{-1};

    std::span<const std::shared_ptr<T>> Group() const { return group; }

    /// Once is enough. Neither this nor Remove touches the selection.
    void Add(std::shared_ptr<T> button)
    {
        if (std::ranges::find(group, button) != group.end()) return;
        button->group = *this;
        group.push_back(std::move(button));
    }

    void Remove(const T& button)
    {
        std::erase_if(group, [&](const std::shared_ptr<T>& member) { return member.get() == &button; });
    }

    /// Null, or a button of another row, selects none.
    void Select(const T* button)
    {
        const auto found = std::ranges::find(group, button, &std::shared_ptr<T>::get);
        SelectAt(found == group.end() ? -1 : static_cast<int>(found - group.begin()));
    }

    /// The nearest one when there is no such index.
    void Select(int index)
    {
        if (!group.empty()) SelectAt(std::clamp(index, 0, static_cast<int>(group.size()) - 1));
    }

    /// Afterwards `Selected` and `SelectedIndex` have no value.
    void ClearSelection()
    {
        for (const std::shared_ptr<T>& button : std::vector(group))
            button->IsSelected.Set(false);
        Selected.Clear();
        SelectedIndex.Clear();
    }

private:
    void SelectAt(int index)
    {
        const std::vector<std::shared_ptr<T>> buttons = group; // whoever hears of it may change the row
        SelectedIndex.SetSilently(index);
        for (int i = 0; i < static_cast<int>(buttons.size()); i++)
            if (i != index) buttons[i]->IsSelected.Set(false);
        SelectedIndex.Notify();
        if (index < 0) return Selected.Clear();
        buttons[index]->IsSelected.Set(true);
        Selected.Set(buttons[index]);
    }

    std::vector<std::shared_ptr<T>> group;
};

} // namespace KV
