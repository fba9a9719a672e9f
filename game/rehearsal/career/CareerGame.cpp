/*
 * Builds the player's services in a scope of their own, loads the kept save into them, and then
 * runs the parts that wait for it. Restart drops the scope and goes the same way again, while
 * Saves lives outside and carries the progress over. What wasn't saved before is lost with the
 * scope.
 */
#include "game/rehearsal/career/CareerGame.h"

#include "engine/async/Combine.h"
#include "engine/core/DateTime.h"
#include "engine/inject/Builder.h"
#include "engine/net/HttpClient.h"
#include "game/battle/revive/ReviveConfig.h"
#include "game/core/InstallCore.h"
#include "game/core/analytics/AnalyticsService.h"
#include "game/core/clock/TrustedClock.h"
#include "game/core/events/InternetConnection.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/meta/InstallMeta.h"
#include "game/pvp/InstallPvp.h"
#include "game/shop/InstallShop.h"
#include "saves/JsonSaveHandler.h"

namespace KV
{

CareerGame::CareerGame(Scope::Install install) : install(std::move(install))
{
    // OnDocuments and OnLoaded are still empty here, so who sets them afterwards hears of the next
    // Restart first.
    Start();
}

void CareerGame::Start()
{
    scope = Scope::CreateOutermost([this](Builder& builder) {
        builder.Use(std::ref(Saves)).As<Durabel::ISaveSource>();
        builder.Add<PersistenceManager>();
        builder.Use(std::ref(Ads)).As<IAdsService>();
        builder.Use(std::make_shared<TrustedClockConfig>());
        builder.Add<InternetConnection>();
        builder.Add<TrustedClock>().As<ISavable>();
        builder.Use(std::make_shared<ReviveConfig>());
        builder.Use(std::make_shared<AnalyticsConfig>());
        builder.Add<AnalyticsService>();
        InstallEconomy(builder);
        InstallMeta(builder);
        InstallShop(builder);
        builder.Add<Durabel::JsonSaveHandler>().With(folder.Path());
        InstallPvpProgress(builder);
        // Comes last, so that it can take the place of what was added above.
        if (install) install(builder);
    });
    if (OnDocuments) OnDocuments();
    Get<PersistenceManager>().Load();
    if (OnLoaded) OnLoaded();

    std::vector<IGameEntryPointLoadable*> parts;
    for (IGameEntryPointLoadable& part : scope->GetAll<IGameEntryPointLoadable>())
        if (part.Stage() == EntryPointLoadStage::AfterSaveLoad) parts.push_back(&part);
    // Stable, so parts of equal priority keep the order in which the scope names them.
    std::ranges::stable_sort(parts, {}, &IGameEntryPointLoadable::Priority);
    for (IGameEntryPointLoadable* part : parts)
        part->OnEntryPointLoading().Result();
}

void CareerGame::Restart()
{
    timeServer.Reset();
    // Let go before Start, or the old services would live on while the new ones are built.
    scope = nullptr;
    // Drops an open advert without calling its callback, which belongs to the services that are
    // gone.
    Ads = {};
    Start();
}

void CareerGame::HearTime()
{
    timeServer = HttpClient::Current().Serve("time.test", [](const HttpRequest&) {
        const std::string now = ToWebDate(UtcTime(TimeSpan(Clock::Current().UtcTicks())));
        return HttpReply{.Outcome = HttpOutcome::Success, .Status = 200, .Headers = {{"date", now}}};
    });
    // The address has to stand in the config before the clock is told to load.
    Get<TrustedClockConfig>().Url = "http://time.test/";
    Forget(Get<TrustedClock>().OnEntryPointLoading());
}

SaveData CareerGame::State() const
{
    // The savables write into one fresh state. It doesn't reach Saves, so a Restart knows nothing
    // of it.
    SaveData state;
    for (ISavable& savable : scope->GetAll<ISavable>())
        savable.Save(state);
    return state;
}

} // namespace KV
