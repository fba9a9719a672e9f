/*
 * Walks through a small set of windows as a finger would, on three screens, and saves a picture at
 * each stop. Touches and text are sent to the application, view models turn the resulting commands
 * into calls on the frame, and each stop checks that the expected window is on top. The first
 * wrong turn throws and ends the whole tour. Every screen gets a tour with its own application,
 * assets and windows, so nothing carries over.
 */
#include "tools/gallery/Tour.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/ui/ItemList.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/UIFrame.h"
#include "game/app/GameTypes.h"
#include "tools/gallery/ViewPages.h"

#include <cstdio>
#include <fmt/format.h>

using namespace Engine;

namespace Gallery
{

namespace
{

class TourShotViewModel : public ViewModel
{
public:
    TourShotViewModel(std::string name, int price) : Name(std::move(name)), Price(price) {}

    Observable<std::string> Name;
    Observable<int> Price;
    Command<> Open;
    // Lists the members for reflection. One that is left out here can't be found through it.
    BOOST_DESCRIBE_CLASS(TourShotViewModel, (ViewModel), (Name, Price, Open), (), ())
};

class TourListViewModel : public ViewModel
{
public:
    ObservableCollection<TourShotViewModel> Shots;
    Command<> Close;
    BOOST_DESCRIBE_CLASS(TourListViewModel, (ViewModel), (Shots, Close), (), ())
};

class TourShotPopupViewModel : public ViewModel
{
public:
    Observable<std::string> Name;
    Command<> Close, Upgrade;
    BOOST_DESCRIBE_CLASS(TourShotPopupViewModel, (ViewModel), (Name, Close, Upgrade), (), ())
};

class TourUpgradeViewModel : public ViewModel
{
public:
    Command<> Close, ToHangar;
    BOOST_DESCRIBE_CLASS(TourUpgradeViewModel, (ViewModel), (Close, ToHangar), (), ())
};

// Shares the list's view model type but stays a class of its own, because the frame finds windows
// by type.
class TourHangar : public Window<TourListViewModel>
{};

class TourList : public Window<TourListViewModel>
{};

class TourShotPopup : public Popup<TourShotPopupViewModel>
{};

class TourUpgrade : public Window<TourUpgradeViewModel>
{};

// The templates hold these windows, so their types are added to the game's before any template is
// loaded.
struct TourTypes : KV::GameTypes
{
    TourTypes()
    {
        Add<TourShotViewModel>();
        Add<TourListViewModel>();
        Add<TourShotPopupViewModel>();
        Add<TourUpgradeViewModel>();
        Add<TourHangar>();
        Add<TourList>();
        Add<TourShotPopup>();
        Add<TourUpgrade>();
    }
};

class Tour
{
public:
    Tour(std::filesystem::path folder, const Screen& screen)
        : folder(std::move(folder)), screen(screen), application({{"display", "offscreen"}, {"size", screen.Size()}})
    {
        application.Device().SafeMargins.Top = screen.TopMargin;
        application.Device().SafeMargins.Bottom = screen.BottomMargin;
        frame.Get<Canvas>()->MatchHeight = MatchHeightOf(screen);
        KV::AddGameDecoders(assets);
        Pointers::Current();
        Register<TourHangar>("Tour/Hangar");
        Register<TourList>("Tour/List");
        Register<TourShotPopup>("Tour/ShotPopup");
        Register<TourUpgrade>("Tour/Upgrade");
        Connect();
    }

    // The stops build on each other: each tap is looked up in the window the previous one left on
    // top.
    void Run()
    {
        Forget(frame.Show<TourHangar>(hangar));
        Stop("1 Hangar", frame.Find<TourHangar>());
        Tap("Body/Shots");
        Stop("2 List", frame.Find<TourList>());
        // Moves the list by half a screen before shot 22 is tapped, since a tap goes to the place
        // where the item stands on the screen.
        Drag("Body/Scroll", {0, static_cast<float>(screen.Height) / 2});
        Stop("3 Scrolled", frame.Find<TourList>());
        TapShot(22);
        Stop("4 Popup", frame.Find<TourShotPopup>());
        Tap("Body/Name");
        Application::Current().Send(TextEvent{" the Great"});
        Stop("5 Typed", frame.Find<TourShotPopup>());
        // Index 22 is "Shell 23", as the names start at 1. The popup was given the shot's own
        // Name, so typing there changes the list's entry too.
        Expect(list->Shots[22]->Name.Value() == "Shell 23 the Great", "the name reached the list");
        Tap("Body/Buttons/Upgrade");
        Stop("6 Upgrade", frame.Find<TourUpgrade>());
        Tap("Close");
        Stop("7 Back at the popup", frame.Find<TourShotPopup>());
        Tap("Close");
        Stop("8 Back at the list", frame.Find<TourList>());
        TapShot(22);
        // Only waits, as the popup and the upgrade window already had their stops.
        Wait();
        Tap("Body/Buttons/Upgrade");
        Wait();
        Tap("Body/Hangar");
        Stop("9 Straight to the hangar", frame.Find<TourHangar>());
        // Closing down to the hangar has to drop list, popup and upgrade together, not just hide
        // the top one.
        Expect(frame.Path().size() == 1, "nothing else is left in the history");
    }

private:
    template <class T>
    void Register(const char* path)
    {
        // The copy starts inactive, so it doesn't show before the frame asks for it. The
        // template's root has to carry a T, as the result is used without a check.
        frame.Register(*Instantiate(assets.Load<SceneObject>(path), {.Active = false})->template Get<T>());
    }

