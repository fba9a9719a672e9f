#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

namespace Engine
{

/// Where authored and built assets lie, seen from the program's own file. What is found in a later one of them adds to
/// the earlier ones.
std::vector<std::filesystem::path> FindAssetFolders();

/// The place where this user's programs keep their data, such as ~/.local/share/skarnhold. Isn't made here.
std::filesystem::path UserFolder(std::string_view program);

/// Makes the folder where it is missing. An InvalidOperationError tells the player what to do when that is impossible.
void MakeDataFolder(const std::filesystem::path& folder);

/// The name of a new folder, which goes with all it holds. It is made by the first WriteFile into it: most tests write
/// nothing, and some disks are slow.
class TemporaryFolder
{
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path& Path() const { return path; }

private:
    std::filesystem::path path;
};

} // namespace Engine
