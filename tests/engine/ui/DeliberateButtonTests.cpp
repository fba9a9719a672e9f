#include "engine/async/Combine.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/FadeTransition.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/UIFrame.h"
#include "engine/ui/UiTypes.h"

#include <deque>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

/// Taps again and again where both windows have their button. That of the shop is deliberate.
struct Habit
{
    double Frame;        // seconds
    double Pause;        // from one touch to the next
    double Touch = 0.05; // how long each lasts
    int Misses = 0;      // so many of four touches land beside the button, and the first one is among them
    bool Rests = false;  // another finger lies on the screen all the time
    bool Strays = false; // every second touch lands on a picture, far from the button
    bool Stalls = false; // a frame in a hundred lasts 0.3 s
};

class Hall : public Window<ViewModel>
{};

class Shop : public Window<ViewModel>
{};

class ShopVisit
{
public:
    explicit ShopVisit(const Habit& habit) : habit(habit)
    {
        RegisterUiTypes(types);
        Pointers::Current();
        enter = &AddWindow<Hall>();
        pay = &AddWindow<Shop>();
        pay->Deliberate = true;
        Forget(frame.Show<Hall>());
        if (habit.Rests) application.Send(TouchEvent{TouchEvent::Kind::Down, 2, 20, 500});
        Play(2);
    }

    void OpenShop() { Forget(frame.Show<Shop>()); }

    /// Begins to tap so many seconds after the shop has begun to come.
    void TapInShop(double seconds, int count = 1000)
    {
        OpenShop();
        while (!pay->IsActive())
            Play(habit.Frame);
        Play(seconds);
        Tap(count);
    }

    /// By a click on that place, where the shop has nothing.
    void EnterAt(float x)
    {
        enter->Element().SetOffset({x - 500, 0});
        const Subscription entered = enter->Clicked.Subscribe([&] { OpenShop(); });
        for (const auto what : {TouchEvent::Kind::Down, TouchEvent::Kind::Up})
        {
            application.Send(TouchEvent{what, 0, x, 500});
            Play(0.1);
        }
    }

    void LiftRestingFinger() { application.Send(TouchEvent{TouchEvent::Kind::Up, 2, 20, 500}); }

    void Tap(int count = 1000)
    {
        taps = count;
        tapped = 0;
        firstTap = Now();
    }

    void Play(double seconds)
    {
        for (const double end = Now() + seconds; Now() < end - 1e-6;)
        {
            SendTouches();
            application.Step(habit.Stalls && ++frames % 100 == 0 ? 0.3 : habit.Frame);
        }
    }

    /// After how many seconds he has paid; 4 when he hasn't.
    double WaitForPayment()
    {
        bool hasPaid = false;
        const Subscription payment = pay->Clicked.Subscribe([&] { hasPaid = true; });
        const double start = Now();
        while (!hasPaid && Now() < start + 4)
            Play(habit.Frame);
        return Now() - start;
    }

    Button *enter = nullptr, *pay = nullptr;

private:
    static double Now() { return Clock::Current().UnscaledNow(); }

    template <class T>
    Button& AddWindow()
    {
        SceneObject& window = Scenes::Current().Active().Create("Window");
        window.Add<RectTransform>();
        window.Add<FadeTransition>();
        frame.Register(window.Add<T>());
        window.Get<RectTransform>()->SetPlace(RectPlace::All);
        window.Add<Image>();
        SceneObject& picture = window.GetScene().Create("Picture", window);
        picture.Add<RectTransform>().SetSize({100, 100});
        picture.Get<RectTransform>()->SetOffset({-400, 0});
        picture.Add<Image>();
        SceneObject& button = window.GetScene().Create("Button", window);
        button.Add<RectTransform>().SetSize({200, 100});
        button.Add<Image>();
        return button.Add<Button>();
    }

    void SendTouches()
    {
        for (; tapped < taps && firstTap + tapped * habit.Pause <= Now() + 1e-6; tapped++)
        {
            const float x = habit.Strays && tapped % 2 ? 100 : tapped % 4 < habit.Misses ? 610 : 590;
            application.Send(TouchEvent{TouchEvent::Kind::Down, tapped % 2, x, 500});
            const double end = firstTap + tapped * habit.Pause + habit.Touch;
            lifts.push_back({end, {TouchEvent::Kind::Up, tapped % 2, x, 500}});
        }
        for (; !lifts.empty() && lifts.front().first <= Now() + 1e-6; lifts.pop_front())
            application.Send(lifts.front().second);
    }

    Habit habit;
    int taps = 0, tapped = 0, frames = 0;
    double firstTap = 0;
    std::deque<std::pair<double, TouchEvent>> lifts;
    Application application{{{"size", "1000x1000"}}};
    TypeRegistry types;
    UIFrame& frame = []() -> UIFrame& {
        SceneObject& object = Scenes::Current().Active().Create("Frame");
        object.Add<RectTransform>();
        return object.Add<UIFrame>();
    }();
};

constexpr double Frames[] = {1 / 120.0, 1 / 60.0, 1 / 12.0};

