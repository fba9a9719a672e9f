/*
 * Tells the reader of recipes what JSON may hold: a material is one colour or a list of them, and
 * some numbers have a lower limit.
 */
#include "voxels/recipes/ModelRecipe.h"

#include "engine/data/Json.h"

#include <boost/json/value.hpp>

namespace Cindrel
{

using namespace Engine;

void Tones::Mark(Marks<Tones>& marks)
{
    marks.Short([](const JsonValue& from, Tones& to) {
        if (from.is_array())
            to.Colors = ReadTree<std::vector<Color32>>(from, Json::Authored);
        else
            to.Colors = {ReadTree<Color32>(from, Json::Authored)};
        return true;
    });
}

void ModelStep::Mark(Marks<ModelStep>& marks)
{
    marks[&ModelStep::Wall].AtLeast(0);
    // Pen::VoxelAt divides by Patch and HeightOf by Wave, so neither may be 0.
    marks[&ModelStep::Patch].AtLeast(1);
    marks[&ModelStep::Wave].AtLeast(1);
}

void ModelRecipe::Mark(Marks<ModelRecipe>& marks)
{
    marks[&ModelRecipe::Size].Required();
}

} // namespace Cindrel
