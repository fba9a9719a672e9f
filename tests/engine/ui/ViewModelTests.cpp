/*
 * A screen writes down what happens to it, and the test compares that story with the expected one.
 * Enabling is counted: the second Enable needs a second Disable before the screen goes off, and a
 * surplus Disable changes nothing.
 */
#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/ui/binding/ViewModel.h"

#include <gtest/gtest.h>
#include <string>

using namespace Engine;

namespace
{

class Screen : public ViewModel
{
public:
    Command<> Close;
    std::string Story;

protected:
    void OnEnabled() override
    {
        Story += "on ";
        WhileEnabled(Close.Subscribe([this] { Story += "close "; }));
        Forget(Work(Activity()));
    }

    void OnDisabled() override
    {
        // By now the subscription has ended and the work has stopped, so this adds no second
        // "close " to the story.
        Close.Execute();
        Story += "off ";
    }

private:
    Task<> Work(Token token)
    {
        const bool isOver = co_await UnlessCancelled(Abandonable(work.GetTask(), token));
        Story += isOver ? "done " : "stopped ";
    }

    CompletionSource<> work;
};

TEST(ViewModel, FirstAndLastCallsCountAndWhatBelongsToThemEndsByItself)
{
    const auto screen = std::make_shared<Screen>();
    screen->Disable();
    screen->Enable();
    screen->Enable();
    screen->Disable();
    screen->Close.Execute();
    screen->Disable();
    screen->Disable();
    screen->Enable();
    EXPECT_EQ(screen->Story, "on close stopped off on ");
    screen->Disable();
}

} // namespace
