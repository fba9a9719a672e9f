#pragma once

#include "engine/inject/Scope.h"

namespace Engine
{

/// As a constructor's parameter: a service that is looked up at first use. It opens a circle of services that need each
/// other, as long as no constructor uses it.
template <class T>
class Lazy
{
public:
    explicit Lazy(Scope& scope) : scope(&scope) {}

    T& Get() const
    {
        if (!service) service = &scope->Get<T>();
        return *service;
    }

    T& operator*() const { return Get(); }

    T* operator->() const { return &Get(); }

private:
    Scope* scope;
    mutable T* service = nullptr;
};

} // namespace Engine
