/*
 * Checks a row of buttons of which one at most is selected. The fixture listens to both the
 * selected index and the selected button, and with each notice writes down which buttons are on at
 * that moment. This makes the order of events part of the expected text, since observers may read
 * the row from inside a notice.
 */
#include "game/hud/widgets/SelectableButton.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

class TabViewModel : public SelectableButtonViewModel<TabViewModel>
{};

/// A row of three that notes what its observers hear, and who is on at that moment.
class SelectableButtons : public testing::Test
{
protected:
    SelectableButtons()
    {
        for (int i = 0; i < 3; i++)
            row.Add(std::make_shared<TabViewModel>());
        // Adding a button twice has no effect, so the row stays at three, as the three marks
        // written by On confirm.
        row.Add(row.Group()[1]);
        // The first callback hears a new index, the second hears that there is none any more.
        indexChanged = row.SelectedIndex.Subscribe([this](int index) { heard += fmt::format("{}{} ", index, On()); },
                                                   [this] { heard += "none" + On() + " "; });
        selectedChanged = row.Selected.Subscribe([this] { heard += "button" + On() + " "; },
                                                 [this] { heard += "no button" + On() + " "; });
    }

    std::string On() const
    {
        std::string on = ":";
        for (const auto& button : row.Group())
            on += button->IsSelected.Value() ? 'x' : '-';
        return on;
    }

    std::string Heard() { return std::exchange(heard, ""); }

    SelectableButtonsViewModelsGroup<TabViewModel> row;
    std::string heard;
    Subscription indexChanged, selectedChanged;
};

TEST_F(SelectableButtons, TellWhoIsChosenInAFixedOrder)
{
    // An index outside the row is brought to the nearest end: -5 selects 0 and 10 selects 2. The
    // index is told first, with every button off, and then the button, which is on by then.
    row.Select(-5);
    EXPECT_EQ(Heard(), "0:--- button:x-- ");
    row.Select(10);
    EXPECT_EQ(Heard(), "2:--- button:--x ");
    // Choosing the same button again repeats the index alone, and the button stays on.
    row.Select(row.Group()[2].get());
    EXPECT_EQ(Heard(), "2:--x ");
    row.Select(nullptr);
    EXPECT_EQ(Heard(), "-1:--- no button:--- ");
    row.Select(1);
    Heard();
    // ClearSelection tells in the opposite order, the button first, and leaves the index without a
    // value. Selecting null gives it the value -1 instead.
    row.ClearSelection();
    EXPECT_EQ(Heard(), "no button:--- none:--- ");

    SelectableButtonsViewModelsGroup<TabViewModel> empty;
    // With no buttons there is nothing to bring the index to, so it stays at -1.
    empty.Select(0);
    EXPECT_EQ(empty.SelectedIndex.Value(), -1);
}

TEST_F(SelectableButtons, HearClicksWhileTheyAreEnabled)
{
    const std::shared_ptr<TabViewModel> second = row.Group()[1];
    second->Click.Execute();
    EXPECT_EQ(row.SelectedIndex.Value(), -1);
    second->Enable();
    second->Click.Execute();
    EXPECT_EQ(row.Selected.Value(), second);

    // Removing the selected button leaves the selection as it was. A later click on it finds it
    // outside the row, and nothing is selected any more.
    row.Remove(*second);
    EXPECT_TRUE(second->IsSelected.Value());
    EXPECT_EQ(row.Selected.Value(), second);
    second->Click.Execute();
    EXPECT_FALSE(row.Selected.HasValue());
}

} // namespace
