#pragma once

#include "engine/ui/UIView.h"
#include "game/hangar/stage/HangarSceneViewModel.h"
#include "game/hangar/stage/IShowsHangar.h"
#include "game/pvp/PvpService.h"

namespace KV
{

class CommandsFactory;

/// From here the player goes into duels.
class PvpScreenViewModel : public ViewModel
{
public:
    PvpScreenViewModel(PvpService& duels, const MetaProgressionConfigProvider& settings, HangarSceneViewModel& stage,
                       CommandsFactory& commands)
        : duels(duels), settings(settings), stage(stage), commands(commands)
    {}

    Observable<std::string> TankName;
    Observable<int> Trophies{0};
    Command<> FindOpponent;

protected:
    void OnEnabled() override;

private:
    PvpService& duels;
    const MetaProgressionConfigProvider& settings;
    HangarSceneViewModel& stage;
    CommandsFactory& commands;

    BOOST_DESCRIBE_CLASS(PvpScreenViewModel, (ViewModel), (TankName, Trophies, FindOpponent), (), ())
};

class PvpScreen : public Window<PvpScreenViewModel>, public IShowsHangar
{};

} // namespace KV
