#pragma once

namespace Engine
{

/// The threads beside the main thread, made when the first job needs them.
class Workers
{
public:
    static int Count();
    static void SetCount(int count);
    static int MaxCount();

    /// Runs `task(argument)` on one of them, soon.
    static void Call(void (*task)(void*), void* argument);
};

} // namespace Engine
