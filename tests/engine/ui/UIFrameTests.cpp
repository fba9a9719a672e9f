/*
 * Drives a UIFrame through showing, hiding and closing views and checks two records: the history
 * as Describe prints it, and a running text of what happened. View models append to that text when
 * they are enabled or disabled, and some tests let their listeners write into it too, so it also
 * proves the order of events. Views are registered inactive by the fixture and found by their
 * type. Without a transition an operation is over when the call returns; with one, time moves only
 * through application.Step.
 */
#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/ClassName.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/UIFrame.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

// View models get no reference to the fixture, so they write through this pointer. Each fixture
// aims it at its own text before it registers a view.
std::string* story;

class Model : public ViewModel
{
public:
    // The empty default lets a derived model do without a name.
    explicit Model(std::string name = "") : name(std::move(name)) {}

protected:
    void OnEnabled() override { *story += "+" + name + " "; }

    void OnDisabled() override { *story += "-" + name + " "; }

private:
    std::string name;
};

class Shop : public Window<Model>
{};

class Hangar : public Window<Model>
{};

class Start : public Window<Model>
{};

// A popup leaves the window below it enabled, whereas a new window disables what was shown before.
class Ask : public Popup<Model>
{};

class Warn : public Popup<Model>
{};

class Menu : public Panel<Model>
{};

/// Takes one second.
class Fade : public Transition
{
public:
    // Runs on unscaled time and ends once the steps add up to one second.
    Task<> Animate() override { return Delay(1, {}, Time::Unscaled); }
};

class UIFrameTest : public testing::Test
{
protected:
    UIFrameTest()
    {
        story = &text;
        types.Add<Start>();
        AddView<Start>();
        AddView<Shop>();
        AddView<Hangar>();
        AddView<Ask>();
        AddView<Warn>();
        AddView<Menu>();
    }

    // The frame holds one view for each type: adding a second one of the same type throws an
    // InvalidOperationError.
    template <class T>
    T& AddView()
    {
        SceneObject& object = Scenes::Current().Active().Create("View");
        object.SetActive(false);
        object.Add<RectTransform>();
        T& view = object.Add<T>();
        frame.Register(view);
        return view;
    }

    template <class T>
    Task<> Show(const char* model, ViewClass backTo = {})
    {
        return frame.Show<T>(std::make_shared<Model>(model), {.BackTo = backTo});
    }

    template <class T>
    void FadeIn()
    {
        T& view = *frame.Find<T>();
        // The transition is a component on the view's own object and has to be set before the view
        // is shown. The word template is needed because the type of view depends on T.
        view.ShowTransition = view.Object().template Add<Fade>();
    }

    /// The history; "!" marks the view that takes touches, wherever it stands.
    std::string Describe() const
    {
        std::string result;
        // A view can stand in the history several times with different models, but it is one
        // object. When Shop takes touches, each of its entries is marked, as in "Start Shop! Warn
        // Shop! ".
        for (const UIFrame::Entry& entry : frame.Path())
            result += fmt::format("{}{} ", ShortClassName(*entry.View), entry.View->IsInteractable() ? "!" : "");
        return result;
    }

    // Declared first and so destroyed last: a model that is disabled while the application is torn
    // down still finds a living string.
    std::string text;
    Application application;
    TypeRegistry types;
    // Runs after the application was constructed, because the scene is needed. The return type is
    // spelled out, as a lambda would otherwise return a copy instead of a reference.
    UIFrame& frame = []() -> UIFrame& {
        SceneObject& object = Scenes::Current().Active().Create("Frame");
        object.Add<RectTransform>();
        return object.Add<UIFrame>();
    }();
};

