#pragma once

namespace Engine
{

/// The threads beside the main thread, made when the first job needs them. Where the system gives fewer, these do all
/// of the work, and without any the main thread does.
class Workers
{
public:
    static int Count();
    static void SetCount(int count);
    static int MaxCount();

    /// Runs `task(argument)` on one of them, soon; without any, inside the call.
    static void Call(void (*task)(void*), void* argument);
};

} // namespace Engine
