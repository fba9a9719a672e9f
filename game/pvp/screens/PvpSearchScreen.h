#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/ui/UIView.h"
#include "game/hud/IHidesLevel.h"
#include "game/pvp/screens/PvpVersusCard.h"

namespace KV
{

/// The player waits for an opponent, and sees who it is. Made for one search.
class PvpSearchScreenViewModel : public ViewModel
{
public:
    explicit PvpSearchScreenViewModel(std::shared_ptr<PvpVersusCardViewModel> player) : Player(std::move(player)) {}

    Observable<std::shared_ptr<PvpVersusCardViewModel>> Player;
    Observable<std::shared_ptr<PvpVersusCardViewModel>> Opponent{nullptr};
    Observable<bool> IsSearching{true}, IsOpponentFound{false};
    Command<> Cancel;
    ObservableEvent<> PlayReveal;
    Command<> PresentationCompleted; // the view says that it has played what it was told to

    bool IsCancelRequested() const { return isCancelRequested; }

    Event<> CancelRequested;

    /// Ends when the player has seen him: true, or false when the window went before that.
    Task<bool> RevealOpponentAsync(std::shared_ptr<PvpVersusCardViewModel> opponent, Token token);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Task<bool> PlayPresentationAsync(Token token);
    void EndPresentation(bool isComplete);

    bool isCancelRequested = false;
    std::optional<CompletionSource<bool>> presentation; // the one that is playing

    BOOST_DESCRIBE_CLASS(PvpSearchScreenViewModel, (ViewModel),
                         (Player, Opponent, IsSearching, IsOpponentFound, Cancel, PlayReveal, PresentationCompleted),
                         (), ())
};

/// It also covers the place of the duel until that is ready.
class PvpSearchScreen : public Window<PvpSearchScreenViewModel>, public IHidesLevel
{};

} // namespace KV
