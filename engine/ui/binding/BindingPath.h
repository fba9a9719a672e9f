#pragma once

#include "engine/ui/binding/BindingSource.h"

#include <functional>
#include <string>
#include <vector>

namespace Engine
{

/// Finds what a path such as PlayerStatus.HealthPercents means at a component's place, and follows when one of the view
/// models on the way is replaced. The first name belongs to the nearest source that knows it, the others to the object
/// that the name before them holds.
class BindingPath
{
public:
    /// `changed` is called when the path leads to something else than before, but not from inside Connect.
    BindingPath(std::vector<std::string> names, std::move_only_function<void()> changed);

    void Connect(Component& place);
    void Disconnect();

    /// None while the path leads nowhere.
    const BindingTarget& Target() const { return target; }

private:
    void Resolve();
    void ResolveAgain();
    BindingTarget FindFirst();
    void LogMissing(const std::string& name, const std::string& where);

    std::vector<std::string> names;
    std::move_only_function<void()> changed;
    Ref<Component> place;
    BindingTarget target;
    std::vector<Subscription> watches; // of sources and of variables on the way
    bool isLogged = false;
};

} // namespace Engine