/// All those who don't look.
void ForEachThumb(const std::function<void(const Habit& habit)>& test, double slowest = 0.55)
{
    for (const double frame : Frames)
        for (const double pause : {0.15, 0.2, 0.3, 0.45, slowest})
            for (const Habit& habit :
                 {Habit{frame, pause}, Habit{frame, pause, 0.3}, Habit{frame, pause, 1.2 * pause}, // two thumbs in turn
                  Habit{frame, pause, 0.05, 1}, Habit{frame, pause, 0.05, 0, true}})
            {
                SCOPED_TRACE(testing::Message() << "touches of " << habit.Touch << " s every " << pause
                                                << " s, frames of " << frame << (habit.Misses > 0 ? ", scattered" : "")
                                                << (habit.Rests ? ", beside a resting one" : ""));
                test(habit);
            }
}

/// Two quick taps may still be meant for the window before.
TEST(DeliberateButton, IsForWhoeverTapsNothingElseAndGoesOn)
{
    ForEachThumb([](const Habit& habit) {
        for (const double first : {0.05, 0.3})
        {
            SCOPED_TRACE(first);
            {
                ShopVisit visit(habit);
                visit.TapInShop(first);
                EXPECT_LE(visit.WaitForPayment(), std::max(1.0, 2 * habit.Pause) + habit.Touch + 3 * habit.Frame);
            }
            if (habit.Misses > 0) continue;
            ShopVisit visit(habit);
            visit.TapInShop(first, 2);
            EXPECT_GE(visit.WaitForPayment(), 4);
        }
    });
}

/// A thumb that lay on the screen, to drive, when the window came.
TEST(DeliberateButton, IsForWhoeverHasRestedBefore)
{
    ForEachThumb([](Habit habit) {
        habit.Rests = true;
        ShopVisit visit(habit);
        visit.OpenShop();
        visit.Play(0.3);
        visit.LiftRestingFinger();
        visit.Play(0.2);
        visit.Tap();
        EXPECT_LT(visit.WaitForPayment(), 2);
    });
}

/// But not for a finger that only scatters.
TEST(DeliberateButton, IsForWhoeverHasJustClickedElsewhere)
{
    ForEachThumb([](const Habit& habit) {
        ShopVisit visit(habit);
        visit.EnterAt(200);
        visit.Tap();
        EXPECT_LT(visit.WaitForPayment(), 2.5);
    });
    ForEachThumb([](Habit habit) {
        for (const int misses : {habit.Misses, 3})
        {
            SCOPED_TRACE(misses);
            habit.Misses = misses;
            ShopVisit visit(habit);
            visit.EnterAt(640);
            visit.Tap();
            EXPECT_GE(visit.WaitForPayment(), 4);
        }
    });
}

/// At the first touch if he could see it before, else at the second.
TEST(DeliberateButton, IsForWhoeverLooksBeforeEachTouch)
{
    for (const double frame : Frames)
        for (const double pause : {0.7, 0.8, 1.0, 1.3, 2.0})
            for (const double touch : {0.05, 0.3})
            {
                SCOPED_TRACE(testing::Message()
                             << "touches of " << touch << " s every " << pause << " s, frames of " << frame);
                ShopVisit visit({frame, pause, touch});
                const Subscription entered = visit.enter->Clicked.Subscribe([&] { visit.OpenShop(); });
                visit.Tap();
                const int touches = pause - touch > 0.98 ? 1 : 2; // it needs some time to come
                EXPECT_LT(visit.WaitForPayment(), touches * pause + touch + 3 * frame);

                // It comes back with another price.
                visit.pay->Interactable = false;
                visit.Play(0.5);
                visit.pay->Interactable = true;
                EXPECT_LT(visit.WaitForPayment(), 2 * pause + touch + 3 * frame);
            }
}

TEST(DeliberateButton, RefusesAFingerThatGoesOnFromAClickUntilItPauses)
{
    const auto test = [](const Habit& habit) {
        ShopVisit visit(habit);
        const Subscription entered = visit.enter->Clicked.Subscribe([&] { visit.OpenShop(); });
        visit.Tap();
        EXPECT_GE(visit.WaitForPayment(), 4);
        visit.Tap(0);
        visit.Play(3);
        visit.Tap();
        EXPECT_LT(visit.WaitForPayment(), 1.5);

        // It comes back with another price.
        visit.pay->Interactable = false;
        visit.Play(0.5);
        visit.pay->Interactable = true;
        EXPECT_GE(visit.WaitForPayment(), 4);
    };
    ForEachThumb(test, 0.6);
    test({.Frame = 1 / 60.0, .Pause = 0.3, .Strays = true});
    for (const double pause : {0.38, 0.45, 0.55})
        test({.Frame = 1 / 60.0, .Pause = pause, .Stalls = true});
}

TEST(DeliberateButton, LetsSuchAFingerSeeAHarmlessOneForASecond)
{
    const auto test = [](const Habit& habit) {
        ShopVisit visit(habit);
        visit.pay->Harmless = true;
        const Subscription entered = visit.enter->Clicked.Subscribe([&] { visit.OpenShop(); });
        visit.Tap();
        const double time = visit.WaitForPayment();
        EXPECT_GE(time, 1);
        EXPECT_LT(time, 3.5);
    };
    ForEachThumb(test, 0.6);
}

} // namespace
