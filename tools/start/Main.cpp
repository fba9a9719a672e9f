/*
 * Starts the game, has it played by a script and records how it goes. Run turns the settings into
 * a Tour and moves the application on, with a look at each complete frame. While the game loads,
 * LoadScreenWatch takes the pictures. After that Play begins, a coroutine that goes on within the
 * frames and orders a picture at each stage, which the Photographer takes at its next look. Play
 * ends by quitting the application, and this ends Run. A soak goes a way of its own, through
 * PlaySoak.
 */
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/debug/SystemDialogs.h"
#include "engine/host/Application.h"
#include "engine/host/Folders.h"
#include "engine/host/Program.h"
#include "engine/ui/UIFrame.h"
#include "game/app/Game.h"
#include "game/common/WireboxProvider.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hud/LoadScreens.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/meta/chests/DailyChestCommands.h"
#include "game/pvp/PvpService.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/MenuWalk.h"
#include "game/rehearsal/soak/Soak.h"
#include "tools/start/Album.h"
#include "tools/start/ChestStrip.h"
#include "tools/start/NewcomerDiary.h"
#include "tools/start/SpeedTable.h"

#include <chrono>
#include <cstdio>
#include <fmt/format.h>
#include <set>
#include <typeindex>

using namespace KV;

namespace
{

constexpr const char* Usage =
    R"(Starts the game without a display, saves pictures of its load screen and its first level, and tells when they came.
    start [--pictures FOLDER] [--size 540x960] [--data FOLDER] [--menus] [--chests 3] [--levels 3] [--duels 2] [--live]
    start --album FOLDER          shows all windows and battles as they are on other phones and in both languages
    start --speed 12 --live       plays the first twelve levels, and tells how fast everything goes
    start --speed 100             the same in no time: for logic and memory alone
    start --newcomer              plays until all lessons are learnt, and tells what each of them took
    start --soak 8 [--seed 3]     plays for so many hours, in any weather, and tells what went wrong
)";

const Setting PicturesSetting("pictures", "FOLDER", "takes the pictures, in place of /tmp/start");
const Setting LevelsSetting("levels", "N", "lets a scripted thumb play so many levels; each stage leaves a picture");
const Setting ChestsSetting("chests", "N", "opens so many chests of the day first; each leaves a strip of pictures");
const Setting MenusSetting("menus", "", "lets it walk through all menus first");
const Setting LanguageSetting("language", "de", "plays in that one");
const Setting DuelsSetting("duels", "N", "lets it fight so many duels after that");
const Setting NewcomerSetting("newcomer", "", "begins a new game, and plays it until there is nothing left to learn");
const Setting SoakSetting("soak", "HOURS", "plays for so long without pictures, in any weather");
const Setting AlbumSetting("album", "FOLDER", "walks through everything, with pictures of all phones and languages");
const Setting SpeedSetting("speed", "N", "plays so many battles without pictures, and tells how fast everything goes");
const Setting LiveSetting("live", "", "lets time go by as it does for a player, not in even steps");

/// Saves numbered pictures, and tells when each was taken. Without a folder it only tells.
class Photographer : public Living
{
public:
    Photographer(const std::filesystem::path& folder, bool fillsAlbum)
        : chests(folder), album(folder), folder(folder), fillsAlbum(fillsAlbum)
    {}

    /// Wants a picture of the present frame, as soon as it is complete.
    void Order(std::string_view name)
    {
        // There is room for one order only: another one before the next look replaces it. Names
        // become file names, so they can't keep their slashes.
        ordered = name;
        std::ranges::replace(ordered, '/', '-');
    }

    /// The frame is complete.
    void Look()
    {
        if (folder.empty()) return;
        // Taking the order out while saving makes sure that it is carried out once.
        if (!ordered.empty()) Save(std::exchange(ordered, {}));
        chests.Look();
    }

