/*
 * Reads recipes on demand, checks them and draws their steps in order into a new grid. Read keeps
 * a recipe by its path, so that its checks run once and its finished grid is used again by other
 * models. Build calls itself for a step that names a model, and a fault in that model makes the
 * outer recipe faulty too. Build and ChangeTime share the IsBeingBuilt flag, which stops recipes
 * that lead back to themselves.
 */
#include "voxels/recipes/ModelBuilder.h"

#include "engine/core/Files.h"
#include "voxels/grid/VoxDataCodec.h"
#include "voxels/recipes/ModelShapes.h"

#include <algorithm>
#include <fmt/format.h>

namespace Cindrel
{

using namespace Engine;

/// Null when there is no such file.
ModelBuilder::Recipe* ModelBuilder::Read(const std::string& path)
{
    // A recipe that was read once stays as it was, even if its file changes later. A missing file
    // is not remembered, so the next call looks for it again.
    const auto known = recipes.find(path);
    if (known != recipes.end()) return known->second.get();
    const std::optional<std::string> text = ReadFile(FileOf(path));
    if (!text) return nullptr;

    Recipe& recipe =
        *recipes.emplace(path, std::make_unique<Recipe>(RecipeFile(FileOf(path), *text, faults))).first->second;
    recipe.File.Read(recipe.Content);
    Check(recipe);
    return &recipe;
}

void ModelBuilder::Report(Recipe& recipe, int index, std::string_view member, std::string message)
{
    // The links form a path from the inside out: index 2 with "Color" means Steps, 2, Color. A
    // negative index drops the first two, for members of the recipe itself, and then a member is
    // needed. The links are locals, so the path holds during this call only.
    const JsonStep steps{.Key = "Steps"}, step{.Outer = &steps, .Index = static_cast<std::size_t>(index)},
        place{.Outer = index < 0 ? nullptr : &step, .Key = member};
    recipe.File.Report(member.empty() ? &step : &place, std::move(message));
}

void ModelBuilder::Check(Recipe& recipe)
{
    const IVec3 size = recipe.Content.Size;
    constexpr int most = VoxDataCodec::MaxDimension;
    if (std::min({size.x, size.y, size.z}) < 1 || std::max({size.x, size.y, size.z}) > most)
        Report(recipe, -1, "Size", fmt::format("A model has 1 to {} cells on each side", most));
    for (const auto& [name, tones] : recipe.Content.Colors)
        if (tones.Colors.empty()) Report(recipe, -1, "Colors", fmt::format("\"{}\" has no tone", name));
    for (int i = 0; i < static_cast<int>(recipe.Content.Steps.size()); i++)
        CheckStep(recipe, i);
}

void ModelBuilder::CheckStep(Recipe& recipe, int index)
{
    const ModelStep& step = recipe.Content.Steps[index];
    const auto report = [&](std::string_view member, std::string message) {
        Report(recipe, index, member, std::move(message));
    };
    const auto checkColor = [&](std::string_view member, const std::string& color) {
        if (color == "none" || recipe.Content.Colors.Contains(color)) return;
        report(member, color.empty() ? "A step needs a colour" : fmt::format("There is no colour \"{}\"", color));
    };

    const int shapes = step.Box.has_value() + step.Ball.has_value() + step.Cylinder.has_value() +
                       step.Cone.has_value() + step.Hills.has_value() + !step.Model.empty();
    // The checks below choose by the shape, so they make no sense without exactly one.
    if (shapes != 1) return report("", "A step is exactly one of Box, Ball, Cylinder, Cone, Hills and Model");
    if (step.Hills)
    {
        // DrawHills starts from the first layer without asking whether there is one.
        if (step.Layers.IsEmpty()) report("", "Hills need Layers");
        for (const auto& [color, thickness] : step.Layers)
            checkColor("Layers", color);
    }
    else if (step.Model.empty())
        checkColor(step.Color.empty() ? "" : "Color", step.Color);
    else if (!std::filesystem::exists(FileOf(step.Model)))
        report("Model", fmt::format("There is no recipe \"{}\"", step.Model));
    if (step.Repeat[0] < 1) report("Repeat", "A step is done at least once");
    // This looks at the letters alone: "zx" passes as well and does the same as "xz".
    if (step.Mirror.find_first_not_of("xz") != std::string::npos) report("Mirror", "Expected \"x\", \"z\" or \"xz\"");
    // The remainder is not enough: -90 and 360 are multiples of 90 too.
    if (step.Turn % 90 != 0 || step.Turn < 0 || step.Turn > 270) report("Turn", "Expected 0, 90, 180 or 270");
}

VoxelGrid ModelBuilder::Build(const std::string& path)
{
    Recipe* recipe = Read(path);
    // A faulty recipe has an empty Built, so one return serves both the faulty and the finished.
    if (!recipe || recipe->IsFaulty() || recipe->Built.IsCreated()) return recipe ? recipe->Built : VoxelGrid();
    const IVec3 size = recipe->Content.Size;
    const VoxelGrid grid(size.x, size.y, size.z);
    recipe->IsBeingBuilt = true;
    for (int i = 0; i < static_cast<int>(recipe->Content.Steps.size()); i++)
    {
        const ModelStep& step = recipe->Content.Steps[i];
        VoxelGrid part;
        if (!step.Model.empty())
        {
            const Recipe* used = Read(step.Model);
            // If A uses B and B uses A, building A reaches B, which finds A still under way. The
            // fault goes to B, B gives no grid, and so A lacks a part as well.
            if (used->IsBeingBuilt)
                Report(*recipe, i, "Model", "A model can't contain itself");
            else
                part = Build(step.Model);
            // The flag stays set once a part was missing. The loop still goes on, so that faults
            // in the models of later steps are found in the same run.
            recipe->LacksPart |= !part.IsCreated();
        }
        DrawStep(grid, recipe->Content, step, part);
    }
    recipe->IsBeingBuilt = false;
    if (!recipe->IsFaulty()) recipe->Built = grid;
    return recipe->Built;
}

std::filesystem::file_time_type ModelBuilder::ChangeTime(const std::string& path)
{
    Recipe* recipe = Read(path);
    // The earliest time leaves the maximum in the caller unchanged, both for a missing file and
    // for a recipe that is already being visited.
    if (!recipe || recipe->IsBeingBuilt) return std::filesystem::file_time_type::min();
    auto latest = last_write_time(FileOf(path));
    recipe->IsBeingBuilt = true; // against circles
    for (const ModelStep& step : recipe->Content.Steps)
        if (!step.Model.empty()) latest = std::max(latest, ChangeTime(step.Model));
    recipe->IsBeingBuilt = false;
    return latest;
}

} // namespace Cindrel
