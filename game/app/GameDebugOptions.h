#pragma once

#include "engine/inject/Scope.h"
#include "game/core/GameConfig.h"
#include "game/core/PersistenceManager.h"
#include "game/core/audio/HapticsPlayer.h"
#include "game/core/debug/DebugOptions.h"
#include "game/core/events/InternetConnection.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/localization/LocalizationManager.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelsConfig.h"

namespace KV::Skarnhold
{

/// The page that reaches into all subjects. It changes the game by the calls that the game itself uses, under the name
/// "cheats".
class GameDebugOptions : public DebugOptions, public IGameEntryPointLoadable
{
public:
    GameDebugOptions(Scope& scope, InventoryStorage& inventory, GameConfig& gameConfig, LevelsConfig& levels,
                     LevelLoader& levelLoader, LocalizationManager& localization, PersistenceManager& persistence,
                     InternetConnection& connection, HapticsPlayer& haptics);

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    /// Adds what the save decides about: a script that sets it earlier would be overruled.
    Task<> OnEntryPointLoading() override;

protected:
    void AddOptions(DebugPage& page) override;

private:
    void AddCurrency(std::string_view name, ItemType type);
    void AddLevels();
    void AddLanguages();
    void AddDocuments();
    void AddHaptics();

    Task<> LoadLevelAsync(ResolvedLevelSetup setup);
    void ClearSaves();

    Scope& scope;
    InventoryStorage& inventory;
    GameConfig& gameConfig;
    LevelsConfig& levels;
    LevelLoader& levelLoader;
    LocalizationManager& localization;
    PersistenceManager& persistence;
    InternetConnection& connection;
    HapticsPlayer& haptics;
};

} // namespace KV::Skarnhold