TEST_F(UIFrameTest, KeepsAHistory)
{
    struct Case
    {
        std::function<void()> Do;
        std::string History, Story;
    };

    // One continuous story: each case starts from the history that the case before left. Showing e
    // disables the window b and its popup d, and Close enables both again, the window first: "-e
    // +b +d". Showing g while Shop is already on top replaces the model of that entry and adds
    // none. An entry keeps its model while it is covered, so hiding Hangar brings back g. Close
    // does nothing when the history is empty or the wanted view is already on top.
    const Case cases[] = {
        {[&] { (void)Show<Start>("a"); }, "Start! ", "+a "},
        {[&] { (void)Show<Shop>("b"); }, "Start Shop! ", "-a +b "},
        {[&] { (void)Show<Ask>("c"); }, "Start Shop Ask! ", "+c "},
        {[&] { (void)Show<Warn>("d"); }, "Start Shop Ask Warn! ", "+d "},
        {[&] { (void)frame.Hide<Ask>(); }, "Start Shop Warn! ", "-c "},
        {[&] { (void)Show<Hangar>("e", TypeOf<Start>()); }, "Start Shop Warn Hangar! ", "-b -d +e "},
        {[&] { (void)frame.Close(); }, "Start Shop Warn! ", "-e +b +d "},
        {[&] { (void)Show<Shop>("f"); }, "Start Shop! Warn Shop! ", "-b -d +f "},
        {[&] { (void)Show<Shop>("g"); }, "Start Shop! Warn Shop! ", "-f +g "},
        {[&] { (void)frame.Close(TypeOf<Shop>()); }, "Start Shop! Warn Shop! ", ""},
        {[&] { (void)Show<Hangar>("h", TypeOf<Start>()); }, "Start Shop Warn Shop Hangar! ", "-g +h "},
        {[&] { (void)frame.Hide<Start>(); }, "Shop Warn Shop Hangar! ", ""},
        {[&] { (void)frame.Hide<Hangar>(); }, "Shop! Warn Shop! ", "-h +g "},
        {[&] { (void)Show<Start>("i"); }, "Shop Warn Shop Start! ", "-g +i "},
        {[&] { (void)Show<Ask>("j"); }, "Shop Warn Shop Start Ask! ", "+j "},
        {[&] { (void)frame.Close(TypeOf<Start>()); }, "Shop Warn Shop Start! ", "-j "},
        {[&] { (void)frame.HideAll(); }, "", "-i "},
        {[&] { (void)frame.Close(); }, "", ""},
    };
    for (const Case& test : cases)
    {
        // Leaves in the text only what this one case adds.
        text.clear();
        test.Do();
        EXPECT_EQ(Describe(), test.History);
        EXPECT_EQ(text, test.Story) << test.History;
        EXPECT_TRUE(frame.IsInteractable.Value());
    }
    // A view that was closed stays registered and can still be found.
    EXPECT_EQ(frame.Find<Start>()->State(), ViewState::Closed);
    EXPECT_FALSE(frame.Find<Start>()->Object().IsActive());
}

TEST_F(UIFrameTest, OneOperationFollowsTheOther)
{
    FadeIn<Shop>();
    const Subscription changes = frame.CurrentChanged.Subscribe([&](UIView* previous, UIView* current, bool isBack) {
        text += fmt::format("{}>{}{} ", previous ? ShortClassName(*previous) : "",
                            current ? ShortClassName(*current) : "", isBack ? "<" : "");
        // The handler runs inside Show<Shop>, so Hangar joins the queue before the test gets to
        // ask for Ask, and is shown before it. Without the check of isBack, going back to Shop
        // would open Hangar once more.
        if (dynamic_cast<Shop*>(current) && !isBack) (void)Show<Hangar>("h"); // from inside a handler
    });
    const Subscription interactable = frame.IsInteractable.Subscribe([&](bool is) { text += is ? "free " : "busy "; });

    const Task<> shown = Show<Shop>("s");
    const Task<> asked = Show<Ask>("a");
    // Ask has left no trace yet: it waits until Shop has faded in. CurrentChanged comes before the
    // model is enabled, hence ">Shop" before "+s".
    EXPECT_EQ(text, "busy >Shop +s ");
    EXPECT_EQ(frame.Find<Shop>()->State(), ViewState::Showing);
    text.clear();
    // The lambda is a temporary that is gone after this statement, while the coroutine is still
    // suspended. Taking itself by value copies the captured task into the coroutine, where it
    // lives on.
    Forget([shown](this auto) -> Task<> {
        co_await shown;
        *story += "shown ";
    }());
    application.Step(0.5);
    EXPECT_FALSE(shown.IsDone());
    application.Step(0.6);
    EXPECT_TRUE(asked.IsDone());
    // The steps add up to 1.1 seconds, past the one second of the fade. Whoever awaited Shop goes
    // on before the next operation starts, and "free" comes once at the end: the frame stays busy
    // between queued operations.
    EXPECT_EQ(text, "shown Shop>Hangar -s +h Hangar>Ask +a free ");
}

