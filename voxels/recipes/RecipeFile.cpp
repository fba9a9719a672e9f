/*
 * Finds recipes below a folder and turns the text of one into an object. Read gathers faults in
 * syntax and in single members, while Report adds what a caller finds wrong later and looks up its
 * line in the same text. Both append to a list that the caller owns and that must outlive the
 * RecipeFile. Read sets the faulty flag anew, so it has to come before Report.
 */
#include "voxels/recipes/RecipeFile.h"

#include "engine/data/JsonReader.h"

#include <algorithm>
#include <boost/json/value.hpp>

namespace Cindrel
{

using namespace Engine;

std::vector<std::string> FindRecipes(const std::filesystem::path& folder, std::string_view ending)
{
    std::vector<std::string> paths;
    // The order of a directory is unspecified, hence the sort below. "Barn/Old.structure" in the
    // folder becomes "Barn/Old", with forward slashes on any platform.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().extension() == ending)
            paths.push_back(entry.path().lexically_relative(folder).replace_extension().generic_string());
    std::ranges::sort(paths);
    return paths;
}

RecipeFile::RecipeFile(const std::filesystem::path& place, std::string text, std::vector<AssetFault>& faults)
    : name(place.lexically_proximate(std::filesystem::current_path()).generic_string()), text(std::move(text)),
      faults(&faults)
{}

void RecipeFile::Read(const TypeInfo& type, void* recipe)
{
    std::vector<JsonError> errors;
    try
    {
        Json dialect = Json::Authored;
        dialect.KeepsGoing = true;
        const JsonValue tree = ParseTree(text, {.HasComments = true});
        JsonReader(dialect, text, &errors).Read(tree, type, recipe);
    }
    catch (const JsonError& error)
    {
        // A thrown error ends the reading, but those collected before it are kept.
        errors.push_back(error);
    }
    for (const JsonError& error : errors)
        faults->push_back({name, error.Line(), error.Column(), error.Path(), error.Message(), error.Meant()});
    isFaulty = !errors.empty();
}

void RecipeFile::Report(const JsonStep* at, std::string message)
{
    isFaulty = true;
    const TextPlace place = JsonPlaces(text).Find(at);
    faults->push_back({name, place.Line, place.Column, JsonStep::Path(at), std::move(message)});
}

} // namespace Cindrel
