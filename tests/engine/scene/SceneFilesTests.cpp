/*
 * Follows assets through three scene loads: Hill, then Valley, then Hill again. Unloading a scene
 * leaves its assets loaded; the next load lets go of texts that the new scene doesn't need. A text
 * that went is read from its file once a scene needs it again, while the weather keeps the value
 * that code has written to it.
 */
#include "engine/core/Files.h"
#include "engine/data/Assets.h"
#include "engine/data/TextAsset.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

struct Weather : Asset
{
    float Wind = 1;
    BOOST_DESCRIBE_CLASS(Weather, (Asset), (Wind), (), ())
};

class Signpost : public Component
{
public:
    std::vector<std::shared_ptr<TextAsset>> Boards;
    std::shared_ptr<Weather> Forecast;

    BOOST_DESCRIBE_CLASS(Signpost, (Component), (Boards, Forecast), (), ())
};

TEST(SceneFiles, WhatOnlyThePlaceBeforeNeededIsReadAgainWhenItComesBack)
{
    const TemporaryFolder folder;
    const auto write = [&](const char* name, std::string_view text) { WriteFile(folder.Path() / name, text); };
    // Gives no Wind, so the asset starts with the default of 1 and a 9 can only come from the code
    // below.
    write("Weather.json", R"({ "$type": "Weather" })");
    write("Post.json", R"({ "Signpost": { "Boards": ["Hill inn"], "Forecast": "Weather" } })");
    // Hill needs both texts, one through the template and one directly; Valley shares only the
    // road.
    write("Hill.json",
          R"({ "$type": "Scene", "Children": [{ "Template": "Post" }, { "Signpost": { "Boards": ["Road"] } }] })");
    write("Valley.json", R"({ "$type": "Scene", "Children": [{ "Signpost": { "Boards": ["Road"] } }] })");
    write("Hill inn.txt", "Closed");
    write("Road.txt", "To the sea");

    Application application;
    TypeRegistry types;
    RegisterSceneTypes(types);
    types.Add<Weather>();
    types.Add<Signpost>();
    Assets assets(types, {folder.Path()});
    Scenes& scenes = Scenes::Current();
    application.Finish(scenes.LoadAdditive("Hill")->Done());
    // Weak pointers watch without holding. A shared one would keep the text alive, and expired()
    // could not turn true.
    const std::weak_ptr<TextAsset> inn = assets.Load<TextAsset>("Hill inn"), road = assets.Load<TextAsset>("Road");
    assets.Load<Weather>("Weather")->Wind = 9; // as a document does

    application.Finish(scenes.Unload(scenes.Find("Hill")));
    EXPECT_FALSE(inn.expired());
    application.Finish(scenes.LoadAdditive("Valley")->Done());
    EXPECT_TRUE(inn.expired());
    EXPECT_FALSE(road.expired());
    // Valley doesn't name the weather at all, yet its change is still there: a fresh read would
    // give 1.
    EXPECT_EQ(assets.Load<Weather>("Weather")->Wind, 9);

    application.Finish(scenes.LoadAdditive("Hill")->Done());
    const auto* post = scenes.Find("Hill").Roots().at(0)->Get<Signpost>();
    EXPECT_EQ(post->Boards.at(0)->Text, "Closed");
}

} // namespace
