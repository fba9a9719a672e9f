/*
 * Passes an emoji to the listeners of Sent while the battle allows it.
 */
#include "game/battle/emoji/EmojiSystem.h"

namespace KV
{

bool EmojiSystem::TrySend(const Ref<GameEntityScope>& sender, const std::shared_ptr<EmojiConfig>& emoji)
{
    if (!canSend.Value()) return false;
    Sent.Raise({sender, emoji});
    return true;
}

} // namespace KV
