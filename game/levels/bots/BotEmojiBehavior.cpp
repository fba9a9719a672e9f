/*
 * Turns an event into at most one waiting emoji. React looks the trigger up in the style, lets
 * IsPossible and chance refuse it, picks an emoji and leaves it to SendLaterAsync, which sends it
 * after a delay. The two share pending, which marks an emoji that waits, and sentCounts and
 * silence, which change only once an emoji has really been sent.
 */
#include "game/levels/bots/BotEmojiBehavior.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "game/common/WeightedRandom.h"

namespace KV
{

namespace
{

/// A certain thing draws nothing.
bool Happens(float chance)
{
    return chance >= 1 || Random::Current().Value() < chance;
}

std::shared_ptr<EmojiConfig> PickEmoji(const BotEmojiReaction& reaction, const std::shared_ptr<EmojiConfig>& received)
{
    // Only an emoji that was handed in can be mirrored; otherwise, or when chance refuses, the
    // style's own weighted list decides. Null means that there is nothing to send.
    if (received && Happens(reaction.MirrorChance)) return received;
    const WeightedEmoji* picked = WeightedRandom::Pick(reaction.Emojis, &WeightedEmoji::Weight);
    return picked ? picked->Emoji : nullptr;
}

} // namespace

void BotEmojiBehavior::React(BotEmojiTrigger trigger, BotEmojiPriority priority,
                             const std::shared_ptr<EmojiConfig>& received)
{
    const std::optional<std::size_t> index = style->FindReaction(trigger);
    if (!index || !IsPossible(*index, priority)) return;
    const BotEmojiReaction& reaction = style->Reactions[*index];
    if (!Happens(reaction.Chance)) return;
    const std::shared_ptr<EmojiConfig> emoji = PickEmoji(reaction, received);
    if (!emoji) return;
    // A new scope replaces the old one and so drops an emoji that still waits. Casual reactions
    // never get here while one does.
    pending = std::make_unique<CancellationScope>();
    Forget(SendLaterAsync(*index, emoji, reaction.Delay.GetRandom(), pending->GetToken()), this);
}

bool BotEmojiBehavior::IsPossible(std::size_t reaction, BotEmojiPriority priority) const
{
    const int most = style->Reactions[reaction].MaxPerBattle;
    // A limit below 1 is no limit. With 2, the third emoji is refused, even a Terminal one, since
    // this comes before the priority is looked at.
    if (most >= 1 && sentCounts[reaction] >= most) return false;
    if (priority == BotEmojiPriority::Terminal) return true;
    if (silence && !silence->HasCome()) return false;
    return priority != BotEmojiPriority::Casual || !pending;
}

void BotEmojiBehavior::ReactToDamage(BotEmojiTrigger trigger, BotEmojiTrigger heavyTrigger, float fraction)
{
    // A style without a reaction to the heavy trigger answers a heavy hit like any other, rather
    // than not at all.
    const bool isHeavy = fraction >= style->HeavyDamageFraction && style->FindReaction(heavyTrigger);
    React(isHeavy ? heavyTrigger : trigger, BotEmojiPriority::Shot);
}

Task<> BotEmojiBehavior::SendLaterAsync(std::size_t reaction, std::shared_ptr<EmojiConfig> emoji, float delay,
                                        Token token)
{
    co_await Delay(delay, token, Time::Unscaled);
    // From here nothing waits any more, so casual reactions are possible again even if the sending
    // fails below.
    pending.reset();
    const bool gloats = style->Reactions[reaction].Trigger == BotEmojiTrigger::Won;
    if (gloats && !IsAlive(Bot)) co_return; // the same blast has killed both
    // An emoji that was refused neither uses up the limit nor starts a silence.
    if (!emojis.TrySend(Bot, emoji)) co_return;
    sentCounts[reaction]++;
    silence.emplace(style->Cooldown.GetRandom(), Time::Unscaled);
}

} // namespace KV
