#pragma once

namespace KV
{

/// Megabytes that the process really has.
double MemoryInUse();

/// Megabytes that something holds now, without what the heap keeps for later: shows a small leak at once. Sanitizers
/// have a heap of their own, of which this knows nothing.
double MemoryHeld();

} // namespace KV
