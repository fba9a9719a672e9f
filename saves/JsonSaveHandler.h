#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Living.h"
#include "saves/FolderLock.h"
#include "saves/SaveFolder.h"
#include "saves/WriteQueue.h"

#include <filesystem>
#include <optional>
#include <string_view>

namespace Durabel
{

/// Keeps saved states in files of one folder, so that the last good one survives a kill in the middle of a write, a
/// full disk and a damaged file. There is one for the program; each save has a name. Beside its file, "save.jsav", lie
///
/// | ending | |
/// | --- | --- |
/// | .bak | the state before |
/// | .tmp | the next one, while it is being written |
/// | .corrupt | the last file that couldn't be read, or not all of it |
/// | .bak.corrupt | the same of the backup |
///
/// Nothing here throws for what happens to files: it is logged, and the next best is done.
class JsonSaveHandler : public Engine::Living
{
public:
    /// Keeps the folder for this program alone: throws when another one has it.
    explicit JsonSaveHandler(const std::filesystem::path& folder);
    ~JsonSaveHandler() override;

    std::filesystem::path GetSavePath(std::string_view fileName) const;

    /// None for a save that doesn't exist, or of which nothing can be read. What is still being written is waited for.
    std::optional<SaveObject> LoadFromFile(std::string_view fileName, const XorEncryption& encryption);

    /// For a state that was loaded and turned out to be useless: sets it aside and gives the one before.
    std::optional<SaveObject> RecoverFromBackup(std::string_view fileName, const XorEncryption& encryption);

    /// The state before the one that was loaded; none when it can't be read, or was loaded itself.
    std::optional<SaveObject> LoadBackup(std::string_view fileName, const XorEncryption& encryption);

    /// For a state of which a part couldn't be used: its file is kept as ".corrupt" when the next save replaces it.
    void Distrust(std::string_view fileName);

    /// Writes on the calling thread.
    void SaveToFile(SaveObject object, std::string_view fileName, const XorEncryption& encryption);

    /// Returns at once, unless the program is quitting: then it writes at once.
    void SaveToFileInBackground(SaveObject object, std::string_view fileName, const XorEncryption& encryption);

    /// Ends once the state that was saved last, or a newer one, is on the disk, with true, or with false when that has
    /// failed. It holds up nobody.
    Engine::Task<bool> Written(std::string_view fileName, Engine::Token token);

    /// Waits in real time, up to 10 seconds, until all is on the disk. What has failed is tried again.
    void CompletePendingWrites();

    /// Deletes the files of all saves. Nothing is saved any more after that.
    void DeleteAllSaves();

private:
    Engine::Task<bool> WaitForDisk(std::filesystem::path file, Engine::Token token);
    void WaitForWritesOrWarn(const std::filesystem::path& file);

    const std::filesystem::path root;
    FolderLock lock;
    SaveFolder folder;
    WriteQueue queue;
    Engine::Subscription quitting;
};

} // namespace Durabel
