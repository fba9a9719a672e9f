/*
 * Loads from the plain file alone and writes each save twice, through the inherited file handler
 * and through a second source whose path ends in "_encrypted".
 */
#include "game/core/save/DebugSaveSource.h"

#include "engine/core/Log.h"
#include "saves/JsonSaveHandler.h"

using namespace Durabel;

namespace KV
{

DebugSaveSource::DebugSaveSource(JsonSaveHandler& files, std::string savePath, std::string encryptionKey)
    : LocalSaveSource(files, savePath, {}), scrambled(files, savePath + "_encrypted", std::move(encryptionKey))
{}

std::optional<SaveObject> DebugSaveSource::Load()
{
    std::optional<SaveObject> object = LocalSaveSource::Load();
    Engine::Log::Info("Load save: " + (object ? object->Data : ""));
    return object;
}

void DebugSaveSource::Save(SaveObject object)
{
    // The object is passed on without a move, because the lines below still read it.
    files.SaveToFileInBackground(object, savePath, encryption);
    scrambled.Save(object);
    Engine::Log::Info("Save: " + object.Data);
}

} // namespace KV
