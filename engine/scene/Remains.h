#pragma once

#include "engine/scene/SceneObject.h"

#include <memory>
#include <vector>

namespace Engine
{

/// Takes what has ended out of its tree. The memory stays until the end of the frame, because callbacks on the stack
/// may still be using it, and longer where somebody keeps it.
class Remains
{
public:
    /// With all below it. The last pose, the name and the ids stay readable.
    void Take(SceneObject& root);
    void Take(std::shared_ptr<Component> component);

    /// Ends the waits that went by the components taken since the last call.
    void CancelWaits();

    void Free();

private:
    void TakeTree(SceneObject& object);

    std::vector<std::shared_ptr<Living>> memory;
    std::vector<std::unique_ptr<CancellationSource>> waits;
};

} // namespace Engine
