#pragma once

#include "engine/core/DateTime.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// "05:12:44", and "00:00:00" for what is over. Days become hours.
std::string ToClock(TimeSpan time);

} // namespace KV
