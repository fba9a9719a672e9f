/*
 * Checks how views are made from asset files and how a frame shows, covers and closes them. The
 * fixture registers the types, builds the factory on the application's services and adds a frame
 * to the active scene. Show puts a view into that frame without the factory and returns once it is
 * open. Tests move time on with Step and Finish, so a closing task can be looked at half way.
 */
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTypes.h"
#include "game/hud/ResourceViewFactory.h"
#include "game/hud/ScreenCheck.h"
#include "game/hud/UIConfig.h"
#include "game/hud/UIFrameExtensions.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class Hangar : public Window<ViewModel>
{};

class Notice : public Popup<ViewModel>
{};

class Warning : public Popup<ViewModel>
{};

class Missing : public Window<ViewModel>
{};

/// Has its services before it wakes.
class Witness : public Component
{
public:
    void Construct(Clock& clock) { found = &clock; }

    void OnCreated() override { wokeWithServices = found != nullptr; }

    Clock* found = nullptr;
    // Stays false unless OnCreated runs after Construct, so one flag covers both the waking and
    // its order.
    bool wokeWithServices = false;

    BOOST_DESCRIBE_CLASS(Witness, (Component), (), (), ())
};

class Views : public testing::Test
{
protected:
    Views()
    {
        RegisterDataTypes(types);
        RegisterSceneTypes(types);
        RegisterUiTypes(types);
        types.Add<Hangar>();
        types.Add<Notice>();
        types.Add<Warning>();
        types.Add<Witness>();
    }

    template <class T>
    T& Show()
    {
        SceneObject& object = Scenes::Current().Active().Create("View");
        object.Add<RectTransform>();
        T& view = object.Add<T>();
        frame.Register(view);
        // Register comes before Show, and Finish runs the task to its end, so the caller gets a
        // view that is already open.
        application.Finish(frame.Show(view));
        return view;
    }

    // Members are built in this order: assets takes types, and resources takes the services of
    // application, so those two must stand first. The constructor body registers the types only
    // after all of these exist.
    TypeRegistry types;
    Application application;
    Assets assets{types, {"tests/game/hud/Assets"}};
    ResourceViewFactory resources{"UI", application.Services()};
    IViewFactory& factory = resources;
    UIFrame& frame = []() -> UIFrame& {
        SceneObject& object = Scenes::Current().Active().Create("Frame");
        object.Add<RectTransform>();
        return object.Add<UIFrame>();
    }();
};

TEST_F(Views, AreMadeFromTheFileOfTheirClass)
{
    Notice* notice = factory.Create<Notice>();
    ASSERT_TRUE(notice);
    EXPECT_FALSE(notice->Object().IsActive() || notice->Object().Parent());
    std::vector<Witness*> witnesses;
    // The object is still inactive, so the search has to include inactive ones.
    notice->Object().GetAllInChildren<Witness>(witnesses, Inactive::Include);
    EXPECT_EQ(witnesses.size(), 2u);
    notice->Object().SetActive(true);
    for (const Witness* witness : witnesses)
        EXPECT_TRUE(witness->wokeWithServices);

    // Counted before both failures, so that a half-made object left in the scene would show.
    const std::size_t roots = Scenes::Current().Active().Roots().size();
    EXPECT_FALSE(factory.Create<Missing>());
    EXPECT_THROW(factory.Create<Warning>(), InvalidCastError);
    EXPECT_EQ(Scenes::Current().Active().Roots().size(), roots);
}

TEST_F(Views, OneWithoutAFileSaysSoWhenItIsOpened)
{
    try
    {
        FindOrCreate<Missing>(frame, factory);
        FAIL();
    }
    catch (const InvalidOperationError& error)
    {
        EXPECT_EQ(error.Sentence(), "The view Missing has no file.");
    }
}

TEST_F(Views, TheWindowUnderThePopupsIsTheBase)
{
    EXPECT_EQ(GetBaseWindow(frame), nullptr);
    Hangar& hangar = Show<Hangar>();
    EXPECT_EQ(GetBaseWindow(frame), &hangar);
    Show<Notice>();
    Show<Warning>();
    EXPECT_EQ(GetBaseWindow(frame), &hangar);
}

TEST_F(Views, APopupClosesByItselfOnceItIsOnTop)
{
    Show<Hangar>();
    Notice& notice = Show<Notice>();
    // The second of waiting runs out under the warning: four steps of 0.5 make 2 seconds, yet the
    // notice stays until the warning is hidden.
    const Task<> closing = AutoClosePopupAsync(frame, notice, 1, {});
    Warning& warning = Show<Warning>();
    for (int i = 0; i < 4; i++)
        application.Step(0.5);
    EXPECT_TRUE(notice.IsVisible());
    application.Finish(frame.Hide(warning));
    application.Finish(closing);
    EXPECT_FALSE(notice.IsVisible());

    EXPECT_TRUE(AutoClosePopupAsync(frame, notice, 0, {}).IsDone());
    application.Finish(frame.Show(notice));
    CancellationSource source;
    const Task<> cancelled = AutoClosePopupAsync(frame, notice, 1, source.GetToken());
    source.Cancel();
    // Cancelling ends the task at once, as done and not as cancelled, and leaves the popup open.
    EXPECT_TRUE(cancelled.IsDone() && !cancelled.IsCancelled());
    EXPECT_TRUE(notice.IsVisible());
}

TEST_F(Views, FoldersWithoutTheGamesSettingsCanBeChecked)
{
    Assets folder(types, {});
    KV::AddScreenCheck(folder);
    folder.OnFault = [](const AssetFault& fault) { ADD_FAILURE() << fault.ToText(); };
    folder.CheckAll();
}

TEST(UIConfig, FillsTheLastRowOfTankLists)
{
    // Columns, tanks and expected size: with 3 columns, 4 tanks round up to 6, while 0 columns
    // leave 5 as it is.
    const std::array<int, 3> cases[] = {{3, 0, 0}, {3, 1, 3}, {3, 3, 3}, {3, 4, 6}, {1, 4, 4}, {0, 5, 5}};
    for (const auto& [columns, tanks, size] : cases)
    {
        KV::UIConfig config;
        config.TankListColumns = columns;
        EXPECT_EQ(config.GetTankListSize(tanks), size);
    }
}

} // namespace
