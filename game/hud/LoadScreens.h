#pragma once

#include "engine/render/Graphics.h"
#include "engine/ui/UIView.h"
#include "game/common/UsingEngine.h"

#include <functional>
#include <string>

namespace KV
{

/// Shows how far something is. Whoever loads sets Progress.
class LoadScreenViewModel : public ViewModel
{
public:
    Observable<float> Progress{0}; // from 0 to 1
    Observable<bool> HasFailed{false};
    ReadOnly<bool> IsLoading = Map(HasFailed, std::logical_not());
    Command<> TryAgain;

    /// Says that it couldn't be loaded, and ends when the player wants another try.
    Task<> AskForAnotherTryAsync(Token token);

private:
    BOOST_DESCRIBE_CLASS(LoadScreenViewModel, (ViewModel), (Progress, HasFailed, IsLoading, TryAgain), (), ())
};

/// Also tells which version starts: the publisher may know it only later.
class GameLoadScreenViewModel : public LoadScreenViewModel
{
public:
    GameLoadScreenViewModel();

    Observable<std::string> Version;

protected:
    void OnEnabled() override;

private:
    BOOST_DESCRIBE_CLASS(GameLoadScreenViewModel, (LoadScreenViewModel), (Version), (), ())
};

template <class Model>
class LoadScreen : public Panel<Model>
{
public:
    void LateUpdate() override
    {
        if (this->State() == ViewState::Idle) Graphics::Current().AreCamerasCovered = true;
    }
};

/// Covers the game while it starts.
class GameLoadScreen : public LoadScreen<GameLoadScreenViewModel>
{};

/// Covers the game while a level is loaded.
class LevelLoadScreen : public LoadScreen<LoadScreenViewModel>
{};

} // namespace KV
