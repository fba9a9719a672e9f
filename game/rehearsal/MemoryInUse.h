#pragma once

namespace KV
{

/// Megabytes that the process really has.
double MemoryInUse();

} // namespace KV
