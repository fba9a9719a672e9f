#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "saves/SaveObject.h"

#include <optional>

namespace Durabel
{

/// Where a save manager loads its state from and saves it to.
class ISaveSource
{
public:
    virtual ~ISaveSource() = default;

    /// None when nothing was ever saved, or nothing of it can be read.
    virtual std::optional<SaveObject> Load() = 0;
    virtual void Save(SaveObject object) = 0;

    /// Ends once the state that was saved last, or a newer one, can't get lost any more, with true, or with false when
    /// that has failed.
    virtual Engine::Task<bool> Written(Engine::Token) { return true; }
};

/// One that keeps older states as well.
class IRecoverableSaveSource : public ISaveSource
{
public:
    /// The loaded state turned out to be useless: sets it aside and gives the one before, if there is any.
    virtual std::optional<SaveObject> RecoverFromBackup() = 0;

    /// The state before, if it can be read.
    virtual std::optional<SaveObject> LoadBackup() = 0;

    /// A part of the loaded state got lost on the way: its file will be kept whole when the next save replaces it.
    virtual void Distrust() = 0;

    /// Deletes all saves of the program, not only this one. Nothing is saved any more after that.
    virtual void DeleteAllSaves() = 0;
};

} // namespace Durabel
