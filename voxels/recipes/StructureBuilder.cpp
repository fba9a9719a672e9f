/*
 * Puts a structure together from its recipe, checks it and writes it as the text of a template.
 * Assembly reads the recipe, builds and places the grids of the parts, links parts that touch, and
 * then checks needs and support. Faults go into a RecipeFile, and the support check and the
 * writing run only while it has none. FindFallenWithout plays the loss of a part through on the
 * finished grids and links; with -1 it serves as the support check. Parts, Nodes, Grids and
 * AreOnGround run in parallel by index, and ids are that index plus 1.
 */
#include "voxels/recipes/StructureBuilder.h"

#include "engine/core/Files.h"
#include "engine/data/Json.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/attachments/StructureSupport.h"
#include "voxels/grid/VoxelBitMask.h"
#include "voxels/support/VoxelSupport.h"

#include <algorithm>
#include <fmt/format.h>
#include <fmt/ranges.h>

namespace Cindrel
{

using namespace Engine;

namespace
{

/// One structure on its way from recipe to template.
class Assembly
{
public:
    Assembly(RecipeFile& file, ModelBuilder& models) : file(file), models(models) { file.Read(recipe); }

    BuiltStructure Build()
    {
        for (const auto& [name, part] : recipe.Parts)
            AddPart(name, part);
        // A bad model leaves Grids and Nodes shorter than Parts, and Link would index past their
        // ends. The check stands after the loop so that one run reports the bad models of all
        // parts.
        if (file.IsFaulty()) return {};
        for (int a = 0; a < static_cast<int>(built.Parts.size()); a++)
            for (int b = a + 1; b < static_cast<int>(built.Parts.size()); b++)
                Link(a, b);
        CheckNeeds();
        if (!file.IsFaulty()) CheckSupport();
        if (!file.IsFaulty()) built.Template = Write();
        // A plain return doesn't move from a member. The move leaves this object spent, so Build
        // is good for one call.
        return std::move(built);
    }

private:
    void Report(int part, std::string_view member, std::string message)
    {
        // The steps point outwards: for "Needs" of a part "Roof" they lead through Parts and Roof
        // to Needs. They are locals, so the chain ends with this call.
        const JsonStep parts{.Key = "Parts"}, name{.Outer = &parts, .Key = built.Parts[part]},
            place{.Outer = &name, .Key = member};
        file.Report(member.empty() ? &name : &place, std::move(message));
    }

    void AddPart(const std::string& name, const StructurePart& part)
    {
        const int index = static_cast<int>(built.Parts.size());
        // The name goes in before anything can fail, as Report looks it up by index.
        built.Parts.push_back(name);
        const VoxelGrid grid = models.Build(part.Model);
        if (!grid.IsCreated()) return Report(index, "Model", fmt::format("There is no good model \"{}\"", part.Model));
        const auto model = std::make_shared<VoxModelAsset>(part.Model);
        model->SetData(grid, VoxDataCompression::GZip);
        const Quaternion turn = FromEuler({0, part.Turn, 0});
        const Vec3 half = Vec3(grid.Size()) * (part.Scale / 2);
        // Turns the part about its middle instead of its corner. With a size of 4, 2, 2, a scale
        // of 1 and a turn of 180 degrees, half is (2, 1, 1) and becomes (-2, 1, -1), so the origin
        // moves to At + (4, 0, 2) and the part fills the same box as before.
        built.Grids.push_back({grid, PlacementMatrix(part.At + half - turn * half, turn, Vec3(part.Scale))});
        built.AreOnGround.push_back(part.OnGround);
        built.Nodes.emplace_back(index + 1);
        built.Nodes.back().SetBakedSignature(VoxelAttachmentNodeSignature::Capture(model));
    }

    bool DoesNeed(int part, int other) const
    {
        const std::vector<std::string>& needs = recipe.Parts.Find(built.Parts[part])->Needs;
        return std::ranges::find(needs, built.Parts[other]) != needs.end();
    }

