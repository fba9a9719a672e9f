/*
 * Checks that PlainText removes bold and colour marks from a log entry only where an opening and a
 * closing one form a pair.
 */
#include "engine/core/Log.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

TEST(Log, LeavesPairsOfMarksOutOfPlainText)
{
    for (const auto& [text, plain] : std::initializer_list<std::pair<std::string, std::string>>{
             {"<color=blue>[Analytics]</color> <b>TrackClick</b>. Shop : Pay", "[Analytics] TrackClick. Shop : Pay"},
             {"<b><color=#ff0000>a</color></b>, <b>b</b>", "a, b"},
             {"<b>Save</b> {\"Name\":\"<b>Anna\"}", "Save {\"Name\":\"<b>Anna\"}"},
         })
        EXPECT_EQ((LogEntry{.Text = text}.PlainText()), plain);

    // Unknown names, capital letters and marks without a partner stay as they are, so these texts
    // come back unchanged.
    for (const std::string& text : {std::string("a < b, 2 > 1, <bold>c</bold> <B>d</B> </b> <color=</color> <color>"),
                                    "<color=" + std::string(100'000, '<')})
        EXPECT_EQ((LogEntry{.Text = text}.PlainText()), text);
}

} // namespace