TEST_F(UIFrameTest, PanelsWaitForNobody)
{
    FadeIn<Shop>();
    FadeIn<Menu>();
    const Task<> shop = Show<Shop>("s");
    const auto model = std::make_shared<Model>("m");
    // Starts at once although Shop is still fading in; a window would have to wait. It is pending
    // only because of its own fade.
    const Task<> slow = frame.ShowPanel<Menu>(model);
    EXPECT_FALSE(slow.IsDone());
    Menu& menu = *frame.Find<Menu>();
    const Task<> hidden = frame.Hide<Menu>(Transition::None);
    EXPECT_TRUE(hidden.IsDone());
    // Hiding the panel cancels the showing that was still under way.
    EXPECT_TRUE(slow.IsCancelled());
    EXPECT_EQ(menu.State(), ViewState::Closed);
    EXPECT_TRUE(frame.ShowPanel<Menu>(model, Transition::None).IsDone());
    EXPECT_EQ(text, "+s +m -m +m ");
    EXPECT_TRUE(menu.TakesTouches());
    EXPECT_FALSE(frame.Find<Shop>()->TakesTouches());

    {
        // The block lasts as long as this object. The step below takes Shop past the end of its
        // fade, yet the frame stays blocked until the scope ends.
        const Subscription block = frame.BlockInteraction();
        EXPECT_FALSE(menu.TakesTouches());
        application.Step(1.1);
        EXPECT_FALSE(frame.IsInteractable.Value());
    }
    EXPECT_TRUE(frame.IsInteractable.Value());
    EXPECT_TRUE(shop.IsDone());
}

TEST_F(UIFrameTest, NothingLocksItForEver)
{
    class Hang : public Transition
    {
    public:
        // Nobody completes the source, so this task never ends by itself.
        Task<> Animate() override { return never.GetTask(); }

    private:
        CompletionSource<> never;
    };

    class Break : public Transition
    {
    public:
        // Without co_await or co_return this is a plain function: it throws out of the call itself
        // instead of returning a failed task.
        Task<> Animate() override { throw InvalidOperationError("No light."); }
    };

    LogCapture log;
    frame.Find<Shop>()->ShowTransition = frame.Find<Shop>()->Object().Add<Hang>();
    frame.Find<Hangar>()->ShowTransition = frame.Find<Hangar>()->Object().Add<Break>();
    const Task<> shop = Show<Shop>("s"), hangar = Show<Hangar>("h");
    // Six seconds pass the limit of five. Hangar waits behind Shop, so its turn comes only after
    // the hanging transition was ended. Both count as shown and not as cancelled or failed.
    for (int i = 0; i < 6; i++)
        application.Step(1);
    EXPECT_TRUE(shop.IsDone() && !shop.IsCancelled());
    EXPECT_TRUE(hangar.IsDone() && !hangar.IsFailed());
    EXPECT_TRUE(log.Contains("A transition of Shop takes longer than 5 seconds and was ended."));
    EXPECT_TRUE(log.Contains("No light."));

    // A view that goes away in the middle takes its operation with it.
    FadeIn<Start>();
    const Task<> start = Show<Start>("a");
    // Holds on to the view, which the frame no longer knows after Unregister.
    const Ref<Start> view = *frame.Find<Start>();
    frame.Unregister(*view);
    EXPECT_TRUE(start.IsCancelled());
    EXPECT_EQ(Describe(), "Shop Hangar! ");
    EXPECT_THROW((void)frame.Show<Start>(), InvalidOperationError);
    EXPECT_THROW(AddView<Shop>(), InvalidOperationError);

    // Copied beforehand, since the frame can't be asked once it is destroyed.
    const Token lifetime = frame.Lifetime();
    Destroy(frame.Object());
    application.Step(1);
    EXPECT_TRUE(lifetime.IsCancelled());
}

