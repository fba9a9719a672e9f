/*
 * Works out the folders that the program reads from and writes to, from its own place on disk and
 * from the environment. Asking for a path creates nothing; MakeDataFolder does that as a separate
 * step.
 */
#include "engine/host/Folders.h"

#include "engine/core/Errors.h"
#include "engine/core/Files.h"

#include <cstdlib>
#include <fmt/format.h>
#include <optional>
#include <random>

namespace Engine
{

std::vector<std::filesystem::path> FindAssetFolders()
{
    const std::filesystem::path own = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    std::vector found{own / "assets"};
    // The text is a path relative to the program's folder: "../../assets" seen from /a/build/bin
    // becomes /a/assets.
    if (const std::optional<std::string> authored = ReadFile(own / "Authored.txt")) // only a build leaves it there
        found.push_back((own / *authored).lexically_normal());
    std::erase_if(found, [](const std::filesystem::path& folder) { return !is_directory(folder); });
    return found;
}

std::filesystem::path UserFolder(std::string_view program)
{
    // A relative or empty value is passed over, so the data never depends on the working
    // directory.
    if (const char* shared = std::getenv("XDG_DATA_HOME"); shared && *shared == '/')
        return std::filesystem::path(shared) / program;
    if (const char* home = std::getenv("HOME"); home && *home == '/')
        return std::filesystem::path(home) / ".local/share" / program;
    throw Error("There is no place for the player's data, because HOME isn't set. Start with --data=FOLDER.");
}

void MakeDataFolder(const std::filesystem::path& folder)
{
    std::error_code failure;
    // A folder that exists already is no failure, so this may run at every start.
    create_directories(folder, failure);
    if (failure)
        throw InvalidOperationError(fmt::format(
            "The folder for the player's data, {}, can't be made: {}. Start with another one: --data=FOLDER.",
            folder.string(), failure.message()));
}

TemporaryFolder::TemporaryFolder()
{
    std::random_device source;
    path = std::filesystem::temp_directory_path() / fmt::format("engine-{:08x}{:08x}", source(), source());
}

TemporaryFolder::~TemporaryFolder()
{
    std::error_code ignored; // nothing depends on its going
    // The error_code form doesn't throw, which would end the program in a destructor. A folder
    // that was never made is no error.
    remove_all(path, ignored);
}

} // namespace Engine