    void Save(std::string_view name)
    {
        // The number comes first, so that files sorted by name are in the order in which they were
        // taken: 001, 002, 003.
        const std::string title = fmt::format("{:03}-{}", ++count, name);
        // Real time, printed beside the time that the game has counted. In even steps the two can
        // lie far apart.
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
        std::printf("%6.2f s, %6.2f s played  %s\n", passed.count(), Clock::Current().UnscaledNow(), title.c_str());
        // Remembers what this picture shows, so that VisitTheRest can leave it out.
        NoteWindows();
        if (fillsAlbum)
            album.Save(title);
        else if (!folder.empty())
            TakePicture().Save(folder / (title + ".png"));
    }

    /// Whether one of its pictures shows a window of that class.
    bool Knows(const TypeInfo& view) const { return shown.contains(view.Id()); }

private:
    void NoteWindows()
    {
        const auto* frame = WireboxProvider::Resolve<UIFrame>();
        if (!frame) return;
        // Goes through all registered classes of windows, since several can be visible at once.
        for (const TypeInfo* type : TypeRegistry::Current().Derived(TypeOf<UIView>()))
            if (const UIView* view = frame->Find(type->Id()); view && view->IsVisible()) shown.insert(type->Id());
    }

    // Begins with the photographer, which Run makes before the application. The times therefore
    // include the start of the engine.
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
    ChestStrip chests;
    Album album;
    std::filesystem::path folder;
    bool fillsAlbum;
    std::string ordered; // the next picture
    std::set<std::type_index> shown;
    int count = 0;
};

/// Looks at each frame when it is complete: takes a picture whenever the bar has passed another third, and the last one
/// when the load screen has gone.
class LoadScreenWatch
{
public:
    explicit LoadScreenWatch(Photographer& photographer) : photographer(photographer) {}

    /// True until the level can be seen.
    bool Look()
    {
        auto* frame = WireboxProvider::Resolve<UIFrame>();
        // Before there is a frame nothing has been loaded, and the progress counts as 0.
        const float progress = frame ? WireboxProvider::Resolve<GameLoadScreenViewModel>()->Progress.Value() : 0;
        const float shown = std::exchange(last, progress); // it was set after the picture had been drawn
        const UIView* screen = frame ? frame->Find<GameLoadScreen>() : nullptr;
        if (screen && screen->IsVisible() && shown >= next)
        {
            photographer.Save(fmt::format("{:.0f}-percent", 100 * shown));
            // Goes from 0 to 0.33, 0.66 and 0.99, then to 2, which the bar doesn't reach. So there
            // are at most four pictures of it.
            next = next < 0.9f ? next + 0.33f : 2;
        }
        // Both have to be true at the end: the bar was full and the screen is gone. A missing
        // screen alone isn't enough, because there is none at the very start either.
        if (screen || shown < 1) return true;
        photographer.Save("level");
        return false;
    }

private:
    Photographer& photographer;
    float next = 0, last = 0;
};

/// As if he had just won them.
Task<> OpenChests(int count, CampaignWay& way)
{
    // All of them are earned before the command runs, which is executed once for the whole lot.
    for (int i = 0; i < count; i++)
        WireboxProvider::Resolve<DailyChestsService>()->DebugEarn();
    WireboxProvider::Resolve<CommandsFactory>()->Create<TryShowDailyChestCommand>()->Execute();
    co_await way.ReachStartAsync();
}

/// A beginner has to wait for them.
void UnlockDuels()
{
    auto& progression = *WireboxProvider::Resolve<PlayerProgressionDataManager>();
    const int level = WireboxProvider::Resolve<PvpService>()->GetUnlockLevel();
    // Only ever raises the level: a player who is further on keeps his own.
    if (progression.Level() < level) progression.SetLevel(level);
}

/// What the scripted thumb does, in this order.
struct Tour
{
    // Run fills these by position, so their order must stay as it is there.
    bool HasMenus = false;
    int Chests = 0, Levels = 0, Duels = 0;
    bool HasEverything = false; // also the windows that it doesn't meet on its way
    bool IsNewcomer = false;    // until there is nothing left to learn
};

