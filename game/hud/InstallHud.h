#pragma once

#include "engine/inject/Builder.h"

namespace KV
{

/// The ground on which all screens stand.
void InstallHud(Engine::Builder& builder);

} // namespace KV
