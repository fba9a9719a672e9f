#pragma once

#include "engine/core/Observable.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/battle/emoji/EmojisConfig.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/core/restrictions/RestrictionsProcessor.h"

namespace KV
{

struct EmojiMessage
{
    Ref<GameEntityScope> Sender;
    std::shared_ptr<EmojiConfig> Emoji;
};

/// Lets those who fight send each other emoji, from the start of the battle to its end.
class EmojiSystem : public Living, public IGameplaySubSystem
{
public:
    EmojiSystem(const EmojisConfig& config, const RestrictionsProcessor& restrictions)
        : isAvailable(restrictions.IsPassed(config.ActivityRestrictions))
    {}

    /// There are emoji in this battle. Decided once.
    bool IsAvailable() const { return isAvailable; }

    const ReadOnly<bool>& CanSend() const { return canSend; }

    Event<EmojiMessage> Sent;

    /// False when nobody may send any now.
    bool TrySend(const Ref<GameEntityScope>& sender, const std::shared_ptr<EmojiConfig>& emoji);

    void OnGameplayStarted() override { canSend.Set(isAvailable); }

    void OnGameplayFinished(MatchOutcome) override { canSend.Set(false); }

private:
    const bool isAvailable;
    Observable<bool> canSend{false};
};

} // namespace KV
