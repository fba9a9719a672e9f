/*
 * Declares the link between the course of a battle and the emoji of its opponents. The battle
 * calls the hooks in turn, from initialization to the finish, and these open and close the gate
 * through which events reach the behaviors. References to the roster, the emoji system and the
 * timer are only borrowed and must outlive this object.
 */
#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/GameplayTurnTimer.h"
#include "game/levels/bots/BotEmojiBehavior.h"
#include "game/levels/bots/BotEmojiShotDetector.h"

namespace KV
{

/// Lets opponents answer with emoji what happens in the battle.
class BotEmojiSystem : public Living, public IGameplaySubSystem, public IDisposable
{
public:
    BotEmojiSystem(const GameplayRoster& roster, EmojiSystem& emojis, CombatActionTracker& actionTracker,
                   GameplayTurnTimer& turnTimer)
        : roster(roster), emojis(emojis), turnTimer(turnTimer), shots(roster, actionTracker)
    {}

    void OnGameplayInitialized(GameplaySystem& system) override;
    void OnGameplayStarted() override;
    void OnGameplayOutcomeLatched(MatchOutcome outcome) override;
    void OnGameplayFinished(MatchOutcome outcome) override;
    void Dispose() override;

private:
    void AddBehaviors();
    void Listen();
    bool IsReacting() const;

    /// One who lives, or any when all are wrecks.
    void LetSomebodyReact(BotEmojiTrigger trigger, BotEmojiPriority priority,
                          const std::shared_ptr<EmojiConfig>& received = {});
    // Replaces whatever waits by one last emoji, if reactions are still accepted.
    void ReactToEnd(BotEmojiTrigger trigger);
    void OnShotResolved(const BotEmojiShotOutcome& shot);
    void OnPlayerShotResolved(const BotEmojiShotOutcome& shot);
    void CancelAll();

    const GameplayRoster& roster;
    EmojiSystem& emojis;
    GameplayTurnTimer& turnTimer;
    BotEmojiShotDetector shots;
    // Filled once at initialization; wrecks stay in it.
    std::vector<std::shared_ptr<BotEmojiBehavior>> behaviors; // of those who chat at all
    // Null until the first initialization, and not replaced afterwards.
    const GameplaySystem* battle = nullptr;
    // True from the start of the battle until its finish or Dispose.
    bool isAccepting = false;
    // Declared last and therefore destroyed first, before the members that the handlers use.
    std::vector<Subscription> subscriptions;
};

} // namespace KV
