#pragma once

#include "game/core/startup/EntryPointLoadRunner.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/RuntimeLevelSpoofer.h"

#include <functional>

namespace KV
{

class LoadScreenViewModel;
class PersistenceManager;

/// Brings the player into a level, one at a time and however many tries that takes. After a failure the load screen
/// offers another one, which takes the catalogue's next level, so that one broken scene locks nobody out.
class LevelLoadFlow : public Living
{
public:
    using Choice = std::function<ResolvedLevelSetup()>;

    LevelLoadFlow(LevelLoader& loader, const LevelsConfig& levels, PersistenceManager& persistence,
                  RuntimeLevelSpoofer& spoofer)
        : loader(loader), levels(levels), persistence(persistence), spoofer(spoofer)
    {}

    /// The player is on the way to another level.
    bool IsBusy() const { return isClaimed || loader.IsLoading(); }

    /// Keeps everybody else from beginning. To be asked for only while nobody is busy.
    Subscription Claim();

    /// What is chosen is saved before it is loaded: it is the same after a crash.
    Task<> LoadAsync(Choice choose, LoadScreenViewModel& screen, Progress progress, Token token);

private:
    std::optional<ResolvedLevelSetup> TryChoose(const Choice& choose) const;
    std::shared_ptr<LevelConfig> NextAfter(const std::shared_ptr<LevelConfig>& level) const;

    LevelLoader& loader;
    const LevelsConfig& levels;
    PersistenceManager& persistence;
    RuntimeLevelSpoofer& spoofer;
    bool isClaimed = false;
};

} // namespace KV
