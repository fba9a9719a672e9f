/*
 * Reads, replaces and deletes save files, and keeps for each path what the next write must know
 * about the main file and its backup. Each public operation holds a Turn, which locks the mutex
 * and logs the collected news after unlocking. A load that fails falls back to the files beside
 * the main one and leaves flags; Write uses them to decide which old file is kept, and under which
 * name.
 */
#include "saves/SaveFolder.h"

#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/data/Json.h"

#include <boost/json/value.hpp>
#include <fmt/format.h>

using namespace Engine;
using std::filesystem::path;

namespace Durabel
{

namespace
{

constexpr std::string_view Backup = ".bak", Temporary = ".tmp", Corrupt = ".corrupt";

// Adds to the whole name and doesn't replace its extension: "save.jsav" becomes "save.jsav.bak",
// and that becomes "save.jsav.bak.corrupt".
path Beside(const path& file, std::string_view ending)
{
    return path(file) += ending;
}

bool IsThere(const path& file)
{
    // Looks at the link itself, so a link whose target is gone counts as there.
    std::error_code unknown;
    return exists(symlink_status(file, unknown));
}

std::string_view WithoutByteOrderMark(std::string_view text)
{
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    return text.starts_with(mark) ? text.substr(mark.size()) : text;
}

/// Whether a file belongs to a save of any name.
bool IsSave(std::string name)
{
    // The order matters: "save.jsav.bak.corrupt" loses ".corrupt" first, then ".bak". With ".bak"
    // tried first, it would keep that ending and not be recognized.
    for (const std::string_view ending : {Corrupt, Backup, Temporary}) // a backup may be corrupt
        if (name.ends_with(ending)) name.resize(name.size() - ending.size());
    return name.ends_with("sav");
}

} // namespace

/// One operation on the files. What happened is logged once they are free again, for whoever listens to the log may
/// want to save.
class SaveFolder::Turn
{
public:
    explicit Turn(SaveFolder& folder) : folder(folder), lock(folder.mutex) {}

