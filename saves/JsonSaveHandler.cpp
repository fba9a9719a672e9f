/*
 * Gives each save name a path in one folder and passes the work on: reads go to the SaveFolder,
 * writes through the WriteQueue. A load first waits for the pending writes of its file, so that it
 * doesn't read an overtaken state. Quitting and destruction wait for the queue as well, but only
 * for a limited time.
 */
#include "saves/JsonSaveHandler.h"

#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"

#include <fmt/format.h>

using namespace Engine;

namespace Durabel
{

namespace
{
constexpr std::chrono::seconds Patience(10);
} // namespace

// The lock is built before the folder and the queue and released after both, so a folder that
// another program holds throws before either exists. The queue takes this->folder because the
// parameter hides the member.
JsonSaveHandler::JsonSaveHandler(const std::filesystem::path& folder)
    : root(folder), lock(folder), folder(folder), queue(this->folder),
      quitting(Application::Current().Quitting.Subscribe([this] {
          queue.StopWaiting();
          CompletePendingWrites();
      }))
{}

JsonSaveHandler::~JsonSaveHandler()
{
    CompletePendingWrites();
}

std::filesystem::path JsonSaveHandler::GetSavePath(std::string_view fileName) const
{
    return root / fmt::format("{}.jsav", fileName);
}

std::optional<SaveObject> JsonSaveHandler::LoadFromFile(std::string_view fileName, const XorEncryption& encryption)
{
    const std::filesystem::path file = GetSavePath(fileName);
    WaitForWritesOrWarn(file);
    return folder.Load(file, encryption);
}

std::optional<SaveObject> JsonSaveHandler::RecoverFromBackup(std::string_view fileName, const XorEncryption& encryption)
{
    const std::filesystem::path file = GetSavePath(fileName);
    WaitForWritesOrWarn(file);
    return folder.RecoverFromBackup(file, encryption);
}

std::optional<SaveObject> JsonSaveHandler::LoadBackup(std::string_view fileName, const XorEncryption& encryption)
{
    // Doesn't wait for the queue as the two loads above do, so it belongs after one of them.
    return folder.LoadBackup(GetSavePath(fileName), encryption);
}

void JsonSaveHandler::Distrust(std::string_view fileName)
{
    folder.Distrust(GetSavePath(fileName));
}

void JsonSaveHandler::SaveToFile(SaveObject object, std::string_view fileName, const XorEncryption& encryption)
{
    queue.WriteNow(GetSavePath(fileName), {std::move(object), encryption});
}

void JsonSaveHandler::SaveToFileInBackground(SaveObject object, std::string_view fileName,
                                             const XorEncryption& encryption)
{
    queue.Add(GetSavePath(fileName), {std::move(object), encryption});
}

Task<bool> JsonSaveHandler::Written(std::string_view fileName, Token token)
{
    // The path is made here because the name is only a view, which may be gone when the coroutine
    // goes on in a later frame.
    return WaitForDisk(GetSavePath(fileName), std::move(token));
}

/// A quick disk takes a frame, too: in stepped time a story must not depend on it.
Task<bool> JsonSaveHandler::WaitForDisk(std::filesystem::path file, Token token)
{
    // Fixed before the first wait, so that saves made meanwhile don't prolong it.
    const std::int64_t state = queue.LatestState(file);
    if (state == 0) co_return true;
    std::optional<bool> isWritten;
    while (!isWritten)
    {
        co_await NextFrame(token);
        // Blocks for the disk, so that its speed doesn't change the number of frames.
        if (Application::Current().IsStepped()) queue.Wait(file, Patience);
        isWritten = queue.IsWritten(file, state);
    }
    co_return *isWritten;
}

void JsonSaveHandler::CompletePendingWrites()
{
    if (!queue.Wait({}, Patience)) Log::Warning("Background save writes did not complete: they failed or timed out.");
}

void JsonSaveHandler::WaitForWritesOrWarn(const std::filesystem::path& file)
{
    if (!queue.Wait(file, Patience))
        Log::Warning(
            fmt::format("Background save writes of '{}' did not complete: they failed or timed out.", file.string()));
}

void JsonSaveHandler::DeleteAllSaves()
{
    // Needs no wait for the queue: from here on SaveFolder::Write returns true without touching
    // the disk.
    folder.DeleteAll();
}

} // namespace Durabel
