#include "saves/JsonSaveHandler.h"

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
    folder.DeleteAll();
}

} // namespace Durabel