int Count(const Settings& settings, const Setting& setting)
{
    return static_cast<int>(settings.Number(setting));
}

Task<> VisitTheRest(Photographer& photographer)
{
    auto& frame = *WireboxProvider::Resolve<UIFrame>();
    for (const TypeInfo* type : TypeRegistry::Current().Derived(TypeOf<UIView>()))
    {
        // Asked anew for each class, as a picture taken on the way may have shown this window too.
        if (photographer.Knows(*type)) continue;
        co_await LookAtScreen(*WireboxProvider::Resolve<Scope>(), type->Id());
        // Gives the window a second to settle. Unscaled time passes even when the game's own
        // stands still.
        co_await Delay(1, Application::Current().ExitToken(), Time::Unscaled);
        photographer.Order(std::string(type->Name()));
        // The picture is only taken when a frame is complete, so the window has to stay open until
        // then.
        co_await NextFrame();
        co_await NextFrame();
        // Looked up again, since the window may have closed by itself in the meantime.
        UIView* const view = frame.Find(type->Id());
        if (view && view->IsVisible()) co_await frame.Hide(*view);
    }
}

// The tour is copied because the coroutine outlives the call. The photographer and the table are
// only referred to, and must live until it ends.
Task<> Play(Tour tour, Photographer& photographer, SpeedTable* speed)
{
    NewcomerDiary diary;
    const auto note = [&](std::string_view reached) {
        // With a table, stages are only timed and no picture is ordered. Otherwise the
        // photographer hears of each, and for a newcomer the diary too, which decides when the
        // loop below ends.
        if (speed) return speed->Note(reached);
        if (tour.IsNewcomer) diary.Note(reached);
        photographer.Order(reached);
    };
    const Token exit = Application::Current().ExitToken();
    CampaignWay way(exit, note);
    while (tour.IsNewcomer && !diary.IsOver())
        co_await way.PlayLevelAsync();
    if (tour.HasMenus || tour.Chests > 0) // they come after the first victory
    {
        // This level comes on top of those that were asked for: with 3 chests and 3 levels, four
        // levels are played.
        co_await way.PlayLevelAsync();
        co_await way.ReachStartAsync();
    }
    if (tour.HasMenus) co_await MenuWalk(exit, note).WalkAsync();
    if (tour.Chests > 0) co_await OpenChests(tour.Chests, way);
    for (int i = 0; i < tour.Levels; i++)
        co_await way.PlayLevelAsync();
    // Has to happen before the first duel, whatever level the tour has reached by then.
    if (tour.Duels > 0) UnlockDuels();
    for (int i = 0; i < tour.Duels; i++)
        co_await way.PlayDuelAsync();
    if (tour.HasEverything) co_await VisitTheRest(photographer);
    // The loop in Run goes on until the application is over, so the tour has to end it.
    Application::Current().Quit();
}

int PlaySoak(const Settings& given)
{
    Settings settings = Settings::ForPlayer("start", given);
    // Nothing is drawn at all, unlike in Run, which draws offscreen for its pictures.
    settings.Set("display", "none");
    Soak soak(settings, static_cast<std::uint64_t>(settings.Number(SeedSetting, 1)), [](const std::string& line) {
        std::puts(line.c_str());
        // Lines show up at once even when the output goes into a file, and those before a crash
        // aren't lost.
        std::fflush(stdout);
    });
    const int faults = soak.Play(settings.Number(SoakSetting));
    for (const auto& [window, count] : soak.Windows())
        std::printf("%6d  %s\n", count, window.c_str());
    for (int quarter = 1; quarter <= 4; quarter++)
        std::printf("%6.1f  MB still held after %d/4 of the runs\n",
                    soak.Memory()[(soak.Memory().size() * quarter - 1) / 4], quarter);
    return faults > 0 ? 1 : 0;
}

