#pragma once

#include "engine/core/Subscription.h"

namespace Engine
{

/// Calls once in each second of the screen's time while the subscription lives: for what changes without telling.
///
///     WhileEnabled(EverySecond([this] { Refresh(); }));
Subscription EverySecond(std::move_only_function<void()> call);

} // namespace Engine
