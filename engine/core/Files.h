#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Engine
{

/// The whole file, or nothing when there is none. Throws when it exists but can't be read. From any thread.
std::optional<std::string> ReadFile(const std::filesystem::path& file);

/// Replaces the file whole or not at all, even when the power fails meanwhile: when this returns, the new content is on
/// the disk. Makes missing folders. Throws when it fails, and the old content stays. From any thread.
void WriteFile(const std::filesystem::path& file, std::string_view content);

/// The same, and the old content stays as `backup`. A kill or a damage at any moment leaves one of the two whole.
void WriteFile(const std::filesystem::path& file, std::string_view content, const std::filesystem::path& backup);

/// The same for a secret: nobody but the user can read the file.
void WriteSecretFile(const std::filesystem::path& file, std::string_view content);

/// Removes what was built from files that are gone: the files below `built` with one ending for which there is none of
/// the same name below `sources` with the other.
void RemoveOrphans(const std::filesystem::path& built, std::string_view ending, const std::filesystem::path& sources,
                   std::string_view sourceEnding);

} // namespace Engine
