/*
 * Checks how bindings written as text carry values, commands and events from view models to a
 * component. The fixture puts a Hud on the root object; a Listener below it is bound while
 * inactive, then activated, and appends what it hears to Story. The tests change the view models
 * and compare Story, so an extra, missing or misplaced notification fails them. Operators work
 * between source and listener, either named in the text or added as components.
 */
#include "engine/core/Log.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/binding/Binder.h"
#include "engine/ui/binding/Operators.h"
#include "engine/ui/binding/ViewModelComponent.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace Engine;

namespace Sample
{

enum class Rank
{
    Private,
    General
};

BOOST_DESCRIBE_ENUM(Rank, Private, General)

class Status : public ViewModel
{
public:
    explicit Status(int health = 0) : Health(health) {}

    Observable<int> Health;
    BOOST_DESCRIBE_CLASS(Status, (ViewModel), (Health), (), ())
};

class Hud : public ViewModel
{
public:
    Observable<std::shared_ptr<Status>> Player;
    Observable<int> Count{3};
    Observable<float> Share{0.5f};
    Observable<bool> IsReady{true};
    Observable<Sample::Rank> Rank{Sample::Rank::General};
    Command<> Close;
    Command<std::string> Say;
    ObservableEvent<> Shown;
    // A name in a binding text can be matched with a member because it is listed here; C++ keeps
    // no such list by itself.
    BOOST_DESCRIBE_CLASS(Hud, (ViewModel), (Player, Count, Share, IsReady, Rank, Close, Say, Shown), (), ())
};

class Doubled : public Operator<int, int>
{
    int Convert(const int& value) override { return 2 * value; }
};

class IsEven : public Operator<int, bool>
{
    bool Convert(const int& value) override { return value % 2 == 0; }
};

class RankToSharePercents : public MapOperator<Rank, int>
{};

class SayHello : public CommandWithOperator<std::string>
{};

/// Writes down what it hears.
class Listener : public Binder
{
public:
    VariableSlot<std::string> Text;
    VariableSlot<int> Number;
    EventSlot<> Event;
    CommandSlot<std::string> Say;
    std::string Story;

protected:
    // Slots left unbound are skipped, so Story holds entries of the bound ones alone. Text has a
    // second handler for a missing value and writes none; Number has no such handler, so a lost
    // source leaves no trace there. Say hears whether the command can be executed, not its
    // execution.
    void DeclareBindings() override
    {
        if (Text.IsBound())
            On(Text, [this](const std::string& text) { Story += text + "|"; }, [this] { Story += "none|"; });
        if (Number.IsBound()) On(Number, [this](int number) { Story += std::to_string(number) + "|"; });
        if (Event.IsBound()) On(Event, [this] { Story += "raised|"; });
        if (Say.IsBound()) On(Say, [this](bool can) { Story += can ? "can|" : "can't|"; });
    }
};

} // namespace Sample

using namespace Sample;

namespace
{

class BindingTest : public testing::Test
{
protected:
    BindingTest()
    {
        types.Add<Status>();
        types.Add<Hud>();
        types.Add<Doubled>();
        types.Add<IsEven>();
        holder.SetViewModel(hud);
    }

    // DeclareBindings asks whether the slots are bound, so bind has to run before the listener
    // starts. That is why the object stays inactive until then.
    Listener& Add(SceneObject& parent, const std::function<void(Listener&)>& bind)
    {
        SceneObject& object = parent.GetScene().Create("Listener", parent);
        object.SetActive(false);
        Listener& listener = object.Add<Listener>();
        bind(listener);
        object.SetActive(true);
        return listener;
    }

    Listener& AddText(std::string text)
    {
        return Add(root, [&](Listener& listener) { listener.Text.Bind(text); });
    }

