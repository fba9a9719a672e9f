#pragma once

#include "engine/data/TypeOf.h"

#include <gtest/gtest.h>
#include <string_view>

/// Sets a field that authors write, also a private one.
template <class T, class Value>
void Author(T& component, std::string_view name, Value value)
{
    for (const Engine::Member& member : Engine::TypeOf<T>().Members())
        if (member.Name == name)
        {
            *static_cast<Value*>(member.Address(&component)) = std::move(value);
            return;
        }
    FAIL() << "There is no member " << name;
}
