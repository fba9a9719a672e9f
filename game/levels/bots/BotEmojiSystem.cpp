/*
 * Chooses which opponent answers an event of the battle, and with which trigger. Initialization
 * gives opponents with an emoji style a behavior and subscribes to shots, the player's emoji, the
 * turn timer and the player's health; the start then opens isAccepting. Ordinary events pass
 * through IsReacting, while the end of the battle needs only isAccepting and first clears what
 * still waits. Shots are answered by the shooter or the one hit hardest, other events by anybody
 * picked at random.
 */
#include "game/levels/bots/BotEmojiSystem.h"

#include "game/battle/GameplaySystem.h"
#include "game/battle/OpponentEntitySetup.h"
#include "game/common/WeightedRandom.h"
#include "game/levels/bots/BotDifficultyConfig.h"

namespace KV
{

void BotEmojiSystem::OnGameplayInitialized(GameplaySystem& system)
{
    // Only the first battle is taken, as another pass would add every behavior and subscription
    // again.
    if (battle || !emojis.IsAvailable()) return;
    battle = &system;
    AddBehaviors();
    // Without behaviors nothing is subscribed. The handlers rely on this: PickAny and the search
    // for the victim need at least one behavior.
    if (!behaviors.empty()) Listen();
}

void BotEmojiSystem::AddBehaviors()
{
    for (const Ref<GameEntityScope>& opponent : roster.Opponents())
    {
        const auto* setup = TryResolve<OpponentEntitySetup>(opponent);
        if (!setup || !setup->DifficultyConfig) continue;
        // The style is drawn once and kept for the whole battle. An entry without a style can be
        // drawn too, and leaves this opponent silent.
        const auto* style = WeightedRandom::Pick(setup->DifficultyConfig->EmojiStyles, &WeightedBotEmojiStyle::Weight);
        if (style && style->Style)
            behaviors.push_back(std::make_shared<BotEmojiBehavior>(opponent, style->Style, emojis));
    }
}

void BotEmojiSystem::Listen()
{
    subscriptions.push_back(
        shots.ShotResolved.Subscribe([this](const BotEmojiShotOutcome& shot) { OnShotResolved(shot); }));
    // The sender is checked because opponents send through the same system, and must not set each
    // other off.
    subscriptions.push_back(emojis.Sent.Subscribe([this](const EmojiMessage& message) {
        if (message.Sender == roster.Player() && IsReacting())
            LetSomebodyReact(BotEmojiTrigger::OpponentEmoji, BotEmojiPriority::Casual, message.Emoji);
    }));
    subscriptions.push_back(turnTimer.Warning().Subscribe([this](bool isWarning) {
        // Triggers are named from the opponent's side, so the opponent whose turn runs out is the
        // player.
        if (isWarning && turnTimer.IsPlayerTurn().Value() && IsReacting())
            LetSomebodyReact(BotEmojiTrigger::OpponentTurnWarning, BotEmojiPriority::Casual);
    }));
    subscriptions.push_back(turnTimer.Expired.Subscribe([this] {
        if (turnTimer.IsPlayerTurn().Value() && IsReacting())
            LetSomebodyReact(BotEmojiTrigger::OpponentTimedOut, BotEmojiPriority::Casual);
    }));
    subscriptions.push_back(roster.Player()->Resolve<EntityHealth>().IsAlive().Subscribe([this](bool isAlive) {
        if (!isAlive) ReactToEnd(BotEmojiTrigger::Won);
    }));
}

bool BotEmojiSystem::IsReacting() const
{
    // The battle is set before anything is subscribed, so it is never null when a handler asks.
    return isAccepting && battle->IsBattleActive();
}

void BotEmojiSystem::OnGameplayStarted()
{
    if (behaviors.empty()) return;
    isAccepting = true;
    shots.Start();
    LetSomebodyReact(BotEmojiTrigger::BattleStarted, BotEmojiPriority::Casual);
}

/// Whoever has died has seen them gloat already: his loss may be fixed when nothing more is shown, after he was offered
/// another life.
void BotEmojiSystem::OnGameplayOutcomeLatched(MatchOutcome outcome)
{
    // Every outcome but PlayerLost counts as a defeat of the opponents.
    if (outcome != MatchOutcome::PlayerLost)
        ReactToEnd(BotEmojiTrigger::Lost);
    else if (IsAlive(roster.Player()))
        ReactToEnd(BotEmojiTrigger::Won);
}

void BotEmojiSystem::ReactToEnd(BotEmojiTrigger trigger)
{
    if (!isAccepting) return;
    // All must be cleared, since only one is picked below: an emoji that waits with another
    // opponent would otherwise still follow the last word.
    CancelAll();
    LetSomebodyReact(trigger, BotEmojiPriority::Terminal);
}

void BotEmojiSystem::OnGameplayFinished(MatchOutcome)
{
    // The subscriptions stay until Dispose, but from now on this flag turns their events away.
    isAccepting = false;
    shots.Stop();
    CancelAll();
}

void BotEmojiSystem::Dispose()
{
    isAccepting = false;
    subscriptions.clear();
    shots.Stop();
    CancelAll();
}

void BotEmojiSystem::CancelAll()
{
    for (const auto& behavior : behaviors)
        behavior->Cancel();
}

void BotEmojiSystem::LetSomebodyReact(BotEmojiTrigger trigger, BotEmojiPriority priority,
                                      const std::shared_ptr<EmojiConfig>& received)
{
    // Works on a copy, since wrecks must stay in the list: they can still be picked when nobody
    // lives, as after a defeat.
    auto living = behaviors;
    std::erase_if(living, [](const auto& each) { return !IsAlive(each->Bot); });
    PickAny(living.empty() ? behaviors : living)->React(trigger, priority, received);
}

void BotEmojiSystem::OnShotResolved(const BotEmojiShotOutcome& shot)
{
    if (!IsReacting()) return;
    if (shot.Shooter == roster.Player()) return OnPlayerShotResolved(shot);
    // A shooter without a behavior isn't found, and its shot goes unanswered.
    const auto shooter = std::ranges::find_if(behaviors, [&](const auto& each) { return each->Bot == shot.Shooter; });
    if (shooter == behaviors.end()) return;
    // A shot that has left something which may do damage later is not called a miss, even if it
    // has done none so far.
    if (const float fraction = shot.GetDamageFraction(roster.Player()); fraction > 0)
        (*shooter)->ReactToDamage(BotEmojiTrigger::HitOpponent, BotEmojiTrigger::HeavyHitOpponent, fraction);
    else if (!shot.HasDeferredDamage)
        (*shooter)->React(BotEmojiTrigger::Missed, BotEmojiPriority::Shot);
}

/// Who was hit hardest answers.
void BotEmojiSystem::OnPlayerShotResolved(const BotEmojiShotOutcome& shot)
{
    const auto fractionOf = [&](const auto& behavior) { return shot.GetDamageFraction(behavior->Bot); };
    // Shares are compared, not points: 20 of 100 health is 0.2 and outweighs 30 of 200, which is
    // 0.15. Among equals the first in the list answers.
    const auto victim = std::ranges::max_element(behaviors, {}, fractionOf);
    if (const float fraction = fractionOf(*victim); fraction > 0)
        return (*victim)->ReactToDamage(BotEmojiTrigger::WasHit, BotEmojiTrigger::WasHeavilyHit, fraction);

    // Asks the whole roster, because behaviors lacks the opponents who don't chat, and a hit on
    // one of them is no miss either.
    const bool hasHitSomebody = std::ranges::any_of(
        roster.Opponents(), [&](const Ref<GameEntityScope>& each) { return shot.GetDamageFraction(each) > 0; });
    if (!shot.HasDeferredDamage && !hasHitSomebody)
        LetSomebodyReact(BotEmojiTrigger::OpponentMissed, BotEmojiPriority::Shot);
}

} // namespace KV