    ~Turn()
    {
        // Taken out while the mutex is still held, since another thread may add its own news as
        // soon as it is free.
        const std::vector<LogEntry> news = std::exchange(folder.news, {});
        lock.unlock();
        for (const LogEntry& entry : news)
            Log::Write(entry);
    }

    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

private:
    SaveFolder& folder;
    std::unique_lock<std::mutex> lock;
};

std::optional<SaveObject> SaveFolder::Load(const path& file, const XorEncryption& encryption)
{
    const Turn turn(*this);
    files[file].IsRestored = false;
    SaveObject object;
    const LoadStatus status = TryLoad(file, encryption, object, true);
    if (status == LoadStatus::Loaded) return object;

    // A new player has none of the three files, and that is no error.
    const bool isSomethingThere =
        status != LoadStatus::NotFound || IsThere(Beside(file, Backup)) || IsThere(Beside(file, Temporary));
    // An unreadable file stays where it is, since its content may be good. LoadSibling then marks
    // it as distrusted, and the next write keeps it as ".corrupt".
    if (status == LoadStatus::Corrupted) SetAside(file);
    std::optional<SaveObject> restored = LoadSibling(file, encryption, NameOf(status));
    if (!restored && isSomethingThere)
        Tell(LogLevel::Error, fmt::format("Save file '{}' could not be loaded ({}), and neither could what was kept "
                                          "beside it.",
                                          file.string(), NameOf(status)));
    return restored;
}

std::optional<SaveObject> SaveFolder::RecoverFromBackup(const path& file, const XorEncryption& encryption)
{
    const Turn turn(*this);
    if (IsThere(file)) SetAside(file);
    return LoadSibling(file, encryption, "invalid content");
}

std::optional<SaveObject> SaveFolder::LoadBackup(const path& file, const XorEncryption& encryption)
{
    const Turn turn(*this);
    SaveObject object;
    // The backup is then the loaded state itself, and there is none before it.
    if (files[file].IsRestored) return std::nullopt;
    const LoadStatus status = TryLoad(Beside(file, Backup), encryption, object, true);
    return status == LoadStatus::Loaded ? std::optional(std::move(object)) : std::nullopt;
}

std::string_view SaveFolder::NameOf(LoadStatus status)
{
    // Indexed by the value of LoadStatus, so both must keep the same order.
    constexpr std::string_view names[] = {"Loaded", "NotFound", "Unreadable", "Corrupted"};
    return names[static_cast<int>(status)];
}

SaveFolder::LoadStatus SaveFolder::TryLoad(const path& file, const XorEncryption& encryption, SaveObject& object,
                                           bool isReported)
{
    // Says what an exception means at each point: until the content is there, the file is
    // unreadable; from then on, its content is corrupted.
    LoadStatus failure = LoadStatus::Unreadable;
    try
    {
        const std::optional<std::string> content = ReadFile(file);
        if (!content) return LoadStatus::NotFound;
        failure = LoadStatus::Corrupted;
        const JsonValue tree = ParseTree(encryption.EncryptDecrypt(WithoutByteOrderMark(*content)));
        // The text "null" is valid JSON but holds no state, so it counts as corrupted.
        if (tree.is_null()) throw InvalidDataError(fmt::format("Save file '{}' contains no data.", file.string()));
        object = ReadTree<SaveObject>(tree, Json::Plain);
        return LoadStatus::Loaded;
    }
    catch (const std::exception&)
    {
        if (isReported) TellException();
        return failure;
    }
}

std::optional<SaveObject> SaveFolder::LoadSibling(const path& file, const XorEncryption& encryption,
                                                  std::string_view reason)
{
    File& known = files[file];
    // The main file is still there when it was unreadable or couldn't be moved away. It must not
    // replace the backup then.
    known.IsDistrusted = IsThere(file);
    // Holds until one of the two files loads. If neither does, the next write sets the backup
    // aside.
    known.IsBackupUseless = true;
    const path backup = Beside(file, Backup), temporary = Beside(file, Temporary);
    for (const path& sibling : {backup, temporary})
    {
        SaveObject object;
        // Only the backup's faults are told: a temporary file that breaks off is what a kill in
        // the middle of a write leaves.
        if (TryLoad(sibling, encryption, object, sibling == backup) != LoadStatus::Loaded) continue;
        if (sibling == temporary)
        {
            // The next write begins by emptying this file.
            std::error_code refusal;
            // A refusal is ignored, because the state is in memory already and is returned all the
            // same.
            remove(backup, refusal);
            rename(temporary, backup, refusal);
        }
        known.IsBackupUseless = false;
        known.IsRestored = true;
        Tell(LogLevel::Warning, fmt::format("Save file '{}' could not be loaded ({}), restored from '{}'.",
                                            file.string(), reason, sibling.string()));
        return object;
    }
    return std::nullopt;
}

void SaveFolder::SetAside(const path& file)
{
    const path name = Beside(file, Corrupt);
    try
    {
        // One file is kept for each name, so an earlier ".corrupt" gives way to the newer one.
        remove(name);
        rename(file, name);
        Tell(LogLevel::Warning,
             fmt::format("Corrupted save file '{}' was moved to '{}'.", file.string(), name.string()));
    }
    catch (const std::exception&)
    {
        TellException();
    }
}

void SaveFolder::Distrust(const path& file)
{
    const Turn turn(*this);
    File& known = files[file];
    // If the state came from the main file, a mark is enough, and the next write keeps that file
    // under another name. If it came from the backup, that is copied at once, and not moved,
    // because it may be the only usable state until a write succeeds.
    if (!known.IsRestored)
    {
        known.IsDistrusted = true;
        return;
    }
    try
    {
        const path backup = Beside(file, Backup);
        copy_file(backup, Beside(backup, Corrupt), std::filesystem::copy_options::overwrite_existing);
    }
    catch (const std::exception&)
    {
        TellException();
    }
}

bool SaveFolder::Write(const path& file, const PendingWrite& write)
{
    // Made before the lock is taken, so that other threads needn't wait for it.
    const std::string content = write.Encryption.EncryptDecrypt(WriteJson(write.Object, Json::Plain));
    const Turn turn(*this);
    File& known = files[file];
    // With 5 on the disk, a late 4 is done without writing, since a newer state is there. Written
    // starts at 0, so a first write needs a sequence of at least 1.
    if (isClosed || write.Sequence <= known.Written) return true;
    const path backup = Beside(file, Backup);
    // The flag is cleared even if the write below fails, so a retry doesn't set aside a backup
    // again.
    if (std::exchange(known.IsBackupUseless, false) && IsThere(backup)) SetAside(backup);
    try
    {
        WriteFile(file, content, known.IsDistrusted ? Beside(file, Corrupt) : backup);
    }
    catch (const std::exception& error)
    {
        TellFailure(file, ++known.Failures, error);
        return false;
    }
    // Reached only after success: a failed write leaves the file distrusted for the next attempt.
    known.Written = write.Sequence;
    known.IsDistrusted = false;
    if (const int attempts = std::exchange(known.Failures, 0))
        Tell(LogLevel::Warning,
             fmt::format("Save file '{}' was written after {} failed attempts.", file.string(), attempts));
    return true;
}

void SaveFolder::DeleteAll()
{
    const Turn turn(*this);
    // Set before the folder is listed, so that later writes are refused even when the listing
    // fails.
    isClosed = true;
    std::error_code failure;
    std::vector<path> found;
    for (const auto& entry : std::filesystem::directory_iterator(root, failure))
        if (!entry.is_directory()) found.push_back(entry.path());
    if (failure) return Tell(LogLevel::Error, "Persistent data directory does not exist.");
    if (found.empty()) return Tell(LogLevel::Info, "No saves found");
    // Deleted only now, from a list, because removing files during the iteration may change what
    // it finds.
    for (const path& file : found)
        if (IsSave(file.filename())) Delete(file);
}

void SaveFolder::Delete(const path& file)
{
    std::error_code failure;
    remove(file, failure);
    if (failure)
        Tell(LogLevel::Error, fmt::format("Error deleting save file {}: {}", file.string(), failure.message()));
    else
        Tell(LogLevel::Info, fmt::format("Save deleted: {}", file.string()));
}

// Must be called from a catch block: outside of one there is no current exception to describe.
void SaveFolder::TellException()
{
    Tell(LogLevel::Exception, DescribeError(std::current_exception()));
}

void SaveFolder::TellFailure(const path& file, int attempts, const std::exception& error)
{
    // The first failure is told in full; those that follow in a row get a short warning with their
    // count.
    if (attempts == 1) return TellException();
    Tell(LogLevel::Warning, fmt::format("Save file '{}' failed to write again ({} attempts in a row): {}",
                                        file.string(), attempts, error.what()));
}

} // namespace Durabel
