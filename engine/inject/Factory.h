#pragma once

#include "engine/inject/Scope.h"

namespace Engine
{

/// As a constructor's parameter: makes new objects, such as view models, which their taker owns.
///
///     class HangarTankCardViewModel : public Living
///     {
///     public:
///         using Factory = Engine::Factory<HangarTankCardViewModel>;
///         HangarTankCardViewModel(int vehicle, InventoryStorage& inventory);   // cards.Create(vehicle)
template <class T>
class Factory
{
public:
    explicit Factory(Scope& scope) : scope(&scope) {}

    /// The constructor's first parameters take the values, services of the scope follow.
    template <class... Values>
    std::shared_ptr<T> Create(Values&&... values) const
    {
        return scope->Create<T>(std::forward<Values>(values)...);
    }

private:
    Scope* scope;
};

} // namespace Engine
