#pragma once

#include "voxels/effects/VoxelFragment.h"

#include <string>
#include <vector>

namespace Cindrel
{

/// A piece that stays where it falls, and breaks again: the top of a tower. It lives as long as its scene.
class PersistentVoxelFragment : public VoxelFragment
{
public:
    /// All that are in the world. A copy: whoever walks it may destroy them.
    static std::vector<PersistentVoxelFragment*> Awake();

    /// What keeps copies of this template from moving, or an empty text.
    std::string FindFault() const;

    void GiveUp() override;

    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Engine::Marks<PersistentVoxelFragment>& marks);

private:
    Engine::Token UseToken() override { return DestroyToken(); }

    void OnPlaced(const VoxelDestructionEffectContext& context, const FragmentCells& cells) override;
    void OnFilled() override;

    BOOST_DESCRIBE_CLASS(PersistentVoxelFragment, (VoxelFragment), (), (), ())
};

} // namespace Cindrel
