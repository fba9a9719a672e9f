/*
 * Looks up the reaction to a trigger and reports a trigger that occurs twice.
 */
#include "game/battle/emoji/BotEmojiStyleConfig.h"

#include <set>

namespace KV
{

std::optional<std::size_t> BotEmojiStyleConfig::FindReaction(BotEmojiTrigger trigger) const
{
    const auto found = std::ranges::find(Reactions, trigger, &BotEmojiReaction::Trigger);
    if (found == Reactions.end()) return {};
    return found - Reactions.begin();
}

std::string BotEmojiStyleConfig::GetFault() const
{
    std::set<BotEmojiTrigger> known;
    // The lookup stops at the first match, so a second reaction for the same trigger would never
    // be found.
    for (const BotEmojiReaction& reaction : Reactions)
        if (!known.insert(reaction.Trigger).second) return "There can be only one reaction for each trigger.";
    return "";
}

} // namespace KV
