#pragma once

#include "voxels/attachments/VoxelAttachmentTypes.h"
#include "voxels/recipes/ModelBuilder.h"
#include "voxels/recipes/PartContacts.h"
#include "voxels/recipes/StructureRecipe.h"

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Cindrel
{

/// A structure that is ready for scenes.
struct BuiltStructure
{
    std::vector<std::string> Parts;
    std::vector<VoxelAttachmentLink> Links; // by ids that are places in the list of parts, from 1
    std::string Template;                   // the text of an authored file

    /// The parts of which something falls when this one is gone. -1: when nothing is.
    std::vector<int> FindFallenWithout(int part) const;

    std::vector<VoxelAttachmentNode> Nodes;
    std::vector<PlacedGrid> Grids;
    std::vector<bool> AreOnGround;
};

/// Puts structures together from the recipes below a folder, which end in ".structure".
class StructureBuilder
{
public:
    explicit StructureBuilder(std::filesystem::path folder) : folder(std::move(folder)), models(this->folder) {}

    /// In alphabetical order.
    std::vector<std::string> Paths() const { return FindRecipes(folder, ".structure"); }

    /// None for a faulty recipe.
    std::optional<BuiltStructure> Build(const std::string& path);

    /// All that is wrong in the recipes that were read, those of models included.
    std::vector<Engine::AssetFault> Faults() const;

    /// When the recipe, or one of its models, was changed last.
    std::filesystem::file_time_type ChangeTime(const std::string& path);

private:
    std::filesystem::path FileOf(const std::string& path) const { return folder / (path + ".structure"); }

    std::filesystem::path folder;
    ModelBuilder models;
    std::vector<Engine::AssetFault> faults;
};

} // namespace Cindrel
