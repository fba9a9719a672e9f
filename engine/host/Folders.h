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

/// A new empty folder, which goes with all it holds.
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
