#pragma once

#include "saves/ISaveSource.h"
#include "saves/XorEncryption.h"

#include <string>

namespace Durabel
{

class JsonSaveHandler;

/// One save of the folder. It is on the disk when Save returns.
class LocalSaveSource : public IRecoverableSaveSource
{
public:
    /// Without a key the file is plain JSON.
    LocalSaveSource(JsonSaveHandler& files, std::string savePath, const std::string& encryptionKey);

    std::optional<SaveObject> Load() override;
    void Save(SaveObject object) override;
    Engine::Task<bool> Written(Engine::Token token) override;
    std::optional<SaveObject> RecoverFromBackup() override;
    std::optional<SaveObject> LoadBackup() override;
    void Distrust() override;
    void DeleteAllSaves() override;

protected:
    JsonSaveHandler& files;
    const std::string savePath;
    const XorEncryption encryption;
};

/// The same without holding up the game: the disk comes later.
class BackgroundLocalSaveSource : public LocalSaveSource
{
public:
    using LocalSaveSource::LocalSaveSource;

    void Save(SaveObject object) override;
};

} // namespace Durabel
