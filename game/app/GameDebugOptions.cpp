/*
 * Fills the debug panel with entries that read and change the running game. Each group fetches its
 * services from the scope once and hands the page callbacks that refer to them, so values are read
 * when the panel asks, and the services have to outlive the entries. OnEntryPointLoading clears
 * the page and builds all groups; AddOptions adds just those for progress, publisher and
 * vibration. Work that takes time is started from a callback and left to run on its own.
 */
#include "game/app/GameDebugOptions.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/data/TypeRegistry.h"
#include "engine/debug/DebugPanel.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "game/app/AimProcessingChoice.h"
#include "game/combat/wind/WindConfig.h"
#include "game/core/GameConfig.h"
#include "game/core/audio/HapticsPlayer.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/events/InternetConnection.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/localization/LocalizationManager.h"
#include "game/core/remote/RemoteConfigLoader.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/version/BuildInfo.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/levels/LevelsDataManager.h"
#include "game/levels/LoadLevelCommands.h"
#include "game/lighting/bloom/SelectiveBloomFeature.h"
#include "game/lighting/voxels/VoxelGILevelFeature.h"
#include "game/pvp/PvpService.h"
#include "game/pvp/leagues/PvpLeagueCommands.h"
#include "game/tutorials/TutorialController.h"
#include "partners/MoravelSdk.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

