#pragma once

namespace Engine
{

/// The moments of a frame at which waits of tasks end, in this order. FixedUpdate comes once for each fixed step.
enum class Phase
{
    Initialization,
    EarlyUpdate,
    FixedUpdate,
    PreUpdate,
    Update,
    PreLateUpdate,
    PostLateUpdate,
    AfterLayout,
    EndOfFrame,
    Count
};

} // namespace Engine
