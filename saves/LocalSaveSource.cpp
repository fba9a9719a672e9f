/*
 * Ties one save name and its encryption to the shared JsonSaveHandler, which does the work. All
 * calls but DeleteAllSaves concern this save alone. The handler is kept by reference and must
 * outlive the source.
 */
#include "saves/LocalSaveSource.h"

#include "saves/JsonSaveHandler.h"

namespace Durabel
{

LocalSaveSource::LocalSaveSource(JsonSaveHandler& files, std::string savePath, const std::string& encryptionKey)
    : files(files), savePath(std::move(savePath)), encryption(encryptionKey)
{}

std::optional<SaveObject> LocalSaveSource::Load()
{
    return files.LoadFromFile(savePath, encryption);
}

void LocalSaveSource::Save(SaveObject object)
{
    files.SaveToFile(std::move(object), savePath, encryption);
}

Engine::Task<bool> LocalSaveSource::Written(Engine::Token token)
{
    return files.Written(savePath, std::move(token));
}

std::optional<SaveObject> LocalSaveSource::RecoverFromBackup()
{
    return files.RecoverFromBackup(savePath, encryption);
}

std::optional<SaveObject> LocalSaveSource::LoadBackup()
{
    return files.LoadBackup(savePath, encryption);
}

void LocalSaveSource::Distrust()
{
    files.Distrust(savePath);
}

void LocalSaveSource::DeleteAllSaves()
{
    files.DeleteAllSaves();
}

// Only the saving differs: whether it reached the disk shows in Written, and a Load that follows
// waits for the queued write.
void BackgroundLocalSaveSource::Save(SaveObject object)
{
    files.SaveToFileInBackground(std::move(object), savePath, encryption);
}

} // namespace Durabel
