#pragma once

#include "engine/data/Assets.h"
#include "voxels/grid/NativeArray3d.h"
#include "voxels/recipes/ModelRecipe.h"
#include "voxels/recipes/RecipeFile.h"

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Cindrel
{

/// Builds voxel models from the recipes below a folder. The same recipe gives the same cells, always.
///
///     ModelBuilder builder("assets");
///     VoxelGrid tower = builder.Build("Models/Tower");        // assets/Models/Tower.model
class ModelBuilder
{
public:
    explicit ModelBuilder(std::filesystem::path folder) : folder(std::move(folder)) {}

    /// In alphabetical order.
    std::vector<std::string> Paths() const { return FindRecipes(folder, ".model"); }

    /// No grid for a faulty recipe.
    VoxelGrid Build(const std::string& path);

    /// All that is wrong in the recipes that were read, each fault once.
    const std::vector<Engine::AssetFault>& Faults() const { return faults; }

    /// When the recipe, or one that it uses, was changed last.
    std::filesystem::file_time_type ChangeTime(const std::string& path);

private:
    struct Recipe
    {
        RecipeFile File;
        ModelRecipe Content = {};
        bool LacksPart = false; // a model in it has faults of its own
        bool IsBeingBuilt = false;
        VoxelGrid Built = {};

        bool IsFaulty() const { return File.IsFaulty() || LacksPart; }
    };

    Recipe* Read(const std::string& path);
    void Check(Recipe& recipe);
    void CheckStep(Recipe& recipe, int index);
    void Report(Recipe& recipe, int step, std::string_view member, std::string message);

    std::filesystem::path FileOf(const std::string& path) const { return folder / (path + ".model"); }

    std::filesystem::path folder;
    std::map<std::string, std::unique_ptr<Recipe>> recipes;
    std::vector<Engine::AssetFault> faults;
};

} // namespace Cindrel
