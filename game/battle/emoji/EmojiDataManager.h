#pragma once

#include "engine/core/Observable.h"
#include "game/core/save/SaveData.h"

namespace KV
{

/// Remembers whether the player wants to see his opponents' emoji.
class EmojiDataManager : public Living, public ISavable
{
public:
    const ReadOnly<bool>& IsMuted() const { return isMuted; }

    void SetMuted(bool value) { isMuted.Set(value); }

    void Load(const SaveData& data) override { isMuted.Set(data.Emoji.IsMuted); }

    void Save(SaveData& data) override { data.Emoji.IsMuted = isMuted.Value(); }

private:
    Observable<bool> isMuted{false};
};

} // namespace KV
