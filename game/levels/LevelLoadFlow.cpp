/*
 * Repeats choosing and loading until a level stands or the token is cancelled. A choice that
 * throws is logged and made again on the next try; a level that fails to load is followed by its
 * neighbour in the catalogue, with the rest of the setup kept.
 */
#include "game/levels/LevelLoadFlow.h"

#include "engine/core/Log.h"
#include "game/core/save/PersistenceManager.h"
#include "game/hud/LoadScreens.h"

#include <algorithm>

namespace KV
{

Subscription LevelLoadFlow::Claim()
{
    isClaimed = true;
    // Holds the flow weakly, so a claim may outlive it.
    return Subscription([flow = Ref(*this)] {
        if (flow) flow->isClaimed = false;
    });
}

Task<> LevelLoadFlow::LoadAsync(Choice choose, LoadScreenViewModel& screen, Progress progress, Token token)
{
    for (std::optional<ResolvedLevelSetup> setup;;)
    {
        if (!setup) setup = TryChoose(choose);
        if (setup && co_await loader.TryLoadLevelAsync(*setup, progress)) co_return;
        token.ThrowIfCancelled();
        co_await screen.AskForAnotherTryAsync(token);
        if (setup) setup = setup->WithLevelConfig(NextAfter(setup->LevelConfig));
    }
}

std::optional<ResolvedLevelSetup> LevelLoadFlow::TryChoose(const Choice& choose) const
{
    try
    {
        ResolvedLevelSetup setup = choose();
        persistence.Save();
        spoofer.Spoof(setup);
        return setup;
    }
    catch (...)
    {
        Log::Exception(std::current_exception(), this);
        return {};
    }
}

/// The one after the last is the first.
std::shared_ptr<LevelConfig> LevelLoadFlow::NextAfter(const std::shared_ptr<LevelConfig>& level) const
{
    const LevelsConfig::List& all = levels.Configs;
    const auto place = std::ranges::find(all, level);
    // With levels A, B, C, A leads to B and C to A; a level not in the list also leads to A.
    return place == all.end() || place + 1 == all.end() ? all.front() : *(place + 1);
}

} // namespace KV
