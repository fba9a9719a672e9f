#pragma once

#include "engine/data/Assets.h"
#include "engine/data/JsonPlaces.h"
#include "engine/data/TypeOf.h"

#include <filesystem>
#include <string>
#include <vector>

namespace Cindrel
{

/// The paths of all files below a folder with this ending, in alphabetical order: "Models/Tower".
std::vector<std::string> FindRecipes(const std::filesystem::path& folder, std::string_view ending);

/// A recipe as it stands in its file. What is wrong with it goes into one list, with the line.
class RecipeFile
{
public:
    RecipeFile(const std::filesystem::path& place, std::string text, std::vector<Engine::AssetFault>& faults);

    /// Members with a fault keep their initial values.
    template <class Recipe>
    void Read(Recipe& recipe)
    {
        Read(Engine::TypeOf<Recipe>(), &recipe);
    }

    /// At the value to which the steps lead.
    void Report(const Engine::JsonStep* at, std::string message);

    bool IsFaulty() const { return isFaulty; }

private:
    void Read(const Engine::TypeInfo& type, void* recipe);

    std::string name, text; // as people know the file, and what is in it
    std::vector<Engine::AssetFault>* faults;
    bool isFaulty = false;
};

} // namespace Cindrel
