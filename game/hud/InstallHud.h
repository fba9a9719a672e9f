#pragma once

#include "engine/inject/Builder.h"

namespace KV::Skarnhold
{

/// The ground on which all screens stand.
void InstallHud(Engine::Builder& builder);

} // namespace KV::Skarnhold
