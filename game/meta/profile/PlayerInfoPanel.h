#pragma once

#include "engine/inject/Roles.h"
#include "engine/ui/UIFrame.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/hud/IViewFactory.h"
#include "game/meta/profile/PlayerInfoViewModel.h"

namespace KV
{

enum class PlayerInfoPanelMode
{
    Details,
    Hidden,
    PvpDetails // with the trophies
};
BOOST_DESCRIBE_ENUM(PlayerInfoPanelMode, Details, Hidden, PvpDetails)

/// On a window: how the player's panel shows over it.
///
///     "PlayerInfoPanelVisibility": { "Mode": "Details" }
class PlayerInfoPanelVisibility : public Component
{
public:
    PlayerInfoPanelMode mode = PlayerInfoPanelMode::Hidden;

private:
    BOOST_DESCRIBE_CLASS(PlayerInfoPanelVisibility, (Component), (mode), (), ())
};

/// Who the player is, in the top row of all windows that want it. A tap tells more.
class PlayerInfoPanelViewModel : public ViewModel
{
public:
    PlayerInfoPanelViewModel(const PlayerInfoViewModel::Factory& infos, PlayerProgressionDataManager& progression,
                             Scope& scope)
        : PlayerInfo(infos.Create()), LevelRequirementFailed(progression.LevelRequirementFailed), scope(scope)
    {}

    Observable<std::shared_ptr<PlayerInfoViewModel>> PlayerInfo;
    Observable<bool> ShowPvpRating{false};
    Command<> OpenProfile;
    ObservableEvent<> LevelRequirementFailed; // something is locked by his level

protected:
    void OnEnabled() override;

private:
    Scope& scope;

    BOOST_DESCRIBE_CLASS(PlayerInfoPanelViewModel, (ViewModel),
                         (PlayerInfo, ShowPvpRating, OpenProfile, LevelRequirementFailed), (), ())
};

class PlayerInfoPanel : public Panel<PlayerInfoPanelViewModel>
{};

/// Shows the panel as the current window wants it. Where a popup has no opinion, those below it decide, and one that
/// hides the panel is enough.
class PlayerInfoPanelStartup : public Living, public IGameEntryPointLoadable, public IDisposable
{
public:
    PlayerInfoPanelStartup(UIFrame& frame, IViewFactory& views, PlayerInfoPanelViewModel& viewModel)
        : frame(frame), views(views), viewModel(viewModel)
    {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override;

    void Dispose() override { windows.Reset(); }

private:
    PlayerInfoPanelMode WantedMode() const;
    void Refresh();

    UIFrame& frame;
    IViewFactory& views;
    PlayerInfoPanelViewModel& viewModel;
    Subscription windows;
    bool isShown = false;
};

} // namespace KV