    // Declared before root, whose initializer already asks for the current scenes; members are
    // built in this order and destroyed in reverse.
    Application application;
    TypeRegistry types;
    SceneObject& root = Scenes::Current().Active().Create("Root");
    ViewModelComponent& holder = root.Add<ViewModelComponent>();
    std::shared_ptr<Hud> hud = std::make_shared<Hud>();
};

TEST_F(BindingTest, TextsOfBindings)
{
    struct Case
    {
        std::string Text, Shown;
    };

    // Operators run from left to right: 3 becomes 6, then 12. A number in braces stays as it is,
    // doubled braces turn into single ones, and a path through the empty Player has no value.
    const Case cases[] = {
        {"{Count}", "3"},
        {"{Count} of {Share}{!IsReady}", "3 of 0.5False"},
        {"{Rank}", "General"},
        {"{Count | Doubled | Doubled}", "12"},
        {"{Count|Doubled|IsEven}", "True"},
        {"{0} and {Count}, {{so}}", "{0} and 3, {so}"},
        {"{Player.Health}", "none"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(AddText(test.Text).Story, test.Shown + "|") << test.Text;
}

TEST_F(BindingTest, PathsFollowReplacedViewModels)
{
    Listener& health = AddText("{Player.Health}");
    const auto first = std::make_shared<Status>(1), second = std::make_shared<Status>(2);
    hud->Player.Set(first);
    first->Health.Set(5);
    hud->Player.Set(second);
    // The path has left first by now, so 6 isn't heard here; it comes later, when first is reached
    // through the other Hud.
    first->Health.Set(6);
    hud->Player.Clear();
    EXPECT_EQ(health.Story, "none|1|5|2|none|");

    health.Story.clear();
    const auto other = std::make_shared<Hud>();
    other->Player.Set(first);
    holder.SetViewModel(other);
    hud->Player.Set(second);
    EXPECT_EQ(health.Story, "6|");

    // Nothing is heard while it is disabled, and the present value comes at once afterwards.
    health.SetEnabled(false);
    first->Health.Set(7);
    first->Health.Set(8);
    health.SetEnabled(true);
    EXPECT_EQ(health.Story, "6|8|");
}

TEST_F(BindingTest, TheNearestSourceThatKnowsTheNameAnswers)
{
    SceneObject& inner = root.GetScene().Create("Inner", root);
    inner.Add<ViewModelComponent>().SetViewModel(std::make_shared<Status>(9));
    const auto bind = [](const char* text) { return [text](Listener& listener) { listener.Text.Bind(text); }; };
    EXPECT_EQ(Add(inner, bind("{Health}")).Story, "9|");
    // Status has no Count, so the search goes on to the Hud of the root.
    EXPECT_EQ(Add(inner, bind("{Count}")).Story, "3|");

    Doubled& twice = inner.Add<Doubled>();
    twice.Input.Bind("{Health}");
    twice.Result = "Twice";
    // Input and Result were set after the component was added to an active object; switching it
    // off and on makes it start with them.
    twice.SetEnabled(false);
    twice.SetEnabled(true);
    Listener& listener = Add(inner, bind("{Twice}"));
    EXPECT_EQ(listener.Story, "18|");
    inner.Get<ViewModelComponent>()->SetViewModel(std::make_shared<Status>(4));
    EXPECT_EQ(listener.Story, "18|8|");
}

TEST_F(BindingTest, CommandsAndEvents)
{
    hud->Say.CanExecute().Set(false);
    std::string said;
    // The handler gives up both references to the Hud that the test holds while the command runs.
    // Its closure must survive that, as it uses said once more.
    const Subscription subscription = hud->Say.Subscribe([&](const std::string& text) {
        said += text;
        holder.SetViewModel(nullptr); // the view model outlives its own command
        hud.reset();
        said += "!";
    });
    Listener& listener = Add(root, [](Listener& listener) {
        // 0.5 arrives in the int slot as 0.
        listener.Number.Bind("{Share}");
        listener.Event.Bind("{Close}");
        listener.Say.Bind("{Say}");
    });
    hud->Close.Execute();
    listener.Number.Set(7); // a number of another type isn't written back
    EXPECT_EQ(hud->Share.Value(), 0.5f);
    listener.Say.Execute("no");
    hud->Say.CanExecute().Set(true);
    listener.Say.Execute("yes");
    EXPECT_EQ(said, "yes!");
    // The last can't comes from the handler, which took the view model away.
    EXPECT_EQ(listener.Story, "0|can't|raised|can|can't|");
}

TEST_F(BindingTest, ReadyMadeOperators)
{
    types.Add<RankToSharePercents>();
    types.Add<SayHello>();
    RankToSharePercents& map = root.Add<RankToSharePercents>();
    // Private has no entry, so it gives 0 below.
    map.Table = {{Rank::General, 80}};
    map.Input.Bind("{Rank}");
    SayHello& hello = root.Add<SayHello>();
    hello.Result = "Hello";
    hello.Command.Bind("{Say}");
    hello.Argument = "hello";
    for (Component* component : std::initializer_list<Component*>{&map, &hello})
    {
        component->SetEnabled(false);
        component->SetEnabled(true);
    }

    EXPECT_EQ(AddText("{Result}").Story, "80|");
    hud->Rank.Set(Rank::Private);
    EXPECT_EQ(AddText("{Result}").Story, "0|");

    std::string said;
    const Subscription subscription = hud->Say.Subscribe([&](const std::string& text) { said += text; });
    const auto command = std::dynamic_pointer_cast<AnyEvent>(hello.Find("Hello").Target);
    // Nothing is passed, yet the subscriber receives the Argument of hello.
    command->Raise(nullptr);
    hud->Say.CanExecute().Set(false);
    command->Raise(nullptr);
    EXPECT_EQ(said, "hello");
}

TEST_F(BindingTest, AFaultIsLoggedOnceAndLeavesTheRest)
{
    LogCapture log;
    Listener& wrong = AddText("{Cuont}");
    // The unknown operator is left out and Rank arrives as its number, 1 for General; the new Hud
    // brings it again.
    Listener& unfit = Add(root, [](Listener& listener) { listener.Number.Bind("{Rank | Nothing}"); });
    Listener& right = AddText("{Count}");
    hud->Count.Set(4);
    holder.SetViewModel(std::make_shared<Hud>());
    EXPECT_EQ(wrong.Story, "none|");
    EXPECT_EQ(unfit.Story, "1|1|");
    EXPECT_EQ(right.Story, "3|4|3|");
    std::string entries;
    for (const LogEntry& entry : log.Entries())
        entries += entry.Text + "\n";
    // The new Hud lacks Cuont as well, but neither fault is logged a second time.
    EXPECT_EQ(entries, "There is no member Cuont in Hud.\nThere is no operator Nothing.\n");
}

} // namespace
