/*
 * Turns voxel templates into icons with smooth edges and a clear ground. Run reads the list, and
 * Draw puts each template on a stage of its own and takes it twice, before black and before white.
 * Shrink compares the two pictures to find how much of each pixel the model covers, and makes them
 * small in the same pass. Faults of asset loading gather in one string, and an icon that has some
 * ends the run before its picture is written.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/data/Assets.h"
#include "engine/data/Suggest.h"
#include "engine/host/Folders.h"
#include "engine/host/Program.h"
#include "game/rehearsal/RehearsalStage.h"
#include "tools/icons/TemplateLook.h"

#include <cstdio>
#include <fmt/format.h>
#include <sstream>

using namespace Engine;

namespace
{

constexpr const char* Usage =
    R"(Draws the icons that tools/icons/Icons.txt lists from their templates, on a clear ground.
    icons [--only Vehicles] [--pictures FOLDER]
)";

const Setting OnlySetting("only", "NAME", "draws those whose names begin so");
const Setting PicturesSetting("pictures", "FOLDER", "takes them, in place of assets/Icons");

constexpr int Drawn = 1024; // larger, then made small: that is how edges become smooth

struct Icon
{
    std::string Picture, Template;
    float Turn = 0, Height = 0;
    int Size = 256;
};

/// Those whose names begin with `only`.
std::vector<Icon> ReadList(const std::filesystem::path& file, const std::string& only)
{
    std::vector<Icon> icons;
    std::vector<std::string> names;
    std::istringstream lines(ReadFile(file).value());
    for (std::string line; std::getline(lines, line);)
    {
        std::istringstream words(line);
        Icon icon;
        if (line.starts_with("//") || !(words >> icon.Picture >> icon.Template >> icon.Turn >> icon.Height)) continue;
        // A failed read can write a zero, so it goes into a variable of its own and the default
        // size stays.
        if (int size = 0; words >> size) icon.Size = size;
        // Also the names that don't match, so that the error below can draw on them.
        names.push_back(icon.Picture);
        if (icon.Picture.starts_with(only)) icons.push_back(icon);
    }
    if (icons.empty()) throw KeyNotFoundError(DescribeMissing("icon", only, names));
    return icons;
}

/// What is alike on black and on white covers the ground.
Picture Shrink(const Picture& onBlack, const Picture& onWhite, int size)
{
    // The size should divide 1024 evenly: 256 makes each pixel the average of 4 by 4 drawn ones.
    const int detail = Drawn / size;
    Picture icon(size, size);
    for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++)
        {
            const Color black = onBlack.Average(x * detail, y * detail, detail, detail);
            const Color white = onWhite.Average(x * detail, y * detail, detail, detail);
            // Black shows colour times cover, and white adds 1 - cover to that. Green 0.2 on black
            // and 0.7 on white give a cover of 0.5, and dividing by it brings back the true 0.4.
            const float cover = Clamp01(1 - (white.g - black.g));
            const auto channel = [&](float value) {
                return static_cast<std::uint8_t>(255 * Clamp01(cover > 0 ? value / cover : 0) + 0.5f);
            };
            icon.At(x, y) = {channel(black.r), channel(black.g), channel(black.b),
                             static_cast<std::uint8_t>(255 * cover + 0.5f)};
        }
    return icon;
}

Picture Draw(const Icon& icon)
{
    Gallery::Stage stage;
    stage.AddDaylight({20, 50, -15});
    const Gallery::TemplateLook look(stage, icon.Template);
    const Box size = look.Size();
    const Vec3 from = AngleAxis(icon.Turn, Axis::Up) * AngleAxis(-icon.Height, Axis::Right) * Axis::Forward;
    const float distance = 5 * Length(size.Size());
    // The distance cancels out: the angle is 2 * atan(0.47 / 5), about 10.7 degrees, for a model
    // of any size. From so far away, perspective hardly shows.
    stage.camera.FieldOfView = 2 * ToDegrees(std::atan(0.47f * Length(size.Size()) / distance));
    stage.camera.FarClip = 3 * distance;
    stage.LookAt(size.Center() + from * distance, size.Center());
    stage.camera.Background = Color{0, 0, 0};
    const Picture onBlack = stage.Draw();
    // Nothing but the ground may change between the two pictures, or Shrink takes the change for
    // transparency.
    stage.camera.Background = Color{1, 1, 1};
    return Shrink(onBlack, stage.Draw(), icon.Size);
}

int Run(const Settings& given)
{
    if (!given.Words().empty()) return WronglyUsed;
    const Application application({{"display", "offscreen"}, {"size", fmt::format("{0}x{0}", Drawn)}});
    std::string faults;
    const KV::RehearsalStage types;
    Assets::Current().OnFault = [&](const AssetFault& fault) { faults += fault.ToText() + "\n"; };
    const std::filesystem::path authored = FindAssetFolders().back();
    const std::filesystem::path folder = given.Text(PicturesSetting, (authored / "Icons").string());
    for (const Icon& icon : ReadList(authored.parent_path() / "tools/icons/Icons.txt", given.Text(OnlySetting)))
    {
        const Picture picture = Draw(icon);
        if (!faults.empty()) throw InvalidOperationError(faults + "New models are there after the next build.");
        picture.Save(folder / (icon.Picture + ".png"));
        std::puts(icon.Picture.c_str());
    }
    return 0;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