    void Link(int a, int b)
    {
        PartContacts contacts = FindPartContacts(built.Grids[a], built.Grids[b]);
        // An overlap is charged to the later part of the pair. The link is still made if cells
        // touch, so CheckNeeds doesn't add a second complaint about the same pair.
        if (contacts.Overlapping > 0)
            Report(b, "", fmt::format("{} of its cells lie inside \"{}\"", contacts.Overlapping, built.Parts[a]));
        if (contacts.Touching.empty()) return;
        // Two bits: 1 when a needs b, 2 when b needs a. A roof b that needs its wall a gives 2,
        // parts that need each other give 3, and 0 leaves both free to hold each other.
        const int requirements = DoesNeed(a, b) + 2 * DoesNeed(b, a);
        VoxelAttachmentLink& link = built.Links.emplace_back(static_cast<int>(built.Links.size()) + 1,
                                                             built.Nodes[a].Id(), built.Nodes[b].Id());
        link.SetRequirements(static_cast<VoxelAttachmentRequirements>(requirements));
        link.SetBakedData(built.Nodes[a].BakedSignature(), built.Nodes[b].BakedSignature(),
                          std::move(contacts.Touching));
    }

    void CheckNeeds()
    {
        for (int part = 0; part < static_cast<int>(built.Parts.size()); part++)
            for (const std::string& needed : recipe.Parts.Find(built.Parts[part])->Needs)
            {
                // The id of the needed part: the third in the list gives 3. An unknown name gives
                // an id past the last one, but that case is reported before the id is used.
                const auto other = std::ranges::find(built.Parts, needed) - built.Parts.begin() + 1;
                const auto joins = [&](const VoxelAttachmentLink& link) {
                    // A link has its ends in list order, whichever part does the needing, so both
                    // pairs are sorted before they are compared. A part that names itself finds no
                    // link and is reported as not touching.
                    return std::minmax(link.NodeAId(), link.NodeBId()) ==
                           std::minmax(part + 1, static_cast<int>(other));
                };
                if (!recipe.Parts.Contains(needed))
                    Report(part, "Needs", fmt::format("There is no part \"{}\"", needed));
                else if (std::ranges::none_of(built.Links, joins))
                    Report(part, "Needs", fmt::format("It doesn't touch \"{}\"", needed));
            }
    }

    /// The first shot anywhere would bring it down.
    void CheckSupport()
    {
        // -1 takes nothing away, so whatever is listed here is loose from the start.
        for (const int part : built.FindFallenWithout(-1))
            Report(part, "", "Nothing holds it, or a piece of it");
    }

    template <class Value>
    static std::string Write(const Value& value)
    {
        // Assets are written as names. The cast is to a reference, so an object that isn't an
        // asset throws std::bad_cast.
        const auto nameOf = [](const Living& asset) { return dynamic_cast<const Asset&>(asset).Name(); };
        return WriteAuthored(TypeOf<Value>(), &value, nameOf);
    }

    std::string Write() const
    {
        std::vector<std::string> nodes, links, objects;
        for (const VoxelAttachmentLink& link : built.Links)
            links.push_back(Write(link));
        for (std::size_t i = 0; i < built.Parts.size(); i++)
        {
            // Doubled braces are literal ones to fmt. Strings come out of the other Write with
            // their quotes, so the format puts none around them.
            nodes.push_back(fmt::format(R"({{"Id":{},"Destructible":{},"BakedSignature":{}}})", built.Nodes[i].Id(),
                                        Write(built.Parts[i]), Write(built.Nodes[i].BakedSignature())));
            // The position comes from the matrix and not from At, because the turn about the
            // middle moves the origin.
            objects.push_back(WriteObject(built.Parts[i], built.Grids[i].CellsToSpace[3].XYZ()));
        }
        return fmt::format(
            "{{\"VoxelAttachmentGraph\":{{\"Nodes\":[\n{}],\n\"Links\":[\n{}]}},\n\"Children\":[\n{}]}}\n",
            fmt::join(nodes, ",\n"), fmt::join(links, ",\n"), fmt::join(objects, ",\n"));
    }

    std::string WriteObject(const std::string& name, Vec3 position) const
    {
        const StructurePart& part = *recipe.Parts.Find(name);
        // The faces must match those in FindIslands, or the check would judge by other support
        // than the scene has. FallsBelow is passed on to the scene alone; FindFallenWithout
        // doesn't weigh it.
        std::string breaks = fmt::format(
            R"("CollapseHangingParts":true,"SupportFaces":"{}","RemainingVoxelsCollapseThresholdPercent":{})",
            part.OnGround ? "NegativeY" : "None", part.FallsBelow);
        if (!recipe.HangingPartsEffect.empty()) breaks += ",\"HangingPartsEffect\":" + Write(recipe.HangingPartsEffect);
        return fmt::format(
            R"({{"Name":{},"Position":{},"Rotation":[0,{},0],"Scale":{},"VoxelsContainer":{{"Asset":{}}},"MeshRenderer":{{"StaticShadowCaster":true}},"DestructibleVoxels":{{{}}}}})",
            Write(name), Write(position), part.Turn, Write(Vec3(part.Scale)), Write(part.Model), breaks);
    }