TEST_F(UIFrameTest, AListenerThatFailsLocksNothing)
{
    LogCapture log;
    // Throws at each change, also at the two from the block below, which is dropped in the same
    // statement that takes it.
    const Subscription bad = frame.IsInteractable.Subscribe([] { throw InvalidOperationError("No lamp."); });
    const Task<> shop = Show<Shop>("s"), hangar = Show<Hangar>("h");
    EXPECT_TRUE(shop.IsDone() && hangar.IsDone());
    (void)frame.BlockInteraction();
    EXPECT_EQ(Describe(), "Shop Hangar! ");
    EXPECT_TRUE(log.Contains("No lamp."));
}

TEST_F(UIFrameTest, NoTouchFallsThroughToWhatLiesBelow)
{
    SceneObject& battle = Scenes::Current().Active().Create("Battle");
    battle.Add<RectTransform>();
    // Puts the battle below the views of the frame.
    battle.Add<Canvas>().SortingOrder = -1;
    battle.Add<InputReceiver>();
    int clicks = 0;
    const Subscription clicked = battle.Add<Button>().Clicked.Subscribe([&] { clicks++; });
    battle.Add<Image>();
    // Sends a finger down and up near the corner, with a step after each, and returns the clicks
    // since the last tap. The counter goes back to zero, so taps don't add up.
    const auto tap = [&] {
        for (const TouchEvent::Kind what : {TouchEvent::Kind::Down, TouchEvent::Kind::Up})
        {
            application.Send(TouchEvent{what, 0, 5, 5});
            application.Step(0.01);
        }
        return std::exchange(clicks, 0);
    };
    // Proves that a tap gets through when nothing is shown; otherwise the zeros below would say
    // nothing.
    EXPECT_EQ(tap(), 1);

    (void)Show<Ask>("a"); // it is small: the finger lands beside it
    EXPECT_EQ(tap(), 0);
    (void)frame.Close();
    EXPECT_EQ(tap(), 1);

    FadeIn<Shop>(); // it fills the screen, but takes no touches while it comes
    frame.Find<Shop>()->Element().SetPlace(RectPlace::All);
    frame.Find<Shop>()->Object().Add<Image>();
    (void)Show<Shop>("s");
    // A tenth of a second into a fade of one second, so Shop is still coming.
    application.Step(0.1);
    EXPECT_EQ(tap(), 0);
}

TEST_F(UIFrameTest, AViewThatWasDestroyedIsPassedOver)
{
    (void)Show<Start>("a");
    (void)Show<Shop>("b");
    (void)Show<Ask>("c");
    Destroy(frame.Find<Shop>()->Object());
    application.Step(0.1);
    const Task<> warned = Show<Warn>("d");
    EXPECT_TRUE(warned.IsDone() && !warned.IsFailed());
    EXPECT_EQ(frame.Current(), frame.Find<Warn>());
    (void)frame.Close();
    (void)frame.Close();
    // The two calls close Warn and Ask. The destroyed Shop between Ask and Start needs no call of
    // its own.
    EXPECT_EQ(Describe(), "Start! ");
}

TEST_F(UIFrameTest, AViewModelThatFailsKeepsNoWindowAway)
{
    class Broken : public Model
    {
    protected:
        void OnEnabled() override { throw InvalidOperationError("No goods."); }

        // Called when Hangar covers Shop. The error is logged like the one from OnEnabled, and
        // Hangar is shown all the same.
        void OnDisabled() override { throw InvalidOperationError("No way out."); }
    };

    LogCapture log;
    (void)frame.Show<Shop>(std::make_shared<Broken>());
    EXPECT_EQ(Describe(), "Shop! ");
    (void)Show<Hangar>("h");
    EXPECT_EQ(Describe(), "Shop Hangar! ");
    EXPECT_TRUE(log.Contains("No goods."));
    EXPECT_TRUE(log.Contains("No way out."));
}

} // namespace
