#pragma once

#include "saves/LocalSaveSource.h"

namespace KV
{

/// For developers who want to read a save, in place of the usual source: it loads and keeps plain text and logs it, and
/// writes the scrambled form beside it.
class DebugSaveSource : public Durabel::LocalSaveSource
{
public:
    DebugSaveSource(Durabel::JsonSaveHandler& files, std::string savePath, std::string encryptionKey);

    std::optional<Durabel::SaveObject> Load() override;
    void Save(Durabel::SaveObject object) override;

private:
    Durabel::BackgroundLocalSaveSource scrambled;
};

} // namespace KV
