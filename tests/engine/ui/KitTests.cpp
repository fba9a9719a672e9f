/*
 * Sets up a canvas with the kit's types and asset folders and checks input lines, authored
 * motions, sprites, images and labels as a player or a view model would meet them. Window events
 * go into the application, a frame is stepped, and the outcome is read from the view model, the
 * components or the captured log. The fixture's view model is the shared state: an input line made
 * from a template shows its name and reports edits back to it. Setters and subscriptions act at
 * once, while touches, keys and motions are checked after a frame.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/render/RenderTypes.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/TweenAnimation.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "engine/ui/text/LocalizedLabel.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

// Name is what the input line shows and writes to, NameChanged receives its edits. Both are listed
// in the description as well, because Boost.Describe knows only the members named there.
class Profile : public ViewModel
{
public:
    Observable<std::string> Name{"Ada"};
    Command<std::string> NameChanged;
    BOOST_DESCRIBE_CLASS(Profile, (ViewModel), (Name, NameChanged), (), ())
};

/// The real kit, on a screen of 1000 × 1000 units and pixels.
class KitTest : public testing::Test
{
protected:
    // The types are registered in the body, after assets was built with a reference to the
    // registry but before a test loads its first template. Profile has to be among them too, as it
    // is a view model of these tests and not of the engine.
    KitTest()
    {
        RegisterDataTypes(types);
        RegisterSceneTypes(types);
        RegisterRenderTypes(types);
        RegisterUiTypes(types);
        types.Add<Profile>();
        AddUiNames(assets);
        Pointers::Current();
        root.Add<RectTransform>();
        root.Add<Canvas>().ReferenceSize = {1000, 1000};
        root.Add<InputReceiver>();
        root.Add<ViewModelComponent>().SetViewModel(profile);
    }

    SceneObject& Make(const char* path) { return *Instantiate(assets.Load<SceneObject>(path), {.Parent = &root}); }

    // Sends the events before a single step, so everything in one list falls into the same frame.
    // Call it once per event where time has to pass between them.
    void Frame(std::initializer_list<WindowEvent> events = {}, double seconds = 0.02)
    {
        for (const WindowEvent& event : events)
            application.Send(event);
        application.Step(seconds);
    }

    // Gives every key a frame of its own. The prefix is cut off by its length, 5 characters for
    // "Ctrl+" and 6 for "Shift+", so "Ctrl+V" becomes the key "V" with Control held. Only one
    // prefix is understood: "Ctrl+Shift+V" would send a key named "Shift+V".
    void Type(std::initializer_list<const char*> keys)
    {
        for (const std::string key : keys)
            if (key.starts_with("Ctrl+"))
                Frame({KeyEvent{.Key = key.substr(5), .Control = true}});
            else if (key.starts_with("Shift+"))
                Frame({KeyEvent{.Key = key.substr(6), .Shift = true}});
            else
                Frame({KeyEvent{.Key = key}});
    }

    // The order of these members matters, as they are initialised from top to bottom: assets needs
    // the types, and root is created in the current scene only once the application exists.
    TypeRegistry types;
    Application application{{{"size", "1000x1000"}}};
    Assets assets{types, {"assets", "tests/engine/ui/Kit"}};
    std::shared_ptr<Profile> profile = std::make_shared<Profile>();
    SceneObject& root = Scenes::Current().Active().Create("Canvas");
};

TEST_F(KitTest, TypesANameIntoAnInputLine)
{
    std::vector<std::string> edits;
    // The subscription is kept in a variable for the length of the test. It is declared after the
    // list it writes to, so it is gone before that list is.
    const Subscription subscription =
        profile->NameChanged.Subscribe([&](const std::string& name) { edits.push_back(name); });
    SceneObject& line = Make("NameLine");
    InputField& field = *line.Get<InputField>();
    Frame({TextEvent{"nobody listens"}});
    EXPECT_EQ(field.Content(), "Ada");

    Frame({TouchEvent{TouchEvent::Kind::Down, 0, 780, 500}});
    Frame({TouchEvent{TouchEvent::Kind::Up, 0, 780, 500}});
    EXPECT_TRUE(field.IsFocused());
    // Two text events in one frame are two edits, and each reports the whole new text. Of the
    // second one only the "!" arrives, since a single line drops the line break and the tab.
    Frame({TextEvent{" Löwe"}, TextEvent{"\n\t!"}});
    EXPECT_EQ(profile->Name.Value(), "Ada Löwe!");
    EXPECT_EQ(edits, (std::vector<std::string>{"Ada Löwe", "Ada Löwe!"}));

    struct Case
    {
        std::initializer_list<const char*> Keys;
        const char* Name;
    };

    // Each case goes on with the text, caret and clipboard the one before has left, so their order
    // is fixed. The second cuts "we" out of "da Lwe", and the third pastes it twice in front of
    // "da L". The fourth copies those eight characters and pastes them at the end, where only the
    // first two still fit.
    const Case cases[] = {
        {{"Backspace", "Left", "Left", "Backspace"}, "Ada Lwe"}, // the ö in one
        {{"Home", "Delete", "End", "Shift+Left", "Shift+Left", "Ctrl+X"}, "da L"},
        {{"Home", "Ctrl+V", "Ctrl+V"}, "weweda L"},
        {{"Ctrl+A", "Ctrl+C", "End", "Ctrl+V"}, "weweda Lwe"}, // ten characters are the limit
    };
    for (const Case& typed : cases)
    {
        Type(typed.Keys);
        EXPECT_EQ(profile->Name.Value(), typed.Name);
    }

    // A change by the view model shows in the field without a frame in between.
    profile->Name.Set("Grace");
    EXPECT_EQ(field.Content(), "Grace");
    Type({"Return"});
    EXPECT_FALSE(field.IsFocused());
    field.Focus();
    // The finger going down outside the line is enough to take the focus away; no lifting is
    // needed.
    Frame({TouchEvent{TouchEvent::Kind::Down, 0, 10, 10}});
    EXPECT_FALSE(field.IsFocused());
}

/// Who is offered another name touches the old one first, once or twice, and not always with a steady finger.
TEST_F(KitTest, AnInputLineStaysSelectedAtTheFirstTouch)
{
    InputField& field = *Make("NameLine").Get<InputField>();
    // Down, move and up take a frame of 0.02 seconds each, so two taps in a row are over within
    // 0.12 seconds. With equal ends the finger is steady. The height is 500 throughout, hence "tap
    // elsewhere" misses the line by its x alone.
    const auto touch = [&](float from, float to) {
        Frame({TouchEvent{TouchEvent::Kind::Down, 0, from, 500}});
        Frame({TouchEvent{TouchEvent::Kind::Moved, 0, to, 500}});
        Frame({TouchEvent{TouchEvent::Kind::Up, 0, to, 500}});
    };

    // The typed "Mia" shows what became of the selection: it replaces the whole name if that is
    // still selected and is appended if the touch has put the caret at the end. A second tap keeps
    // the selection when it follows quickly, but not after the wait of half a second.
    const struct
    {
        std::vector<std::string> Steps;
        const char* Name;
    } cases[] = {{{}, "Mia"},
                 {{"tap"}, "Mia"},
                 {{"slip"}, "Mia"},
                 {{"tap", "tap"}, "Mia"},
                 {{"tap", "wait", "tap"}, "AdaMia"},
                 {{"tap elsewhere", "tap"}, "Mia"},
                 {{"Ctrl+A", "tap"}, "AdaMia"}}; // who has selected it himself wants to be rid of that

    for (const auto& [steps, name] : cases)
    {
        // Puts name, focus and selection back, because the cases share one field.
        profile->Name.Set("Ada");
        field.Focus();
        field.SelectAll();
        for (const std::string& step : steps)
        {
            if (step == "tap") touch(780, 780);
            if (step == "slip") touch(780, 720);
            if (step == "tap elsewhere") touch(10, 10);
            if (step == "wait") Frame({}, 0.5);
            if (step == "Ctrl+A") Type({"Ctrl+A"});
        }
        Frame({TextEvent{"Mia"}});
        EXPECT_EQ(profile->Name.Value(), name) << testing::PrintToString(steps);
    }
}

TEST_F(KitTest, AnInputLineShowsWhatTheViewModelMakesOfAnEdit)
{
    // The handler sets the same observable that is just notifying it. That ends after one round:
    // "Ada!" becomes "Ada", and the nested call finds no "!" to remove.
    const Subscription subscription = profile->Name.Subscribe([&](const std::string& name) {
        if (name.ends_with('!')) profile->Name.Set(name.substr(0, name.size() - 1));
    });
    InputField& field = *Make("NameLine").Get<InputField>();
    field.Focus();
    Frame({TextEvent{"!"}});
    EXPECT_EQ(profile->Name.Value(), "Ada");
    EXPECT_EQ(field.Content(), "Ada");
}

TEST_F(KitTest, PlaysAuthoredMotionsAtTheirMoments)
{
    SceneObject& chest = Make("Chest");
    TweenAnimation& animation = *chest.Get<TweenAnimation>();
    const auto lidAlpha = [&] { return chest.GetTransform().Find("Lid")->Get<CanvasGroup>()->Alpha; };
    SceneObject& light = chest.GetTransform().Find("Light")->Object();
    // The times below are multiples of 0.5, which binary fractions hold exactly, so exact
    // comparisons work. The chest grows during the first second; the lid is half faded in at 1.5.
    animation.Restart();
    EXPECT_EQ(lidAlpha(), 0); // where its track will begin, though that comes later
    EXPECT_EQ(chest.GetTransform().LocalScale(), Vec3(0));
    Frame({}, 0.5);
    EXPECT_EQ(chest.GetTransform().LocalScale(), Vec3(0.5f));
    EXPECT_FALSE(light.IsActive());
    Frame({}, 0.5);
    EXPECT_EQ(chest.GetTransform().LocalScale(), Vec3(1));
    EXPECT_TRUE(light.IsActive());
    Frame({}, 0.5);
    EXPECT_EQ(lidAlpha(), 0.5f);
    EXPECT_TRUE(animation.IsPlaying());
    // Stopping leaves the values where they are: the lid stays at 0.5 instead of jumping to its
    // beginning or end.
    animation.Stop();
    Frame({}, 0.5);
    EXPECT_EQ(lidAlpha(), 0.5f);

    animation.Restart();
    // Five frames make 2.5 seconds, enough for the lid to arrive at 1 and the animation to end by
    // itself.
    for (int i = 0; i < 5; i++)
        Frame({}, 0.5);
    EXPECT_FALSE(animation.IsPlaying());
    EXPECT_EQ(lidAlpha(), 1);

    // A track that fails is over, too.
    class Broken : public TweenTrack
    {
        Tween Play() override { throw InvalidOperationError("No light."); }
    };

    LogCapture log;
    animation.Tracks = {std::make_shared<Broken>()};
    // The exception does not leave Play: it ends up in the log, and the animation is over without
    // a frame having passed.
    animation.Play();
    EXPECT_TRUE(log.Contains("No light."));
    EXPECT_FALSE(animation.IsPlaying());
}

TEST_F(KitTest, FindsSpritesByTheirNames)
{
    const auto coin = assets.Load<Sprite>("icon:coin");
    EXPECT_EQ(assets.Load<Sprite>("icon:coin"), coin);
    EXPECT_EQ(assets.Load<Sprite>("emoji:1F1E9-1F1EA")->Texture, coin->Texture); // controls draw together
    // A name that leads nowhere still gives a sprite with a width, so callers need no null check.
    // The substitute is kept under that name: loading it again returns the same object and adds no
    // second log entry.
    for (const char* missing : {"icon:nosuchthing", "emoji:1F60Z", "emoji:", "Pictures/Nothing"})
    {
        LogCapture log;
        const auto loud = assets.Load<Sprite>(missing);
        EXPECT_GT(loud->Size.x, 0);
        EXPECT_EQ(assets.Load<Sprite>(missing), loud);
        EXPECT_EQ(log.Entries().size(), 1u) << missing;
    }
}

TEST_F(KitTest, AnImageNoticesAnotherSprite)
{
    Image& image = Scenes::Current().Active().Create("Image", root).Add<Image>();
    EXPECT_FALSE(image.Refresh().Texture);
    for (const char* name : {"icon:coin", "emoji:1F600"})
    {
        // The sprite is a plain field, so the change is found by Refresh. It raises the edition by
        // one, and a second Refresh with the same sprite leaves it alone. The first round starts
        // without a sprite, the second replaces one.
        const int edition = image.Edition();
        image.Sprite = assets.Load<Sprite>(name);
        EXPECT_TRUE(image.Refresh().Texture);
        EXPECT_NE(image.Edition(), edition) << name;
        image.Refresh();
        EXPECT_EQ(image.Edition(), edition + 1) << name;
    }
}

TEST_F(KitTest, ASpriteKeepsItsAspectInsideItsElementOrCoversIt)
{
    SceneObject& object = Scenes::Current().Active().Create("Image", root);
    object.Add<RectTransform>().SetSize({300, 100});
    Image& image = object.Add<Image>();
    image.Sprite = std::make_shared<Sprite>("Square", std::make_shared<Texture2D>("Square", 8, 8));
    // Sets both fields on every call, so no result depends on the one before. A square of 8 in 300
    // × 100 is scaled by the smaller factor, 12.5, to fit inside, and by the larger, 37.5, to
    // cover, which makes it 300 high and taller than its element.
    const auto size = [&](bool keepsAspect, bool covers) {
        image.KeepAspect = keepsAspect;
        image.Covers = covers;
        return image.PictureRect().Size();
    };
    EXPECT_EQ(size(false, false), Vec2(300, 100));
    EXPECT_EQ(size(true, false), Vec2(100, 100));
    EXPECT_EQ(size(false, true), Vec2(300, 300));
}

TEST_F(KitTest, ALabelChangesItsTextPieceByPiece)
{
    Localization localization(std::vector<Locale>{{"en", "English"}, {"de", "Deutsch"}});
    localization.AddTable("en", "Shop", {{"Owned", "{count} owned"}, {"Left", "{count} left"}});
    localization.AddTable("de", "Shop", {{"Owned", "{count} im Besitz"}, {"Left", "noch {count}"}});
    SceneObject& object = root.GetScene().Create("Label", root);
    object.Add<RectTransform>();
    LocalizedLabel& label = object.Add<LocalizedLabel>();
    std::vector<std::string> texts;
    const Subscription subscription =
        label.TextChanged.Subscribe([&](const std::string& text) { texts.push_back(text); });
    // Every change gives exactly one new text. SetVariable keeps the string and swaps the number,
    // and Select translates the current string with the number it has, so 5 survives the change of
    // language.
    label.SetString(LocalizedString("@Shop/Owned").With("count", 2));
    label.SetString(LocalizedString("@Shop/Left").With("count", 2));
    label.SetVariable("count", 5);
    localization.Select("de");
    EXPECT_EQ(texts, (std::vector<std::string>{"2 owned", "2 left", "5 left", "noch 5"}));
    // The test never adds a Text itself; it is there through the label.
    EXPECT_EQ(object.Get<Text>()->Content.ToText(), "noch 5");
}

} // namespace
