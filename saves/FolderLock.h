#pragma once

#include <filesystem>

namespace Durabel
{

/// Keeps a folder for this program alone as long as it lives. The system frees it even when the program is killed.
class FolderLock
{
public:
    /// Makes the folder where it is missing. Throws InvalidOperationError when that fails, or another program has it.
    explicit FolderLock(const std::filesystem::path& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int descriptor;
};

} // namespace Durabel
