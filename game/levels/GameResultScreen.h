#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/core/Observable.h"
#include "engine/ui/UIView.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What a battle has brought. Made for one result.
class GameResultScreenViewModel : public ViewModel
{
public:
    explicit GameResultScreenViewModel(int coins = 0) : Coins(std::to_string(coins)), HasCoins(coins > 0) {}

    Observable<std::string> Coins; // that the battle has paid
    Observable<bool> HasCoins;
    Command<> Claim;

    /// Ends when the player has seen enough.
    Task<> WaitForCompletionAsync() const { return completion.GetTask(); }

protected:
    void OnEnabled() override
    {
        WhileEnabled(Claim.Subscribe([this] { completion.TrySetResult(); }));
    }

private:
    CompletionSource<> completion;

    BOOST_DESCRIBE_CLASS(GameResultScreenViewModel, (ViewModel), (Coins, HasCoins, Claim), (), ())
};

class WinGameScreen : public Window<GameResultScreenViewModel>
{};

class LoseGameScreen : public Window<GameResultScreenViewModel>
{};

} // namespace KV
