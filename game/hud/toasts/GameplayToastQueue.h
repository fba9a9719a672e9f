#pragma once

#include "game/hud/toasts/GameplayToastsConfig.h"

#include <set>
#include <vector>

namespace KV
{

/// A toast that an action has earned.
struct GameplayToastCandidate
{
    const GameplayToastDefinition* Definition;
    float OccurredAt; // in the screen's time, like all moments here
    int Order;        // in the catalogue
};

/// Toasts that wait to be shown. Only the best of an action and of all stay; the most important comes first, and among
/// equals the one that came first.
class GameplayToastQueue
{
public:
    explicit GameplayToastQueue(const GameplayToastsConfig& config) : config(config) {}

    bool HasPending() const { return !pending.empty(); }

    /// An action can offer each toast once.
    void Enqueue(CombatActionId action, std::vector<GameplayToastCandidate> candidates, float now);

    /// The next one to show, which then counts as shown. Null when nothing is worth it.
    const GameplayToastDefinition* Dequeue(float now);

    /// It offers no more. What waits stays.
    void CompleteAction(CombatActionId action) { actions.erase(action.Value); }

private:
    struct Item : GameplayToastCandidate
    {
        CombatActionId Action;
    };

    struct ActionState
    {
        std::set<const GameplayToastDefinition*> Offered;
        int ShownCount = 0;
    };

    void DropExpired(float now);
    bool IsTooSoon(const GameplayToastDefinition& toast, float now) const;
    void TryEnqueue(CombatActionId action, const GameplayToastCandidate& candidate);
    const Item* FindWorst(CombatActionId action) const;
    const Item* FindLeast(const Item* except) const;

    const GameplayToastsConfig& config;
    std::vector<Item> pending; // in the order in which they came
    std::map<const GameplayToastDefinition*, float> lastShownAt;
    std::map<std::int64_t, ActionState> actions;
};

} // namespace KV
