/*
 * Passes on the player's wish to cancel, then plays the reveal of the opponent. The member
 * presentation holds the promise of a running reveal: a finished one gives true, a disabled window
 * false, and a cancelled token empties it.
 */
#include "game/pvp/screens/PvpSearchScreen.h"

#include "engine/async/Combine.h"

namespace KV
{

void PvpSearchScreenViewModel::OnEnabled()
{
    WhileEnabled(Cancel.Subscribe([this] {
        if (!IsSearching.Value()) return;
        // Set before the event, so that whoever subscribes too late can still ask for it.
        isCancelRequested = true;
        CancelRequested.Raise();
    }));
    WhileEnabled(PresentationCompleted.Subscribe([this] { EndPresentation(true); }));
}

/// Nobody shall wait for what a hidden window doesn't play.
void PvpSearchScreenViewModel::OnDisabled()
{
    EndPresentation(false);
}

void PvpSearchScreenViewModel::EndPresentation(bool isComplete)
{
    // Emptied before the result is set, so a second ending finds nothing to complete.
    if (auto ended = std::exchange(presentation, std::nullopt)) ended->TrySetResult(isComplete);
}

Task<bool> PvpSearchScreenViewModel::RevealOpponentAsync(std::shared_ptr<PvpVersusCardViewModel> opponent, Token token)
{
    Opponent.Set(std::move(opponent));
    IsSearching.Set(false);
    IsOpponentFound.Set(true);
    return PlayPresentationAsync(std::move(token));
}

Task<bool> PvpSearchScreenViewModel::PlayPresentationAsync(Token token)
{
    if (!IsEnabled() || presentation) co_return false;
    // The promise has to be in place before the event, as a listener might report the end at once.
    const Task<bool> completion = presentation.emplace().GetTask();
    PlayReveal.Raise();
    const std::optional<bool> isComplete = co_await UnlessCancelled(Abandonable(completion, token));
    // After a cancellation the promise is still there; left in place, it would make the next
    // reveal return false at once.
    if (!isComplete) presentation.reset();
    co_return isComplete.value_or(false);
}

} // namespace KV
