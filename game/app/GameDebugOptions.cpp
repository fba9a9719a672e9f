#include "game/app/GameDebugOptions.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/debug/DebugPanel.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "game/core/BuildInfo.h"
#include "game/core/remote/RemoteConfigLoader.h"
#include "partners/MoravelSdk.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV::Skarnhold
{

namespace
{

template <class List, class Name>
std::vector<std::string> NamesOf(const List& list, Name name)
{
    std::vector<std::string> names;
    std::ranges::transform(list, std::back_inserter(names), name);
    return names;
}

/// The loaders of all documents, whichever subjects they belong to.
std::vector<const RemoteConfigLoaderBase*> RemoteLoaders(Scope& scope)
{
    std::vector<const RemoteConfigLoaderBase*> loaders;
    for (const IGameEntryPointLoadable& part : scope.GetAll<IGameEntryPointLoadable>())
        if (const auto* loader = dynamic_cast<const RemoteConfigLoaderBase*>(&part)) loaders.push_back(loader);
    return loaders;
}

/// All documents in one text. What is secret in one of them is left out of each.
std::string DocumentsWithoutSecrets(Scope& scope)
{
    Partners::MoravelGameConfig documents = Partners::MoravelSdk::Current().GameConfig();
    for (const Member& member : TypeOf<Partners::MoravelGameConfig>().Members())
        for (const RemoteConfigLoaderBase* loader : RemoteLoaders(scope))
        {
            auto& document = *static_cast<std::string*>(member.Address(&documents));
            document = Redacted(document, loader->DataType());
        }
    return WriteJson(documents, Json::Plain);
}

void ShowRateAppPopup()
{
    const bool wasShown = Partners::MoravelSdk::Current().ShowRatePopup();
    Log::Info(fmt::format("Show rate app popup, has already been shown: {}", wasShown ? "True" : "False"));
}

} // namespace

GameDebugOptions::GameDebugOptions(Scope& scope, InventoryStorage& inventory, GameConfig& gameConfig,
                                   LevelsConfig& levels, LevelLoader& levelLoader, LocalizationManager& localization,
                                   PersistenceManager& persistence, InternetConnection& connection,
                                   HapticsPlayer& haptics)
    : DebugOptions("Game"), scope(scope), inventory(inventory), gameConfig(gameConfig), levels(levels),
      levelLoader(levelLoader), localization(localization), persistence(persistence), connection(connection),
      haptics(haptics)
{}

// ---- From the first moment on

void GameDebugOptions::AddOptions(DebugPage& page)
{
    page.Value(
        "Technical", "SimulateNoInternet", [this] { return connection.SimulateOffline; },
        [this](bool value) { connection.SimulateOffline = value; });
    page.Action("Technical", "ClearSaves", [this] { ClearSaves(); });
    page.Action("Technical", "Save", [this] { persistence.Save(); });
    page.Action("Technical", "Load", [this] { persistence.Load(); });
    AddDocuments();
    AddHaptics();
}

void GameDebugOptions::ClearSaves()
{
    Application::Current().Preferences().DeleteAll();
    persistence.DeleteAllSaves();
}

void GameDebugOptions::AddDocuments()
{
    const auto copy = [](const std::string& text) { Application::Current().Device().SetClipboardText(text); };
    page->Action("Technical", "ShowMoravelDebugMenu", [] { Partners::MoravelSdk::Current().ShowDebugMenu(); });
    page->Action("Technical", "ShowRateAppPopup", &ShowRateAppPopup);
    page->Action("Technical", "CopyBuilderInfo", [copy] { copy(BuildInfo::Data().ToString()); });
    page->Action("Technical", "CopyRemoteConfig", [this, copy] { copy(DocumentsWithoutSecrets(scope)); });
    page->Action("Technical", "LogDefaultRemoteConfig", [this] {
        for (const RemoteConfigLoaderBase* loader : RemoteLoaders(scope))
            loader->LogDefaultConfig();
    });
}

void GameDebugOptions::AddHaptics()
{
    for (const auto& [name, preset] : {std::pair("VibrateError", HapticPreset::Failure),
                                       {"VibrateRigid", HapticPreset::RigidImpact},
                                       {"VibrateMedium", HapticPreset::MediumImpact},
                                       {"VibrateSuccess", HapticPreset::Success},
                                       {"VibrateLight", HapticPreset::LightImpact},
                                       {"VibrateSoft", HapticPreset::SoftImpact}})
        page->Action("Vibration", name, [this, preset] { haptics.Play(preset); });

    const Haptics& device = Haptics::Current();
    page->Value("Vibration", "IsVersionSupported", [&] { return device.IsVersionSupported(); });
    page->Value("Vibration", "HapticsEnabled", [&] { return device.HapticsEnabled(); });
    page->Value("Vibration", "MeetsAdvancedRequirements", [&] { return device.MeetsAdvancedRequirements(); });
    page->Value("Vibration", "CanLoop", [&] { return device.CanLoop(); });
}

// ---- Once the save is loaded

Task<> GameDebugOptions::OnEntryPointLoading()
{
    AddCurrency("SoftCurrency", ItemType::SoftCurrency);
    AddCurrency("HardCurrency", ItemType::HardCurrency);
    AddCurrency("Components", ItemType::Components);
    page->Value(
        "Gameplay", "MovementDuringOpponentShotEnabled",
        [this] { return gameConfig.MovementDuringOpponentShotEnabled; },
        [this](bool value) { gameConfig.MovementDuringOpponentShotEnabled = value; });
    AddLevels();
    AddLanguages();
    return {};
}

void GameDebugOptions::AddCurrency(std::string_view name, ItemType type)
{
    page->Value(
        "Inventory", name, [this, type] { return inventory.GetItemData(type).Quantity.Value(); },
        [this, type](int value) { inventory.Set(type, value, "cheats"); });
}

void GameDebugOptions::AddLevels()
{
    const std::vector<std::string> ids = NamesOf(levels.Configs, [](const auto& level) { return level->Id(); });
    page->Choice(
        "Levels", "LevelsList", ids,
        [ids] {
            const auto active = std::ranges::find(ids, Scenes::Current().Active().Name());
            return active == ids.end() ? -1 : static_cast<int>(active - ids.begin());
        },
        [this](int index) {
            DebugPanel::Current().Hide();
            Forget(LoadLevelAsync({levels.Configs[static_cast<std::size_t>(index)]}), this);
        });
}

/// The start-up's own level comes first: one is loaded at a time.
Task<> GameDebugOptions::LoadLevelAsync(ResolvedLevelSetup setup)
{
    co_await WaitUntil([this] { return levelLoader.GetScene().IsLoaded() && !levelLoader.IsLoading(); },
                       Application::Current().ExitToken());
    co_await levelLoader.TryLoadLevelAsync(std::move(setup));
}

void GameDebugOptions::AddLanguages()
{
    page->Choice(
        "Technical", "Localization", NamesOf(localization.AvailableLocales(), &Locale::Name),
        [this] {
            const std::vector<Locale>& locales = localization.AvailableLocales();
            return static_cast<int>(std::ranges::find(locales, localization.SelectedLocale()) - locales.begin());
        },
        [this](int index) {
            localization.ChangeLocale(localization.AvailableLocales()[static_cast<std::size_t>(index)].Code);
            DebugPanel::Current().Hide();
        });
}

} // namespace KV::Skarnhold