    /// What the view models' commands lead to.
    void Connect()
    {
        for (int i = 1; i <= 30; i++)
        {
            const auto shot = std::make_shared<TourShotViewModel>(fmt::format("Shell {}", i), i * 50);
            list->Shots.Add(shot);
            On(shot->Open, [this, shot] {
                popup->Name = shot->Name; // the same variable
                Forget(frame.Show<TourShotPopup>(popup));
            });
        }
        // The hangar borrows the list's view model, and its Close command opens the list here.
        On(hangar->Close, [this] { Forget(frame.Show<TourList>(list)); });
        On(list->Close, [this] { Forget(frame.Hide<TourList>()); });
        On(popup->Close, [this] { Forget(frame.Hide<TourShotPopup>()); });
        On(popup->Upgrade, [this] { Forget(frame.Show<TourUpgrade>(upgrade)); });
        On(upgrade->Close, [this] { Forget(frame.Hide<TourUpgrade>()); });
        On(upgrade->ToHangar, [this] { Forget(frame.Close(TypeOf<TourHangar>())); });
    }

    void On(Command<>& command, std::move_only_function<void()> call)
    {
        // Kept for the life of the tour. The list is the last member and so the first to go,
        // before the view models whose commands it refers to.
        subscriptions.push_back(command.Subscribe(std::move(call)));
    }

    static void Expect(bool isTrue, const std::string& what)
    {
        // The text has to complete the sentence, as in "it isn't so that the name reached the
        // list".
        if (!isTrue) throw InvalidOperationError("The tour is lost: it isn't so that " + what + ".");
    }

    static void Wait()
    {
        // 20 steps of 0.03 give windows 0.6 seconds to come and go.
        for (int i = 0; i < 20; i++)
            Application::Current().Step(0.03);
    }

    void Stop(const std::string& name, const UIView* expected)
    {
        Wait();
        // Saved before the check, so a tour that fails here still leaves a picture of what was
        // showing.
        CaptureFrame().Save(folder / fmt::format("Tour {}, {}.png", name, screen.Name));
        Expect(frame.Current() == expected, "the right window shows at " + name);
    }

    void Tap(const char* path) { Tap(*frame.Current()->GetTransform().Find(path)); }

    void Tap(const Transform& element) { Drag(element, {}); }

    // The index counts items of the list, from 0. The item needs its object and a place on the
    // screen.
    void TapShot(std::size_t index)
    {
        const auto* shots = frame.Find<TourList>()->GetTransform().Find("Body/Scroll/Content")->Get<ItemList>();
        Tap(shots->Items()[index].Object->GetTransform());
    }

    void Drag(const char* path, Vec2 way) { Drag(*frame.Current()->GetTransform().Find(path), way); }

    // The way is centred on the element: (0, 600) around (300, 500) leads from (300, 200) to (300,
    // 800) in ten moves of 60. A way of zero sends only down and up, which is a tap.
    static void Drag(const Transform& element, Vec2 way)
    {
        Application& application = Application::Current();
        const Vec2 start = static_cast<const RectTransform&>(element).ScreenRect().Center() - way / 2;
        constexpr int steps = 10;
        const auto send = [&](TouchEvent::Kind what, Vec2 at) {
            application.Send(TouchEvent{what, 0, at.x, at.y});
            // One frame after each event, so that the interface sees them one at a time.
            application.Step(0.02);
        };
        send(TouchEvent::Kind::Down, start);
        for (int i = 1; i <= steps && way != Vec2(); i++)
            send(TouchEvent::Kind::Moved, start + way * static_cast<float>(i) / steps);
        send(TouchEvent::Kind::Up, start + way);
    }

    std::filesystem::path folder;
    const Screen& screen;
    // The order of these members matters: the assets are built from the types, the localization
    // from the assets, and the frame needs the active scene of a running application.
    TourTypes types;
    Application application;
    Assets assets{types, ViewFolders()};
    Localization localization{assets};
    UIFrame& frame = []() -> UIFrame& {
        SceneObject& object = Scenes::Current().Active().Create("Frame");
        object.Add<RectTransform>();
        return object.Add<UIFrame>();
    }();
    std::shared_ptr<TourListViewModel> hangar = std::make_shared<TourListViewModel>(),
                                       list = std::make_shared<TourListViewModel>();
    std::shared_ptr<TourShotPopupViewModel> popup = std::make_shared<TourShotPopupViewModel>();
    std::shared_ptr<TourUpgradeViewModel> upgrade = std::make_shared<TourUpgradeViewModel>();
    std::vector<Subscription> subscriptions;
};

} // namespace

void TakeTour(const std::filesystem::path& folder)
{
    for (const Screen& screen : {Phone, Tall, Wide})
        Tour(folder, screen).Run();
    std::printf("The tour found its way on all screens\n");
}

} // namespace Gallery
