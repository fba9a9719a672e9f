#pragma once

#include "engine/inject/Scope.h"
#include "game/core/debug/DebugOptions.h"
#include "game/core/startup/IGameEntryPointLoadable.h"

namespace KV
{

/// The page that reaches into all subjects, and so takes their services from the scope itself. It changes the game by
/// the calls that the game uses, and names "cheats" as the cause.
class GameDebugOptions : public DebugOptions, public IGameEntryPointLoadable
{
public:
    explicit GameDebugOptions(Scope& scope) : DebugOptions("Game"), scope(scope) {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    /// From now on the page is whole. What the save and the publisher's documents decide about comes only now, because
    /// a script that sets it earlier would be overruled.
    Task<> OnEntryPointLoading() override;

protected:
    /// What works from the first moment on, also when the start fails.
    void AddOptions(DebugPage& page) override;

private:
    Scope& scope;
    DebugPage screens{""}; // for scripts alone
};

} // namespace KV
