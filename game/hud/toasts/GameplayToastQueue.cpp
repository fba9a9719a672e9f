/*
 * Decides which earned toasts may wait and which is shown next. Enqueue drops what is stale,
 * repeated or cooling down, then lets the rest compete, best first, for the places of their action
 * and of the whole queue. Dequeue picks the most important and records the showing, on which both
 * the cooldown and the action's limit depend.
 */
#include "game/hud/toasts/GameplayToastQueue.h"

#include <algorithm>

namespace KV
{

namespace
{

/// The better of two that one action has earned: more important, then earlier, then higher in the catalogue.
bool IsBetter(const GameplayToastCandidate& a, const GameplayToastCandidate& b)
{
    // The priority is negated because the smaller tuple wins: priority 5 gives -5, which comes
    // before -2.
    return std::tuple(-a.Definition->priority, a.OccurredAt, a.Order) <
           std::tuple(-b.Definition->priority, b.OccurredAt, b.Order);
}

bool IsExpired(const GameplayToastCandidate& candidate, float now)
{
    return now - candidate.OccurredAt >= candidate.Definition->pendingLifetime;
}

int PriorityOf(const GameplayToastCandidate& candidate)
{
    return candidate.Definition->priority;
}

} // namespace

void GameplayToastQueue::Enqueue(CombatActionId action, std::vector<GameplayToastCandidate> candidates, float now)
{
    DropExpired(now);
    ActionState& state = actions[action.Value];
    std::erase_if(candidates, [&](const GameplayToastCandidate& candidate) {
        // Recorded before the other checks, so a toast refused as expired or too soon can't be
        // offered again by this action.
        const bool isNew = state.Offered.insert(candidate.Definition).second;
        return !isNew || IsExpired(candidate, now) || IsTooSoon(*candidate.Definition, now);
    });
    std::ranges::sort(candidates, IsBetter);
    for (const GameplayToastCandidate& candidate : candidates)
        TryEnqueue(action, candidate);
}

void GameplayToastQueue::TryEnqueue(CombatActionId action, const GameplayToastCandidate& candidate)
{
    const Item* outdone = nullptr;
    const Item* evicted = nullptr;
    // Shown toasts use up the limit too: with a limit of 3, one shown and two waiting, a fourth
    // has to beat one of the waiting.
    const auto ofAction = std::ranges::count(pending, action, &Item::Action) + actions[action.Value].ShownCount;
    if (ofAction >= config.maxToastsPerAction)
    {
        outdone = FindWorst(action);
        // There is no worst one when all of the action's toasts have been shown; then nothing can
        // be replaced.
        if (!outdone || !IsBetter(candidate, *outdone)) return;
    }
    // The place of the outdone toast counts as free, so a swap within an action evicts nobody
    // else.
    if (static_cast<int>(pending.size()) - (outdone ? 1 : 0) >= config.maxPendingToasts)
    {
        evicted = FindLeast(outdone);
        if (!evicted || PriorityOf(*evicted) >= PriorityOf(candidate)) return;
    }
    // Both are matched by address in one pass, since erasing one first would shift the other.
    std::erase_if(pending, [&](const Item& item) { return &item == outdone || &item == evicted; });
    pending.push_back({candidate, action});
}

const GameplayToastQueue::Item* GameplayToastQueue::FindWorst(CombatActionId action) const
{
    const Item* worst = nullptr;
    for (const Item& item : pending)
        if (item.Action == action && (!worst || IsBetter(*worst, item))) worst = &item;
    return worst;
}

/// The oldest of the least important.
const GameplayToastQueue::Item* GameplayToastQueue::FindLeast(const Item* except) const
{
    const Item* least = nullptr;
    for (const Item& item : pending)
        if (&item != except && (!least || PriorityOf(item) < PriorityOf(*least))) least = &item;
    return least;
}

const GameplayToastDefinition* GameplayToastQueue::Dequeue(float now)
{
    DropExpired(now);
    while (!pending.empty())
    {
        const auto next = std::ranges::max_element(pending, {}, PriorityOf); // the first of equals
        const Item item = *next;
        pending.erase(next);
        // Checked again, as the same toast may have been shown for another action while this one
        // waited.
        if (IsTooSoon(*item.Definition, now)) continue;
        lastShownAt[item.Definition] = now;
        // Looked up without inserting, so a completed action isn't brought back.
        if (const auto action = actions.find(item.Action.Value); action != actions.end()) action->second.ShownCount++;
        return item.Definition;
    }
    return nullptr;
}

void GameplayToastQueue::DropExpired(float now)
{
    std::erase_if(pending, [now](const Item& item) { return IsExpired(item, now); });
}

bool GameplayToastQueue::IsTooSoon(const GameplayToastDefinition& toast, float now) const
{
    const auto shown = lastShownAt.find(&toast);
    return shown != lastShownAt.end() && now - shown->second < toast.repeatCooldown;
}

} // namespace KV
