#pragma once

#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/Component.h"

#include <array>
#include <memory>
#include <vector>

namespace Cindrel
{

class VoxelsContainer;

/// Cells of one voxel object.
struct VoxelsAttachmentBinding
{
    Engine::Ref<VoxelsContainer> Container;
    std::vector<Engine::IVec3> Voxels;
    std::vector<std::array<int, 6>> Boxes; // lowest corner, then the sizes; only their solid cells hold something

    BOOST_DESCRIBE_CLASS(VoxelsAttachmentBinding, (), (Container, Voxels, Boxes), (), ())
};

/// Fastens its object to cells of voxel objects, such as a lantern to a wall. It comes off with the last of them:
///
///     "VoxelsAttachment": { "Bindings": [{ "Container": "../Wall", "Boxes": [[4, 9, 0, 2, 3, 1]] }],
///                           "OnDetach": [[".SetActive", false]] }
class VoxelsAttachment : public Engine::Component
{
public:
    std::vector<VoxelsAttachmentBinding> Bindings;

    /// Raised once, when all is shown that has taken the last cell.
    Engine::AuthoredEvent OnDetach;

    /// Cells that still hold it.
    int RemainingAnchors() const;

    bool IsDetached() const;

    /// Fastens it anew, to be called when the cells are back. False when nothing holds it.
    bool TryRecover();

    void OnEnabled() override;
    void OnDestroyed() override;

    static void Mark(Engine::Marks<VoxelsAttachment>& marks);

protected:
    virtual void OnDetached() { OnDetach.Raise(); }

private:
    class Fastening;

    void Fasten();

    std::shared_ptr<Fastening> fastening; // none without any cell

    BOOST_DESCRIBE_CLASS(VoxelsAttachment, (Component), (Bindings, OnDetach), (), ())
};

} // namespace Cindrel