int Run(const Settings& given)
{
    if (!given.Words().empty()) return WronglyUsed;
    // Turns off before the settings, the folder and the application below are made, as a soak
    // prepares its own.
    if (given.Has(SoakSetting)) return PlaySoak(given);
    const Subscription console = Log::AddConsole();
    Settings settings = Settings::ForPlayer("start", given);
    settings.Set("display", "offscreen");
    // Wider than the field of the same name in the tour: an album and a walk through the menus
    // also need a fresh game, but don't play until all lessons are learnt.
    const bool isNewcomer = settings.Has(AlbumSetting) || settings.Flag(MenusSetting) || settings.Flag(NewcomerSetting);
    // Declared before the application, so the folder is still there while that shuts down.
    const TemporaryFolder fresh;
    // Asks what was given, as it matters whether the caller chose a folder. Without one, these
    // tours play in the temporary folder and leave other saved games alone.
    if (!given.Has(DataSetting) && (isNewcomer || settings.Has(SpeedSetting)))
        settings.Set("data", fresh.Path().string());
    else if (isNewcomer && exists(std::filesystem::path(settings.Text(DataSetting)) / "save.jsav"))
        throw InvalidOperationError("This is the walk of a new player, and somebody has played in that folder before.");
    Tour tour = settings.Has(AlbumSetting) ? Tour{true, 2, 4, 2, true}
                                           : Tour{settings.Flag(MenusSetting), Count(settings, ChestsSetting),
                                                  Count(settings, LevelsSetting), Count(settings, DuelsSetting)};
    tour.IsNewcomer = settings.Flag(NewcomerSetting);
    // Takes the place of the number of levels, whether that was given or not.
    if (settings.Has(SpeedSetting)) tour.Levels = Count(settings, SpeedSetting);
    const std::string folder = settings.Text(AlbumSetting, settings.Text(PicturesSetting, "/tmp/start"));
    // An empty folder means that no pictures are saved, which a measurement of speed would suffer
    // from.
    Photographer photographer(settings.Has(SpeedSetting) ? "" : folder, settings.Has(AlbumSetting));
    LoadScreenWatch loadScreen(photographer);
    Application application(settings);
    const auto speed = settings.Has(SpeedSetting) ? std::make_unique<SpeedTable>() : nullptr;
    // Declared after all that Play refers to, so that it is destroyed before them.
    Task<> play;
    // The flag lives inside the function object, and a copy would have its own. That is fine here,
    // as only one of the two ways below is taken.
    auto look = [&, isLoading = true]() mutable {
        photographer.Look();
        if (auto& dialogs = SystemDialogs::Current(); dialogs.Shown() && dialogs.ShownSeconds() > 1)
            dialogs.Press("Later"); // when the publisher asks for a rating
        // While this returns true the game is still loading. The part below runs once, in the
        // frame in which the level can first be seen.
        if (!isLoading || loadScreen.Look()) return;
        isLoading = false;
        // Chosen only now, so the load screen still appears in the language that the game started
        // with.
        if (const std::string language = given.Text(LanguageSetting, ""); !language.empty())
            Localization::Find()->Select(language);
        play = Play(tour, photographer, speed.get());
    };

    const Task<> start = StartGame();
    if (settings.Flag(LiveSetting))
    {
        // The application keeps its own time here, and the look is tied to a fixed point in each
        // of its frames.
        const Subscription looking = application.On(FrameStep::WindowEvents, look);
        return application.Run();
    }
    for (int frame = 0; !application.IsOver(); frame++)
    {
        // For speed only frames 0, 100, 200 and so on are drawn. Drawing none would let memory
        // pile up.
        if (speed) Graphics::Current().DrawsFrames = frame % 100 == 0; // the device frees things between pictures
        // Each step counts as a sixtieth of a second, however long it really takes. Sixty of them
        // make a second of play, as fast as the machine can manage.
        application.Step(1.0 / 60);
        look();
        // Result throws what made the task fail, and this ends the program. Without it a failed
        // tour would never quit, and the loop would run forever.
        for (const Task<>& part : {start, play})
            if (part.IsFailed()) part.Result();
    }
    return 0;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