namespace
{

/// A field of a configuration, edited in place. `limit` makes a sound value of what was entered.
template <class T>
void AddField(DebugPage& page, std::string_view category, std::string_view name, T& field,
              std::type_identity_t<T> (*limit)(std::type_identity_t<T>) = nullptr)
{
    // The field is held by reference and must outlive the page's entry. The limit applies to
    // entered values, not to what the field already holds. Its type takes no part in deducing T,
    // which is why a plain lambda can be passed for it.
    page.Value(
        category, name, [&field] { return field; }, [&field, limit](T value) { field = limit ? limit(value) : value; });
}

// ---- Items

void AddInventory(DebugPage& page, Scope& scope)
{
    auto& inventory = scope.Get<InventoryStorage>();
    // Each callback copies its type, as the loop variable is gone by the time the panel calls.
    for (const ItemType type : {ItemType::SoftCurrency, ItemType::HardCurrency, ItemType::Components})
        page.Value(
            "Inventory", EnumName(type), [&inventory, type] { return inventory.GetItemData(type).Quantity.Value(); },
            [&inventory, type](int value) { inventory.Set(type, value, "cheats"); });
}

// ---- Battles

void AddShooting(DebugPage& page, Scope& scope)
{
    auto& shooting = scope.Get<ShootingConfig>();
    AddField(page, "Gameplay", "MovementDuringOpponentShotEnabled",
             scope.Get<GameConfig>().MovementDuringOpponentShotEnabled);
    AddField(page, "Gameplay", "InitialAimPitch", shooting.InitialAimPitch);
    AddField(page, "Gameplay", "InitialAimYaw", shooting.InitialAimYaw);
    // A negative speed becomes 0.
    AddField(page, "Gameplay", "AimReturnSpeed", shooting.AimReturnSpeed,
             [](float speed) { return std::max(0.f, speed); });

    // Both callbacks share this object, which lives as long as they do and with it the values kept
    // for each kind.
    const auto processing = std::make_shared<AimProcessingChoice>(shooting);
    // Selected gives -1 for a configuration outside the list; the panel then gets 0, the first
    // name.
    page.Choice(
        "Aim", "AimProcessing", AimProcessingChoice::Names(),
        [processing] { return std::max(0, processing->Selected()); },
        [processing](int index) { processing->Select(index); });
    AddField(page, "Aim", "AimReleaseStabilization", shooting.AimReleaseStabilization.Enabled);
    // An entered 0 becomes 0.1, so the step stays above zero.
    AddField(page, "Aim", "AimFeedbackDegreesPerStep", shooting.AimFeedback.DegreesPerStep,
             [](float degrees) { return std::max(0.1f, degrees); });
}

void AddWind(DebugPage& page, Scope& scope)
{
    auto& wind = scope.Get<WindConfig>();
    // A probability lies between 0 and 1, hence the limit on what is entered.
    AddField(page, "Wind", "WindyLevelProbability", wind.WindyLevelProbability, &Clamp01);
    AddField(page, "Wind", "ApplyWindToTrajectoryPreview", wind.ApplyWindToTrajectoryPreview);
}

// ---- Pictures

void AddRendering(DebugPage& page, Scope& scope)
{
    // As this is a reference, the callbacks' [&] binds to the feature itself and not to a local of
    // this function. The same holds for the services in the groups below.
    auto& light = scope.Get<VoxelGILevelFeature>();
    page.Value("Rendering", "VoxelGI", [&] { return light.IsVisible(); }, [&](bool value) { light.SetVisible(value); });
    page.Value(
        "Rendering", "VoxelGIView", [&] { return light.DebugView(); },
        [&](VoxelGIDebugView value) { light.SetDebugView(value); });
    page.Value("Rendering", "Bloom", &SelectiveBloomFeature::IsEnabled, &SelectiveBloomFeature::SetEnabled);
}

// ---- Levels

/// The one that the start-up loads comes first: they come one at a time.
Task<> LoadLevelAsync(Scope& scope, std::shared_ptr<LevelConfig> level)
{
    // The level is passed by value, since the caller's callback returns long before the loading
    // ends.
    const auto command = scope.Get<CommandsFactory>().Create<LoadLevelCommand>()->WithLevel(std::move(level));
    // This command hasn't run yet, so being busy tells of another load. The exit token ends the
    // wait when the application closes.
    co_await WaitUntil([command] { return !command->IsBusy(); }, Application::Current().ExitToken());
    co_await command->ExecuteAsync();
}

void AddLevels(DebugPage& page, Scope& scope)
{
    // A copy, so that dropping the empty entries leaves the configuration as it is.
    auto levels = scope.Get<LevelsConfig>().Configs;
    std::erase(levels, nullptr); // those without a file
    // Built from the cleaned list, so that an index into the ids is also one into the levels.
    std::vector<std::string> ids;
    for (const auto& level : levels)
        ids.push_back(level->Id());
    page.Choice(
        "Levels", "LevelsList", ids,
        [ids] {
            // The active scene's name is compared with the ids; in a scene that is no level,
            // nothing is selected.
            const auto active = std::ranges::find(ids, Scenes::Current().Active().Name());
            return active == ids.end() ? -1 : static_cast<int>(active - ids.begin());
        },
        [&scope, levels](int index) {
            DebugPanel::Current().Hide();
            // The callback can't wait for the loading, so the task is let go and goes on by
            // itself.
            Forget(LoadLevelAsync(scope, levels[static_cast<std::size_t>(index)]));
        });
    auto& spoofer = scope.Get<RuntimeLevelSpoofer>();
    page.Value(
        "Levels", "NextScene", [&spoofer] { return spoofer.SpoofedScene(); },
        [&spoofer](const std::string& id) { spoofer.SaveLevelSpoofScene(id); });
    auto& progress = scope.Get<LevelsDataManager>();
    // Negative counts become 0.
    page.Value(
        "Levels", "CompletedCount", [&progress] { return progress.CompletedCount().Value(); },
        [&progress](int value) { progress.SetCompletedCount(std::max(0, value)); });
    page.Action("Levels", "ResetTutorialProgress", [&scope] {
        scope.Get<TutorialController>().Reset();
        // Saved at once, otherwise the old progress would be back after a restart.
        scope.Get<PersistenceManager>().Save();
    });
}

// ---- Duels

void AddDuels(DebugPage& page, Scope& scope)
{
    auto& duels = scope.Get<PvpService>();
    auto& data = scope.Get<PvpDataManager>();
    auto& league = scope.Get<PvpLeagueCache>();
    auto& persistence = scope.Get<PersistenceManager>();
    // Wraps a change to the duels so that it is saved right after it is made. The change is copied
    // into the action, because the lambda passed here is a temporary.
    const auto change = [&](std::string_view name, auto what) {
        page.Action("Duels", name, [what, &persistence] {
            what();
            persistence.Save();
        });
    };
    page.Value(
        "Duels", "Trophies", [&] { return data.Data().Trophies; },
        [&](int value) {
            data.SetTrophies(value);
            persistence.Save();
        });
    change("FinishRepairs", [&] { data.FinishRepairsNow(); });
    auto& commands = scope.Get<CommandsFactory>();
    // An empty result means that the league didn't change, and only a message is logged. Otherwise
    // the panel makes way for the progress screen.
    const auto show = [&commands](const PvpService::Result& result, std::string_view otherwise) {
        if (!result) return Log::Info(otherwise);
        DebugPanel::Current().Hide();
        commands.Create<ShowPvpLeagueProgressCommand>()->WithResult(result)->ThenGoBack()->Execute();
    };
    // `show` is captured by value, being a local of this function. Saving follows once the command
    // has been started, without waiting for the screen to close.
    change("PromoteToNextLeague",
           [&duels, show] { show(duels.DebugPromoteToNextLeague(), "The player is already in the top league."); });
    change("DemoteToPreviousLeague",
           [&duels, show] { show(duels.DebugDemoteToPreviousLeague(), "The player is already in the first league."); });
    page.Action("Duels", "OpenLeagueTable", [&commands] {
        DebugPanel::Current().Hide();
        commands.Create<OpenPvpLeaderboardCommand>()->Execute();
    });
    page.Action("Duels", "OpenLeagueRoad", [&commands] {
        DebugPanel::Current().Hide();
        commands.Create<OpenPvpLeaguesCommand>()->Execute();
    });
    change("RefreshPvpLeagueTable", [&] { league.ForceRefresh(); });
    // The progress is reset before the refresh, so that the table is asked for with the new state.
    change("ResetPvpLeagues", [&] {
        data.ResetLeagueProgress();
        league.ForceRefresh();
    });
}

// ---- Screens

/// "Screens/SettingsScreen" opens that one.
void AddScreens(DebugPage& page, Scope& scope)
{
    // The screens come from the type registry: a newly registered view appears here without a
    // change to this code. The scope is used when the action runs, so it has to be alive then.
    for (const TypeInfo* type : TypeRegistry::Current().Derived(TypeOf<UIView>()))
        page.Action("Screens", type->Name(), [&scope, type] { Forget(LookAtScreen(scope, type->Id())); });
}

// ---- The device and its player

void AddLanguages(DebugPage& page, Scope& scope)
{
    auto& localization = scope.Get<LocalizationManager>();
    // The index chosen among the names is used for AvailableLocales, so both lists must have the
    // same order.
    page.Choice(
        "Technical", "Localization", localization.LocaleNames(), [&] { return localization.SelectedIndex(); },
        [&](int index) {
            localization.ChangeLocale(localization.AvailableLocales()[static_cast<std::size_t>(index)].Code);
            DebugPanel::Current().Hide();
        });
}

void AddVibration(DebugPage& page, Scope& scope)
{
    const auto& haptics = scope.Get<HapticsPlayer>();
    // The first entry is spelled out as a pair to give the list its type; the braces after it
    // follow suit.
    for (const auto& [name, preset] : {std::pair("VibrateError", HapticPreset::Failure),
                                       {"VibrateRigid", HapticPreset::RigidImpact},
                                       {"VibrateMedium", HapticPreset::MediumImpact},
                                       {"VibrateSuccess", HapticPreset::Success},
                                       {"VibrateLight", HapticPreset::LightImpact},
                                       {"VibrateSoft", HapticPreset::SoftImpact}})
        page.Action("Vibration", name, [&haptics, preset] { haptics.Play(preset); });

    // These entries have no setter: they show what the device reports and can't be edited.
    const Haptics& device = Haptics::Current();
    page.Value("Vibration", "IsVersionSupported", [&] { return device.IsVersionSupported(); });
    page.Value("Vibration", "HapticsEnabled", [&] { return device.HapticsEnabled(); });
    page.Value("Vibration", "MeetsAdvancedRequirements", [&] { return device.MeetsAdvancedRequirements(); });
    page.Value("Vibration", "CanLoop", [&] { return device.CanLoop(); });
}

void AddProgress(DebugPage& page, Scope& scope)
{
    AddField(page, "Technical", "SimulateNoInternet", scope.Get<InternetConnection>().SimulateOffline);
    auto& persistence = scope.Get<PersistenceManager>();
    page.Action("Technical", "Save", [&] { persistence.Save(); });
    page.Action("Technical", "Load", [&] { persistence.Load(); });
    // Preferences are stored apart from the saves, so both have to be deleted.
    page.Action("Technical", "ClearSaves", [&] {
        Application::Current().Preferences().DeleteAll();
        persistence.DeleteAllSaves();
    });
}

// ---- The publisher

/// The loaders of all documents, whichever subjects they belong to.
std::vector<const RemoteConfigLoaderBase*> RemoteLoaders(Scope& scope)
{
    std::vector<const RemoteConfigLoaderBase*> loaders;
    // Loaders are found among all parts that load at the entry point, by their type. The pointers
    // belong to the scope and are good as long as it keeps the parts.
    for (const IGameEntryPointLoadable& part : scope.GetAll<IGameEntryPointLoadable>())
        if (const auto* loader = dynamic_cast<const RemoteConfigLoaderBase*>(&part)) loaders.push_back(loader);
    return loaders;
}

/// All documents in one text. What is secret in one of them is left out of each.
std::string DocumentsWithoutSecrets(Scope& scope)
{
    // A copy, so that blanking secrets doesn't touch the configuration in use.
    Partners::MoravelGameConfig documents = Partners::MoravelSdk::Current().GameConfig();
    for (const Member& member : TypeOf<Partners::MoravelGameConfig>().Members())
    {
        // Takes each described member for a string without a check; a member of another type would
        // break this cast.
        auto& document = *static_cast<std::string*>(member.Address(&documents));
        // Nothing here tells which loader reads which document, so each document goes through the
        // data types of all: 3 documents and 4 loaders make 12 passes.
        for (const RemoteConfigLoaderBase* loader : RemoteLoaders(scope))
            document = Redacted(document, loader->DataType());
    }
    return WriteJson(documents, Json::Plain);
}

void ShowRateAppPopup()
{
    // The call both asks for the popup and tells whether it had been shown before.
    const bool wasShown = Partners::MoravelSdk::Current().ShowRatePopup();
    Log::Info(fmt::format("Show rate app popup, has already been shown: {}", wasShown ? "True" : "False"));
}

void AddPublisher(DebugPage& page, Scope& scope)
{
    const auto copy = [](const std::string& text) { Application::Current().Device().SetClipboardText(text); };
    page.Action("Technical", "ShowMoravelDebugMenu", [] { Partners::MoravelSdk::Current().ShowDebugMenu(); });
    page.Action("Technical", "ShowRateAppPopup", &ShowRateAppPopup);
    page.Action("Technical", "CopyBuilderInfo", [copy] { copy(BuildInfo::Data().ToString()); });
    // The text is put together when the action runs, so it holds the documents of that moment.
    page.Action("Technical", "CopyRemoteConfig", [&scope, copy] { copy(DocumentsWithoutSecrets(scope)); });
    page.Action("Technical", "LogDefaultRemoteConfig", [&scope] {
        for (const RemoteConfigLoaderBase* loader : RemoteLoaders(scope))
            loader->LogDefaultConfig();
    });
}

} // namespace

// Uses the page it is given, so these groups can also stand without the rest.
void GameDebugOptions::AddOptions(DebugPage& page)
{
    AddProgress(page, scope);
    AddPublisher(page, scope);
    AddVibration(page, scope);
}

Task<> GameDebugOptions::OnEntryPointLoading()
{
    // Comes first, so that entries from an earlier AddOptions or loading don't appear twice;
    // AddOptions puts its own back below.
    page->Clear();
    AddInventory(*page, scope);
    AddShooting(*page, scope);
    AddWind(*page, scope);
    AddRendering(*page, scope);
    AddLevels(*page, scope);
    AddDuels(*page, scope);
    AddLanguages(*page, scope);
    AddOptions(*page);
    // The screens get a page of their own, apart from the one cleared above.
    AddScreens(screens, scope);
    // Nothing here waits, so the task is already complete when it is returned.
    return {};
}

} // namespace KV
