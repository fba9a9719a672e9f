#pragma once

#include "game/battle/emoji/EmojisConfig.h"
#include "game/common/RangeValue.h"

namespace KV
{

/// What an opponent answers with an emoji. Its own opponent is the player.
enum class BotEmojiTrigger
{
    BattleStarted,
    HitOpponent,
    HeavyHitOpponent,
    Missed,
    WasHit,
    WasHeavilyHit,
    OpponentMissed,
    OpponentTurnWarning,
    OpponentTimedOut,
    OpponentEmoji,
    Won,
    Lost
};
BOOST_DESCRIBE_ENUM(BotEmojiTrigger, BattleStarted, HitOpponent, HeavyHitOpponent, Missed, WasHit, WasHeavilyHit,
                    OpponentMissed, OpponentTurnWarning, OpponentTimedOut, OpponentEmoji, Won, Lost)

struct WeightedEmoji
{
    std::shared_ptr<EmojiConfig> Emoji;
    float Weight = 1;
};
BOOST_DESCRIBE_STRUCT(WeightedEmoji, (), (Emoji, Weight))

struct BotEmojiReaction
{
    BotEmojiTrigger Trigger = BotEmojiTrigger::BattleStarted;
    float Chance = 0.5f;
    RangeValue Delay{1, 2};
    int MaxPerBattle = 0;   // 0: as often as it likes
    float MirrorChance = 0; // that it sends the player's own emoji back
    std::vector<WeightedEmoji> Emojis;
};
BOOST_DESCRIBE_STRUCT(BotEmojiReaction, (), (Trigger, Chance, Delay, MaxPerBattle, MirrorChance, Emojis))

/// How an opponent chats.
class BotEmojiStyleConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    RangeValue Cooldown{4, 8};         // seconds of silence after each emoji; the last one of a battle doesn't wait
    float HeavyDamageFraction = 0.25f; // of the whole health, with one shot
    std::vector<BotEmojiReaction> Reactions; // one for each trigger at most

    /// Index of the reaction, or none.
    std::optional<std::size_t> FindReaction(BotEmojiTrigger trigger) const;

    std::string GetFault() const;

private:
    BOOST_DESCRIBE_CLASS(BotEmojiStyleConfig, (ConfigAsset), (Cooldown, HeavyDamageFraction, Reactions), (), ())
};

} // namespace KV
