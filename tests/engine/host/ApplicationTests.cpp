#include "engine/host/Application.h"

#include <gtest/gtest.h>
#include <string>

using namespace Engine;

namespace
{

TEST(Application, SharedObjectsGoNewestFirst)
{
    static std::string story;
    story.clear();

    struct Ground
    {
        ~Ground() { story += "ground "; }
    };

    struct Physics
    {
        Ground& ground = Application::Current().Shared<Ground>();

        ~Physics() { story += "physics "; }
    };

    for (int run = 0; run < 2; run++)
    {
        Application application;
        EXPECT_EQ(&application.Shared<Physics>().ground, &application.Shared<Ground>());
    }
    EXPECT_EQ(story, "physics ground physics ground ");
}

TEST(Application, TheFirstLayerThatKeepsAWindowEventIsTheLastToHearOfIt)
{
    Application application;
    std::string story;
    const auto hear = [&](const char* name, bool keepsText) {
        return [&story, name, keepsText](const WindowEvent& event) {
            story += name;
            return keepsText && std::holds_alternative<TextEvent>(event);
        };
    };
    const Subscription game = application.OnWindowEvent(WindowLayer::Game, hear("game ", true));
    const Subscription panel = application.OnWindowEvent(WindowLayer::DebugPanel, hear("panel ", true));
    const Subscription dialogs = application.OnWindowEvent(WindowLayer::Dialogs, hear("dialogs ", false));

    application.Send(TextEvent{"a"});
    application.Send(KeyEvent{"A"});
    EXPECT_EQ(story, "");
    application.Step(0.1);
    EXPECT_EQ(story, "dialogs panel dialogs panel game ");
}

} // namespace
