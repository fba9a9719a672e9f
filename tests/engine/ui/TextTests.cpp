/*
 * Lays out, parses and draws text on an offscreen canvas of 500 by 500 and compares the outcome
 * with tables or with pictures taken earlier. The fixture builds one canvas object, and Add hangs
 * text objects below it. Layout tests read the arranged lines directly, without a frame. Markup
 * tests go through ReadMarkup and need no text object. Drawing tests step the application before
 * they capture, since a change shows up only in a frame drawn after it.
 */
#include "engine/core/Text.h"
#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiTypes.h"
#include "engine/ui/text/Markup.h"
#include "engine/ui/text/Text.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class TextTest : public testing::Test
{
protected:
    TextTest()
    {
        RegisterUiTypes(types);
        root.Add<RectTransform>();
        root.Add<Canvas>().ReferenceSize = {500, 500};
    }

    Text& Add(const char* content, Vec2 size, RectPlace place = RectPlace::Center)
    {
        SceneObject& object = root.GetScene().Create("Text", root);
        RectTransform& rect = object.Add<RectTransform>();
        rect.SetPlace(place);
        rect.SetSize(size);
        Text& text = object.Add<Text>();
        text.Content = content;
        return text;
    }

    // Has to stand before root: members are initialized in the order of their declaration, and
    // root's initializer already asks for the current scene.
    Application application{{{"display", "offscreen"}, {"size", "500x500"}}};
    TypeRegistry types;
    SceneObject& root = Scenes::Current().Active().Create("Canvas");
};

/// The lines as they stand, with what was cut off marked.
std::vector<std::string> LinesOf(Text& text)
{
    const TextLayout& layout = text.Arranged();
    const std::string content = text.Content.ToText();
    std::vector<std::string> lines;
    for (const TextLayout::Line& line : layout.Lines())
    {
        // Lines count in letters, but substr needs positions in the content, so each letter index
        // is looked up. The index just past the last letter has no entry and stands for the end of
        // the content; substr accepts that position and gives an empty string.
        const auto placeOf = [&](int letter) {
            return letter < static_cast<int>(layout.Letters().size()) ? layout.Letters()[letter].Character
                                                                      : static_cast<int>(content.size());
        };
        lines.push_back(content.substr(placeOf(line.First), placeOf(line.End) - placeOf(line.First)) +
                        (line.IsCut ? "…" : ""));
    }
    return lines;
}

TEST_F(TextTest, BreaksWhereReadersExpectIt)
{
    struct Case
    {
        const char* Content;
        float Width;
        int MostLines;
        std::vector<std::string> Lines;
    };

    // A MostLines of 0 sets no limit. A space or newline stays with the line it ends, so the final
    // newline of "Two\n\nlines\n" opens an empty fourth line. A word wider than the box is split
    // between letters, and bytes that are no valid UTF-8 come through unchanged. A cut line loses
    // its trailing space before the mark: "will, " becomes "will,…".
    const Case cases[] = {
        {"Fire at will", 1000, 0, {"Fire at will"}},
        {"Fire at will", 130, 0, {"Fire at ", "will"}},
        {"Two\n\nlines\n", 1000, 0, {"Two\n", "\n", "lines\n", ""}},
        {"Panzerschreck", 165, 0, {"Panzers", "chreck"}},
        {"你好，世界。", 100, 0, {"你", "好，", "世", "界。"}}, // never before a comma or a full stop
        {"Fire at will, gunner", 130, 2, {"Fire at ", "will,…"}},
        {"", 100, 1, {""}},
        {"broken \xff\xfe", 1000, 0, {"broken \xff\xfe"}},
    };
    for (const Case& expected : cases)
    {
        Text& text = Add(expected.Content, {expected.Width, 100});
        text.MaxLines = expected.MostLines;
        EXPECT_EQ(LinesOf(text), expected.Lines) << expected.Content;
    }
}

TEST_F(TextTest, ShrinksUntilATranslationFits)
{
    Text& text = Add("Geschwindigkeitsbegrenzung", {300, 60});
    text.MinSize = 10;
    EXPECT_EQ(LinesOf(text).size(), 1u);
    EXPECT_LE(text.Arranged().Extent().x, 300);
    // The lower bound shows that the text shrinks no further than it must: the line has to fill
    // more than 270 of the 300 available.
    EXPECT_GT(text.Arranged().Extent().x, 270);
    text.Content = "Go";
    // A shorter content gets the full size back; the shrunken size must not stick. No Size is set
    // here, so 40 is what the component starts with.
    EXPECT_EQ(text.Arranged().Size(), 40);
}

