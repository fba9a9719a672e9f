/*
 * Registers what ties the game to its device and its settings, with the trusted clock and the
 * configs that loaders may work on. InstallEnvironment runs four groups in turn, and each only
 * adds to the same builder. Several services carry a second role: ISavable for those with a part
 * in the save, IGameEntryPointLoadable for those that take part in loading at the start.
 */
#include "game/core/InstallEnvironment.h"

#include "engine/data/Assets.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/HapticsPlayer.h"
#include "game/core/clock/RemoteTrustedClockConfigLoader.h"
#include "game/core/clock/TrustedClockDebugOptions.h"
#include "game/core/debug/DebugModeInitializer.h"
#include "game/core/events/ApplicationAbsenceTracker.h"
#include "game/core/events/ApplicationEventsHandler.h"
#include "game/core/events/InternetConnection.h"
#include "game/core/localization/LocalizationDebugOptions.h"
#include "game/core/localization/LocalizationFontFallbacks.h"
#include "game/core/localization/LocalizationManager.h"
#include "game/core/rating/RateUsController.h"
#include "game/core/rating/RemoteRateUsConfigLoader.h"
#include "game/core/remote/RemoteGameConfigLoader.h"
#include "game/core/settings/SettingsController.h"

namespace KV
{

namespace
{

void InstallDevice(Builder& builder)
{
    builder.Add<ApplicationEventsHandler>();
    builder.Add<ApplicationAbsenceTracker>().As<IApplicationPausable>();
    builder.Add<InternetConnection>();
    // With hands the config to this registration alone, while Use, as in InstallClock, offers it
    // to whichever service asks for its type.
    builder.Add<AudioManager>().With(Assets::Current().Load<AudioConfig>("Configs/Audio"));
    builder.Add<HapticsPlayer>();
    builder.Add<DebugModeInitializer>();
}

void InstallSettings(Builder& builder)
{
    builder.Add<SettingsController>();
    builder.Add<SettingsData>().With(Assets::Current().Load<SettingsConfig>("Configs/Settings")).As<ISavable>();
    builder.Add<LocalizationManager>().With(std::string("startup-locale")).As<ISavable>();
    builder.Add<LocalizationFontFallbacks>()
        .With(Assets::Current().Load<LocalizationFontFallbacksConfig>("Configs/FontFallbacks"))
        .As<IGameEntryPointLoadable>();
    builder.Add<LocalizationDebugOptions>();
}

void InstallClock(Builder& builder)
{
    builder.Use(Assets::Current().Load<TrustedClockConfig>("Configs/TrustedClock"));
    builder.Add<RemoteTrustedClockConfigLoader>().As<IGameEntryPointLoadable>();
    // One clock under two interfaces, so loading and saving reach the same service that others ask
    // for the time.
    builder.Add<TrustedClock>().As<IGameEntryPointLoadable, ISavable>();
    builder.Add<TrustedClockDebugOptions>();
}

void InstallDocuments(Builder& builder)
{
    builder.Use(Assets::Current().Load<GameConfig>("Configs/Game"));
    builder.Add<RemoteGameConfigLoader>().As<IGameEntryPointLoadable>();

    // Loaded once and given to both registrations below, so the loader and the controller work on
    // one and the same config.
    const auto rating = Assets::Current().Load<RateUsConfig>("Configs/RateUs");
    builder.Add<RemoteRateUsConfigLoader>().With(rating).As<IGameEntryPointLoadable>();
    builder.Add<RateUsController>().With(rating);
}

} // namespace

void InstallEnvironment(Builder& builder)
{
    InstallDevice(builder);
    InstallSettings(builder);
    InstallClock(builder);
    InstallDocuments(builder);
}

} // namespace KV
