/*
 * Turns sound recipes into assets, or into pictures and WAV files to judge them by. Run chooses
 * the job from the settings, and what it returns is the result of the program. Build and Show both
 * find their recipes with FindRecipes and pass each through Make, which prints the faults and
 * gives null if there are any. Build goes on after a faulty recipe, while Show stops at the first
 * one.
 */
#include "engine/audio/WavFile.h"
#include "engine/audio/recipes/SoundLevel.h"
#include "engine/audio/recipes/SoundRecipe.h"
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/data/Assets.h"
#include "engine/data/Suggest.h"
#include "engine/host/Program.h"
#include "tools/sounds/Minute.h"
#include "tools/sounds/SoundPicture.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <future>
#include <string_view>
#include <thread>

using namespace Engine;
using std::filesystem::path;

namespace
{

constexpr const char* Usage = R"(Builds the game's sounds from recipes.
    sounds FROM --build TO                all recipes below the folder FROM that have changed, as assets below TO
    sounds FROM NAME… --pictures FOLDER   a picture and a WAV file of each variation; without a name, of all recipes
    sounds --minute --pictures FOLDER     the same of a minute in which the built sounds play as in a game
)";

const Setting BuildSetting("build", "TO", "takes the assets");
const Setting PicturesSetting("pictures", "FOLDER", "takes pictures and WAV files");
const Setting MinuteSetting("minute", "", "plays a minute");

std::vector<path> FindRecipes(const path& folder)
{
    std::vector<path> recipes;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().extension() == ".sound") recipes.push_back(entry.path());
    // The directory iterator promises no order. Sorting makes each run go through the recipes in
    // the same one.
    std::ranges::sort(recipes);
    return recipes;
}

/// Null when the recipe is faulty; what is wrong has been printed.
std::shared_ptr<SoundEvent> Make(const path& file)
{
    std::vector<JsonError> faults;
    const SoundRecipe recipe = SoundRecipe::Parse(ReadFile(file).value_or(""), faults);
    // Parsing collects its faults in a list, so one run can print several of them for the same
    // recipe.
    for (const JsonError& fault : faults)
        std::puts(AssetFault{.File = file.lexically_proximate(std::filesystem::current_path()).string(),
                             .Line = fault.Line(),
                             .Column = fault.Column(),
                             .Where = fault.Path(),
                             .Message = fault.Message(),
                             .Meant = fault.Meant()}
                      .ToText()
                      .c_str());
    return faults.empty() ? Synthesize(recipe, file.stem()) : nullptr;
}

/// Newer tools build everything anew.
int Build(const path& from, const path& to)
{
    // On Linux this link leads to the program that is running.
    const auto toolTime = last_write_time(std::filesystem::read_symlink("/proc/self/exe"));
    const std::vector<path> recipes = FindRecipes(from);
    std::atomic<std::size_t> next = 0;
    std::atomic<int> result = 0;
    const auto work = [&] {
        // All hands draw from one counter, so no recipe is taken twice, and a hand that is done
        // with a short sound goes straight to the next. Each leaves when its number is past the
        // end.
        for (std::size_t i = next++; i < recipes.size(); i = next++)
        {
            // Keeps the folders: FROM/a/b.sound becomes a/b below TO, with the ending of an asset.
            path built = to / recipes[i].lexically_relative(from);
            built.replace_extension(SoundEvent::Ending);
            std::error_code missing;
            // An asset is up to date if it is at least as new as both the tool and its recipe. For
            // one that doesn't exist the call sets the error code in place of throwing, and it
            // gets built.
            if (last_write_time(built, missing) >= std::max(toolTime, last_write_time(recipes[i])) && !missing)
                continue;
            if (const auto event = Make(recipes[i]))
                WriteFile(built, event->ToFile());
            else
            {
                // An old asset must not outlive a recipe that has become faulty. Since it is gone,
                // the next run tries the recipe again even if nothing has changed.
                remove(built, missing);
                result = 1;
            }
        }
    };
    std::vector<std::future<void>> hands;
    for (unsigned i = 0; i < std::thread::hardware_concurrency(); i++)
        hands.push_back(std::async(work)); // without a thread for it, get() does the work
    // Waits for all the work, and throws here what a hand has thrown.
    for (std::future<void>& hand : hands)
        hand.get();
    RemoveOrphans(to, SoundEvent::Ending, from, ".sound");
    return result;
}

int Show(const path& to, const path& from, std::span<const std::string> names)
{
    const std::vector<path> recipes = FindRecipes(from);
    std::vector<std::string> known;
    for (const path& recipe : recipes)
        known.push_back(recipe.stem().string());
    // All names are checked before anything is made, so a mistyped one leaves no files behind.
    for (const std::string& name : names)
        if (std::ranges::find(known, name) == known.end())
            throw KeyNotFoundError(DescribeMissing("sound", name, known));
    for (const path& recipe : recipes)
    {
        if (!names.empty() && std::ranges::find(names, recipe.stem().string()) == names.end()) continue;
        const auto event = Make(recipe);
        if (!event) return 1;
        for (std::size_t i = 0; i < event->Variations.size(); i++)
        {
            const SoundClip& clip = *event->Variations[i];
            // The first variation has the plain name and the second ends in 2: Shot, Shot2, Shot3.
            const std::string name = event->Name() + (i == 0 ? "" : std::to_string(i + 1));
            std::vector<std::vector<float>> sides(static_cast<std::size_t>(clip.Channels()));
            std::vector<std::int16_t> samples(sides.size() * static_cast<std::size_t>(clip.Count())); // in turns
            for (std::size_t side = 0; side < sides.size(); side++)
                for (std::size_t at = side; const std::int16_t sample : clip.Samples(static_cast<int>(side)))
                {
                    // Writes at the present place and moves on by the number of channels. With two
                    // of them the first side fills 0, 2, 4 and the second 1, 3, 5.
                    samples[std::exchange(at, at + sides.size())] = sample;
                    // Brings 16 bits into the range from -1 to just below 1.
                    sides[side].push_back(sample / 32768.f);
                }
            DrawSound(sides, SoundClip::SampleRate).Save(to / (name + ".png"));
            WriteFile(to / (name + ".wav"), ToWav(samples, clip.Channels(), SoundClip::SampleRate));
            // The loudness is that of the first side alone, the peak that of all sides. A peak of
            // 0.5 prints as -6.0 dB.
            std::printf("%-14s %6.2f s %6.1f dB, peak %5.1f dB\n", name.c_str(),
                        static_cast<double>(clip.Count()) / SoundClip::SampleRate, Loudness(sides.front()),
                        20 * std::log10(Peak(sides)));
        }
    }
    return 0;
}

int Run(const Settings& given)
{
    const std::span<const std::string> words = given.Words();
    const std::string pictures = given.Text(PicturesSetting);
    // Comes before the check for words, because a minute needs no folder of recipes.
    if (given.Flag(MinuteSetting) && !pictures.empty()) return RecordMinute(pictures), 0;
    if (words.empty()) return WronglyUsed;
    if (given.Has(BuildSetting)) return Build(words[0], given.Text(BuildSetting));
    // The first word is the folder, and the others are names of sounds.
    return pictures.empty() ? WronglyUsed : Show(pictures, words[0], words.subspan(1));
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