/// What the spans look like: b for bold, c for coloured, s for another size, a for another opacity, i for an icon.
std::string Describe(std::string_view markup)
{
    std::string all;
    for (const TextSpan& span : ReadMarkup(markup))
    {
        // Each span writes at least a colon, so the string is empty only before the first one.
        if (!all.empty()) all += '|';
        if (span.IsBold) all += 'b';
        if (span.Color) all += 'c';
        if (span.Size != 1) all += 's';
        if (span.Alpha != 1) all += 'a';
        all += span.Icon.empty() ? ":" + span.Text : "i:" + span.Icon;
    }
    return all;
}

TEST_F(TextTest, UnderstandsItsOwnTagsAndShowsAllOthers)
{
    // Closing tags need not nest: </b> ends the bold while the colour is still open, and as no
    // text follows before </color>, no span arises between them. Unknown tags, unknown icons, bad
    // values and stray closing tags stay as text. Empty markup still gives one empty span.
    const std::pair<const char*, const char*> cases[] = {
        {"a <b>b <color=#ff0000>c</b></color> d", ":a |b:b |bc:c|: d"},
        {"<size=80%>a<size=50%>b</size></size>c", "s:a|s:b|:c"},
        {"1.<alpha=#00>..<alpha=#ff>", ":1.|a:.."},
        {"5 <icon=coin> <icon=nosuchthing>", ":5 |i:coin|: <icon=nosuchthing>"},
        {"a < b <i>c</i> <color=red></b><size=-5%><", ":a < b <i>c</i> <color=red></b><size=-5%><"},
        {"", ":"},
    };
    for (const auto& [markup, expected] : cases)
        EXPECT_EQ(Describe(markup), expected) << markup;
}

TEST_F(TextTest, NamesCantRestyleASentence)
{
    Localization localization(std::vector<Locale>{{"en", "English"}});
    localization.AddTable("en", "Battle", {{"Wins", "<b>{0}</b> wins"}, {"Of", "{0} of {1}"}});
    // The tag in the argument passes through two strings, first Of and then Wins. Only the tags of
    // the tables may take effect, so the markup has one bold span with "<size=900%>" as plain
    // letters in it, while ToText gives everything back as written.
    const LocalizedString name = LocalizedString("@Battle/Of").With("<size=900%>Ada").With(3);
    const TextContent content(LocalizedString("@Battle/Wins").With(name));
    EXPECT_EQ(Describe(content.ToMarkup()), "b:<size=900%>Ada of 3|: wins");
    EXPECT_EQ(content.ToText(), "<b><size=900%>Ada of 3</b> wins");
}

TEST_F(TextTest, FollowsTheLanguageAndTheFonts)
{
    Localization localization(std::vector<Locale>{{"en", "English"}, {"de", "Deutsch"}});
    localization.AddTable("en", "Battle", {{"Wins", "{0} wins"}});
    localization.AddTable("de", "Battle", {{"Wins", "{0} gewinnt die Runde"}});
    Text& text = Add("", {500, 60});
    text.Content = LocalizedString("@Battle/Wins").With("Ada");
    const auto draw = [&] {
        application.Step(0.02);
        return CaptureFrame();
    };
    const Picture english = draw();
    localization.Select("de");
    const Picture german = draw();
    // Nothing touches the text between the two pictures, so the change can only come from the
    // selected language.
    EXPECT_GT(german.CountDifferent(english), 1000);
    localization.Select("en");
    EXPECT_EQ(draw().CountDifferent(english), 0);

    const auto font = std::make_shared<Font>("truetype/noto/NotoSans-Regular.ttf");
    text.Style = std::make_shared<TextStyle>();
    text.Style->Font = font;
    text.Content = "世界";
    const Picture boxes = draw();
    // Noto Sans has no glyphs for these two characters. The fallbacks are set on the font object
    // that the style shares, and a text already drawn with it has to notice.
    font->SetFallbacks(Font::Default()->Fallbacks());
    EXPECT_GT(draw().CountDifferent(boxes), 500);
}

TEST_F(TextTest, LettersThatAreGoneMakeRoomForNewOnes)
{
    Text& text = Add("", {480, 480});
    text.Size = 30;
    const auto show = [&](char32_t first) {
        std::string page;
        for (char32_t i = 0; i < 100; i++)
            AppendCharacter(page, first + i);
        text.Content = page;
        // The page before has been gone for more than two seconds when the picture is taken.
        application.Step(2.1);
        application.Step(0.02);
        return CaptureFrame();
    };
    const Picture wanted = show(0x1f400); // animals and so on: they are quickly drawn and take much room
    // The first page covers offsets 256 to 355 from 0x1f300. Pages 4 to 10 start at offsets 400 to
    // 1000, so at least 700 other characters are drawn before it returns.
    for (char32_t page = 1; page < 11; page++)
        show(0x1f300 + page * 100);
    EXPECT_EQ(show(0x1f400).CountDifferent(wanted, 8), 0);
}

} // namespace
