/*
 * Turns recipes into assets on disk, or prints and draws what they give. Run picks the way: with
 * --build, Build takes the models first and then the structures, and BuildChanged writes just
 * those whose asset is older than its recipe or this program. Without it, Show builds the models
 * in memory and prints a line for each, or hands a lone structure to ShowStructure. Faults are
 * asked of the builders when the work is done, and PrintFaults turns them into the exit code.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/data/Suggest.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "tools/gallery/Stage.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/mesh/VoxelMeshGenerationPipeline.h"
#include "voxels/recipes/ModelBuilder.h"
#include "voxels/recipes/StructureBuilder.h"

#include <algorithm>
#include <cstdio>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <string_view>

using namespace Engine;
using namespace Cindrel;

namespace
{

constexpr const char* Usage = R"(Builds voxel models, and structures of them, from recipes.
    models FROM --build TO                  all recipes below the folder FROM that have changed, as assets below TO
    models FROM PATH… [--pictures FOLDER]   what these give, such as Models/House; without a path, all models
    models FROM Structures/Farmhouse        its parts, what they touch, and what falls without them
)";

const Setting BuildSetting("build", "TO", "takes the assets");
const Setting PicturesSetting("pictures", "FOLDER", "takes a picture of each model from six sides");

int PrintFaults(const std::vector<AssetFault>& faults)
{
    for (const AssetFault& fault : faults)
        std::puts(fault.ToText().c_str());
    return faults.empty() ? 0 : 1;
}

std::shared_ptr<VoxModelAsset> MakeAsset(const std::string& path, const VoxelGrid& grid)
{
    auto model = std::make_shared<VoxModelAsset>(std::filesystem::path(path).filename().string());
    model->SetData(grid, VoxDataCompression::GZip);
    return model;
}

/// Newer tools build everything anew. `make` gives nothing for a faulty recipe.
template <class Builder, class Make>
void BuildChanged(Builder& builder, const std::filesystem::path& to, const char* ending, Make make)
{
    // The link leads to the running program, whose file time counts like a change of each recipe.
    const auto toolTime = last_write_time(std::filesystem::read_symlink("/proc/self/exe"));
    for (const std::string& path : builder.Paths())
    {
        const std::filesystem::path file = to / (path + ending);
        std::error_code missing;
        // A file that isn't there sets `missing`, which must be tested after the call that sets
        // it. An asset from 12:00 stays if its recipe is from 11:00 and the program from 10:00; a
        // program from 13:00 has it written anew.
        if (last_write_time(file, missing) >= std::max(toolTime, builder.ChangeTime(path)) && !missing) continue;
        // Without content the old asset goes too, so no outdated one is left for a faulty recipe,
        // and the next run tries it again.
        if (const std::optional<std::string> content = make(path))
            WriteFile(file, *content);
        else
            remove(file, missing);
    }
}

int Build(const std::filesystem::path& from, const std::filesystem::path& to)
{
    ModelBuilder models(from);
    BuildChanged(models, to, ".voxels", [&](const std::string& path) {
        const VoxelGrid grid = models.Build(path);
        return grid.IsCreated() ? std::optional(MakeAsset(path, grid)->ToFile()) : std::nullopt;
    });
    RemoveOrphans(to, ".voxels", from, ".model");
    StructureBuilder structures(from);
    BuildChanged(structures, to, ".json", [&](const std::string& path) {
        const std::optional<BuiltStructure> built = structures.Build(path);
        return built ? std::optional(built->Template) : std::nullopt;
    });
    RemoveOrphans(to / "Structures", ".json", from / "Structures", ".structure");
    // A single |, not ||, so that the faults of the structures are printed even when the models
    // had some.
    return PrintFaults(models.Faults()) | PrintFaults(structures.Faults());
}

int ShowStructure(const std::filesystem::path& from, const std::string& path)
{
    StructureBuilder builder(from);
    const std::optional<BuiltStructure> built = builder.Build(path);
    for (int part = 0; built && part < static_cast<int>(built->Parts.size()); part++)
    {
        const auto print = [&](const char* title, const std::vector<std::string>& names) {
            std::printf("    %s: %s\n", title, names.empty() ? "-" : fmt::format("{}", fmt::join(names, ", ")).c_str());
        };
        std::vector<std::string> touched, fallen;
        // Links number the parts from 1, Parts from 0. The sum of both ends less this one leaves
        // the other: for part 2, which is node 3, a link of 3 and 5 gives 3 + 5 - 3 = 5, and so
        // Parts[4].
        for (const VoxelAttachmentLink& link : built->Links)
            if (const int other = link.NodeAId() + link.NodeBId() - (part + 1);
                link.NodeAId() == part + 1 || link.NodeBId() == part + 1)
                touched.push_back(fmt::format("{} ({})", built->Parts[other - 1], link.ContactCount()));
        for (const int other : built->FindFallenWithout(part))
            fallen.push_back(built->Parts[other]);
        std::puts(built->Parts[part].c_str());
        print("touches", touched);
        print("without it falls", fallen);
    }
    return PrintFaults(builder.Faults());
}

/// Three views above three others: right, left, above; below, front, back.
Picture DrawSides(const std::shared_ptr<Mesh>& mesh)
{
    // Made before the stage, and so destroyed after it.
    Application application({{"display", "offscreen"}, {"size", "360x360"}});
    Gallery::Stage stage;
    stage.AddDaylight({300, 400, -250});
    stage.AddMesh("Model", mesh);
    stage.camera.FieldOfView = 30;
    const Vec3 middle = mesh->Bounds().Center();
    // Measured by the diagonal of the bounds, so that a model fits from each side: half a
    // diagonal, seen from 2.2 of them, takes about 13 degrees, and the view has 15 to either side
    // of its middle.
    const float distance = 2.2f * Length(mesh->Bounds().Size());
    stage.camera.FarClip = 3 * distance;

    std::vector<Picture> views;
    for (const int side : {3, 4, 5, 0, 1, 2}) // the lower row first
    {
        Vec3 direction(0.35f, 0.35f, -0.35f); // a little from the corner: three faces are seen
        // Half the side, rounded down, is the axis, and an odd side is its negative end: 3 gives y
        // = -1, the view from below, and 4 gives z = 1.
        direction[side / 2] = side % 2 ? -1.f : 1.f;
        stage.LookAt(middle + direction * (distance / Length(direction)), middle);
        views.push_back(stage.Draw());
    }
    return Arrange(views, 3);
}

int Show(const std::filesystem::path& from, std::vector<std::string> paths, const std::filesystem::path& pictures)
{
    ModelBuilder builder(from);
    // Just a lone path can name a structure; among several, each has to be a known model.
    if (paths.size() == 1 && exists(from / (paths[0] + ".structure"))) return ShowStructure(from, paths[0]);
    const std::vector<std::string> known = builder.Paths();
    if (paths.empty()) paths = known;
    for (const std::string& path : paths)
    {
        if (std::ranges::find(known, path) == known.end())
            throw KeyNotFoundError(DescribeMissing("model", path, known));
        const VoxelGrid grid = builder.Build(path);
        // A recipe that gives no grid is passed over, and the others are still shown.
        if (!grid.IsCreated()) continue;
        const auto model = MakeAsset(path, grid);
        const auto mesh = VoxelMeshGenerationPipeline::GenerateMesh(grid, {}, false);
        std::printf("%-24s %3d x %3d x %3d %8d voxels %6d quads %7d bytes  %016llx\n", path.c_str(), grid.SizeX,
                    grid.SizeY, grid.SizeZ, model->VoxelCount(), mesh->Data()->VertexCount() / 4,
                    model->EncodedDataLength(), static_cast<unsigned long long>(model->OccupancyHash()));
        if (!pictures.empty()) DrawSides(mesh).Save(pictures / (model->Name() + ".png"));
    }
    return PrintFaults(builder.Faults());
}

int Run(const Settings& given)
{
    const std::vector<std::string>& words = given.Words();
    if (words.empty()) return WronglyUsed;
    if (given.Has(BuildSetting)) return Build(words[0], given.Text(BuildSetting));
    return Show(words[0], {words.begin() + 1, words.end()}, given.Text(PicturesSetting));
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
