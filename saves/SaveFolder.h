#pragma once

#include "engine/core/Log.h"
#include "saves/SaveObject.h"
#include "saves/XorEncryption.h"

#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Durabel
{

/// A state on its way to the disk.
struct PendingWrite
{
    SaveObject Object;
    XorEncryption Encryption;
    std::int64_t Sequence = 0; // counts all saves: what is overtaken by a newer one of its file is never written
    bool Failed = false;       // waits for somebody who tries again
};

/// The files of all saves: each whole at all times, with the state before beside it. From any thread, one operation at
/// a time.
class SaveFolder
{
public:
    explicit SaveFolder(std::filesystem::path path) : root(std::move(path)) {}

    /// The newest good state of a save, from whichever of its files. What can't be read is never thrown away.
    std::optional<SaveObject> Load(const std::filesystem::path& file, const XorEncryption& encryption);

    /// Sets the main file aside and gives the state before.
    std::optional<SaveObject> RecoverFromBackup(const std::filesystem::path& file, const XorEncryption& encryption);

    /// The state before the one that was loaded; none when it can't be read, or was loaded itself.
    std::optional<SaveObject> LoadBackup(const std::filesystem::path& file, const XorEncryption& encryption);

    /// Keeps the file from which the state was loaded, before newer states replace it.
    void Distrust(const std::filesystem::path& file);

    /// False when it failed. The old state stands until the new one is on the disk.
    bool Write(const std::filesystem::path& file, const PendingWrite& write);

    /// Deletes every save, and refuses to write from then on.
    void DeleteAll();

private:
    enum class LoadStatus
    {
        Loaded,
        NotFound,
        Unreadable,
        Corrupted
    };

    static std::string_view NameOf(LoadStatus status);

    struct File
    {
        std::int64_t Written = 0;     // the sequence number on the disk
        int Failures = 0;             // in a row
        bool IsDistrusted = false;    // the main file must not become the backup
        bool IsBackupUseless = false; // no state came from it when one was needed
        bool IsRestored = false;      // the state came from the backup
    };

    class Turn;

    LoadStatus TryLoad(const std::filesystem::path& file, const XorEncryption& encryption, SaveObject& object,
                       bool isReported);
    std::optional<SaveObject> LoadSibling(const std::filesystem::path& file, const XorEncryption& encryption,
                                          std::string_view reason);
    void SetAside(const std::filesystem::path& file);
    void Delete(const std::filesystem::path& file);

    void Tell(Engine::LogLevel level, std::string text) { news.push_back({level, std::move(text)}); }

    void TellException(); // the one in flight
    void TellFailure(const std::filesystem::path& file, int attempts, const std::exception& error);

    const std::filesystem::path root;
    std::mutex mutex;
    std::map<std::filesystem::path, File> files;
    std::vector<Engine::LogEntry> news; // for the log, once the mutex is free
    bool isClosed = false;              // everything was deleted
};

} // namespace Durabel