    RecipeFile& file;
    ModelBuilder& models;
    StructureRecipe recipe;
    BuiltStructure built;
};

/// What hangs together in a part, and whether it stands on the ground.
VoxelIslandLabels FindIslands(const PlacedGrid& part, bool isOnGround, const NativeArray<int>& contactCells)
{
    // Runs both jobs at once on the calling thread, the support first because the labelling reads
    // its bits. No external anchors are passed: what hangs on other parts is settled afterwards by
    // StructureSupport, from the islands of the contact cells.
    const VoxelGrid& grid = part.Grid;
    const NativeArray<std::uint64_t> support(GetBitWordCount(grid.NativeArray.Length()));
    CaptureVoxelSupportSnapshotJob{.Voxels = grid,
                                   .SupportFaces = isOnGround ? VoxelSupportFaces::NegativeY : VoxelSupportFaces::None,
                                   .SupportBits = support,
                                   .Metadata = NativeArray<VoxelSupportMetadata>(1)}
        .Execute();
    // The job fills these arrays through the copy it gets, so they have to exist before it runs,
    // with one entry for each contact cell.
    const VoxelIslandLabels labels{.ContactComponents = NativeArray<int>(contactCells.Length())};
    LabelVoxelIslandsJob{grid, support, {}, contactCells, labels}.Execute();
    return labels;
}

} // namespace

void StructurePart::Mark(Marks<StructurePart>& marks)
{
    marks[&StructurePart::Model].Required();
    marks[&StructurePart::Scale].Range(0.05, 20);
    marks[&StructurePart::FallsBelow].Range(0, 100);
}

void StructureRecipe::Mark(Marks<StructureRecipe>& marks)
{
    marks[&StructureRecipe::Parts].Required();
}

// Labels the islands within each part and asks StructureSupport whether each is held, through the
// ground or through other parts. One loose island is enough to list a part, even if the rest of it
// stands.
std::vector<int> BuiltStructure::FindFallenWithout(int part) const
{
    Structure structure(Nodes, Links, "The structure");
    structure.AssumeWhole();
    if (part >= 0) structure.TakeAway(part);
    std::vector<VoxelIslandLabels> labels;
    std::vector<MemberIslands> islands;
    for (int i = 0; i < static_cast<int>(Parts.size()); i++)
    {
        labels.push_back(FindIslands(Grids[i], AreOnGround[i], structure.Members[i].ContactCells));
        // The lost part gets no islands, so the loop below finds nothing loose in it and it isn't
        // listed among the fallen.
        islands.push_back(i == part ? MemberIslands()
                                    : MemberIslands{labels.back().Islands, labels.back().ContactComponents});
    }
    const StructureSupport support(structure, islands);
    std::vector<int> fallen;
    for (int i = 0; i < static_cast<int>(Parts.size()); i++)
    {
        bool stands = true;
        for (int island = 0; island < static_cast<int>(islands[i].Islands.size()); island++)
            stands &= support.IsHeld(structure.Members[i], island);
        if (!stands) fallen.push_back(i);
    }
    return fallen;
}

// A file that can't be read gives none and adds no fault. The faults of other recipes add up over
// the calls.
std::optional<BuiltStructure> StructureBuilder::Build(const std::string& path)
{
    const std::optional<std::string> text = ReadFile(FileOf(path));
    if (!text) return {};
    // Assembly keeps a reference to this, and its faults are asked for once more after the
    // building.
    RecipeFile file(FileOf(path), *text, faults);
    BuiltStructure built = Assembly(file, models).Build();
    return file.IsFaulty() ? std::nullopt : std::optional(std::move(built));
}

std::vector<AssetFault> StructureBuilder::Faults() const
{
    std::vector<AssetFault> all = models.Faults();
    all.insert(all.end(), faults.begin(), faults.end());
    return all;
}

std::filesystem::file_time_type StructureBuilder::ChangeTime(const std::string& path)
{
    std::vector<AssetFault> unheard; // Build reports them
    StructureRecipe recipe;
    RecipeFile(FileOf(path), ReadFile(FileOf(path)).value_or(""), unheard).Read(recipe);
    // Throws a filesystem_error when there is no such file. The empty text above merely lets the
    // reading get this far.
    auto latest = last_write_time(FileOf(path));
    for (const auto& [name, part] : recipe.Parts)
        latest = std::max(latest, models.ChangeTime(part.Model));
    return latest;
}

} // namespace Cindrel
