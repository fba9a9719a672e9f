/*
 * Declares the two calls by which the program takes in the demo.
 */
#pragma once

#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace Engine
{
class TypeRegistry;
}

namespace KV
{

void RegisterDemoTypes(TypeRegistry& types);

void InstallDemo(Builder& builder);

} // namespace KV
