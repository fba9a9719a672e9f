#pragma once

#include "engine/ui/UIFrame.h"
#include "game/core/commands/ICommand.h"
#include "game/hud/UIConfig.h"
#include "game/levels/ILevelSetupProvider.h"
#include "game/levels/LevelLoadFlow.h"

namespace KV
{

class CommandsFactory;

/// Loads a level behind the load screen. When the player is on such a way already, nothing happens.
///
/// The level that ends may have made it: it uses services of the game alone, and whoever awaits it touches nothing
/// afterwards.
class BaseLoadLevelCommand : public IAsyncCommand
{
public:
    BaseLoadLevelCommand(UIFrame& uiFrame, ILevelSetupProvider& levelSetupProvider, LevelLoadFlow& flow,
                         const UIConfig& uiConfig)
        : uiFrame(uiFrame), levelSetupProvider(levelSetupProvider), flow(flow), uiConfig(uiConfig)
    {}

    Task<> ExecuteAsync() final;

    /// The player is on the way to another level already.
    bool IsBusy() const { return flow.IsBusy(); }

    /// The load screen begins with the offer of another try.
    std::shared_ptr<BaseLoadLevelCommand> AfterFailure();

protected:
    /// Before the load screen comes.
    virtual Task<> PrepareUIAsync() { return {}; }

    /// The load screen covers everything.
    virtual void HandleLoadingScreenShown() {}

    virtual ResolvedLevelSetup ResolveLevelSetup() = 0;

    /// The level stands; the load screen still covers it.
    virtual Task<> CompleteUIAsync() { return {}; }

    /// The player sees it.
    virtual Task<> CompleteAfterLoadingAsync(Token) { return {}; }

    UIFrame& uiFrame;
    ILevelSetupProvider& levelSetupProvider;

private:
    Task<> LoadAsync(Token token);

    LevelLoadFlow& flow;
    const UIConfig& uiConfig;
    bool isAfterFailure = false;
};

/// On to the player's next level.
class LoadNextLevelCommand : public BaseLoadLevelCommand
{
public:
    using BaseLoadLevelCommand::BaseLoadLevelCommand;

protected:
    void HandleLoadingScreenShown() override;

    ResolvedLevelSetup ResolveLevelSetup() override { return levelSetupProvider.ResolveLevelSetup(); }
};

/// The player's next battle, but in this level.
class LoadLevelCommand : public BaseLoadLevelCommand
{
public:
    using BaseLoadLevelCommand::BaseLoadLevelCommand;

    std::shared_ptr<LoadLevelCommand> WithLevel(std::shared_ptr<LevelConfig> value);

protected:
    Task<> PrepareUIAsync() override { return uiFrame.HideAll(); }

    ResolvedLevelSetup ResolveLevelSetup() override
    {
        return levelSetupProvider.ResolveLevelSetup().WithLevelConfig(level);
    }

private:
    std::shared_ptr<LevelConfig> level;
};

/// For the ways into a battle and out of it: what goes wrong there is logged, and ends on the load screen. Otherwise
/// the player would stand in a level without buttons. The token is the level's.
Task<> LoadAgainOnFailure(Task<> way, CommandsFactory& commands, Token level);

} // namespace KV
