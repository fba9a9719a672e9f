#pragma once

#include "engine/async/FrameLoop.h"
#include "engine/async/Task.h"
#include "game/battle/emoji/BotEmojiStyleConfig.h"
#include "game/battle/emoji/EmojiSystem.h"
#include "game/common/CancellationScope.h"

namespace KV
{

/// The lowest first.
enum class BotEmojiPriority
{
    Casual,  // gives way to an emoji that waits to be sent
    Shot,    // takes its place
    Terminal // and breaks any silence
};

/// One opponent's part in the chat.
class BotEmojiBehavior : public Living
{
public:
    BotEmojiBehavior(Ref<GameEntityScope> bot, std::shared_ptr<BotEmojiStyleConfig> style, EmojiSystem& emojis)
        : Bot(std::move(bot)), style(std::move(style)), emojis(emojis), sentCounts(this->style->Reactions.size())
    {}

    const Ref<GameEntityScope> Bot;

    /// Perhaps it answers, after a while. `received` is the emoji that the player has sent, if that is the reason.
    void React(BotEmojiTrigger trigger, BotEmojiPriority priority, const std::shared_ptr<EmojiConfig>& received = {});

    /// To a hit that took this share of somebody's whole health.
    void ReactToDamage(BotEmojiTrigger trigger, BotEmojiTrigger heavyTrigger, float fraction);

    /// Drops the emoji that waits to be sent.
    void Cancel() { pending.reset(); }

private:
    bool IsPossible(std::size_t reaction, BotEmojiPriority priority) const;
    Task<> SendLaterAsync(std::size_t reaction, std::shared_ptr<EmojiConfig> emoji, float delay, Token token);

    std::shared_ptr<BotEmojiStyleConfig> style;
    EmojiSystem& emojis;
    std::vector<int> sentCounts; // for each reaction
    std::unique_ptr<CancellationScope> pending;
    std::optional<Moment> silence; // until then, after an emoji
};

} // namespace KV
