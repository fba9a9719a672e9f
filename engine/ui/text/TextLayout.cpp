/*
 * Turns styled spans into positioned glyphs and arranges them in lines. Shape splits each span
 * into runs of one script and font file, lets HarfBuzz choose the glyphs and marks where lines may
 * end, with all measures for a text of size 1. Break then fills lines by adding up those advances,
 * so another size or width needs no new shaping. Shrink repeats Break in search of a size that
 * fits. Lines hold indices into the letters, so Break has to follow each Shape before lines or
 * extent are read.
 */
#include "engine/ui/text/TextLayout.h"

#include "engine/core/Text.h"
#include "engine/ui/internal/Fonts.h"

#include <algorithm>
#include <numeric>

namespace Engine
{

namespace
{

struct Character
{
    char32_t Code;
    int Start; // in bytes
};

std::vector<Character> CharactersOf(std::string_view text)
{
    std::vector<Character> found;
    const std::size_t length = text.size();
    while (!text.empty())
    {
        // TakeCharacter shortens the view from the front, so the whole length less what remains is
        // the byte offset. If the first character takes two bytes, the second starts at 2.
        const int start = static_cast<int>(length - text.size());
        found.push_back({TakeCharacter(text), start});
    }
    return found;
}

/// Marks, joiners and the like, which belong to the letter before them.
bool IsAttached(char32_t c)
{
    const hb_unicode_general_category_t category = hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
    return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK || category == HB_UNICODE_GENERAL_CATEGORY_FORMAT;
}

hb_script_t ScriptOf(char32_t c)
{
    return hb_unicode_script(hb_unicode_funcs_get_default(), c);
}

bool IsShared(hb_script_t script)
{
    // Digits, punctuation and the like go with any script, so they need not start a run of their
    // own.
    return script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN;
}

bool IsBreakingSpace(char32_t c)
{
    // The no-break spaces 0xA0 and 0x2007 are left out, so they hold their neighbours together.
    // The zero-width space 0x200B counts, and so does the newline.
    return c == ' ' || c == '\t' || c == '\n' || (c >= 0x2000 && c <= 0x200B && c != 0x2007) || c == 0x3000;
}

/// Written without spaces: lines may end between any two characters.
bool IsIdeographic(char32_t c)
{
    return (c >= 0x2E80 && c <= 0x9FFF) || (c >= 0xF900 && c <= 0xFAFF) || (c >= 0xFF00 && c <= 0xFFEF) ||
           (c >= 0x20000 && c <= 0x3FFFF);
}

bool MayNotBegin(char32_t c)
{
    constexpr std::u32string_view refused =
        U"、。，．・：；？！ー」』）］｝】〉》〕〟ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮ々〻゛゜"
        U",.:;?!)]}%’”…";
    return refused.contains(c);
}

bool MayNotEnd(char32_t c)
{
    return std::u32string_view(U"「『（［｛【〈《〔〝([{‘“").contains(c);
}

bool CanBreakBetween(char32_t before, char32_t after)
{
    // This comes before the next check, so that of several spaces in a row a break is possible
    // after the last one alone.
    if (IsBreakingSpace(after)) return false; // spaces stay at the end of their line
    if (IsBreakingSpace(before)) return true;
    // Spaces have been dealt with by now: in "Wait !" the line may still end before the mark, but
    // in "Wait!" it may not.
    if (MayNotBegin(after) || MayNotEnd(before) || IsAttached(after)) return false;
    if (before == '-' || before == 0x2010 || before == 0x2013 || before == 0x2014) return true;
    return IsIdeographic(before) || IsIdeographic(after);
}

/// A stretch of characters in one script, from one font file.
struct Run
{
    FontFile* File;
    hb_script_t Script;
    std::size_t First, End;
};

// The runs cover all characters in order and without gaps; End is one past the last character.
std::vector<Run> RunsOf(const Font& font, std::span<const Character> characters)
{
    std::vector<Run> runs;
    for (std::size_t i = 0; i < characters.size(); i++)
    {
        const char32_t code = characters[i].Code;
        const hb_script_t script = ScriptOf(code);
        Run* last = runs.empty() ? nullptr : &runs.back();
        // A mark stays with the file of the letter before it, because HarfBuzz can place it on
        // that letter only when both are shaped together.
        FontFile* file = last && IsAttached(code) ? last->File : &Fonts::Current().FileFor(font, code);
        const bool fits =
            last && file == last->File && (IsShared(script) || IsShared(last->Script) || script == last->Script);
        if (!fits)
        {
            runs.push_back({file, script, i, i + 1});
            continue;
        }
        // A run that began with shared characters takes the script of the first real letter: "12
        // да" starts as common and becomes one Cyrillic run, if one file has it all.
        if (IsShared(last->Script)) last->Script = script;
        last->End = i + 1;
    }
    return runs;
}

} // namespace

void TextLayout::Shape(const Font& font, std::span<const TextSpan> spans)
{
    const FontFile& own = Fonts::Current().FileOf(font);
    // The line height rests on the font's own file, so a letter borrowed from another file doesn't
    // move the lines.
    ascent = own.Ascent();
    descent = own.Descent();
    letters.clear();
    int start = 0;
    for (std::size_t i = 0; i < spans.size(); i++)
    {
        if (spans[i].Icon.empty())
            ShapeSpan(font, spans[i], static_cast<int>(i), start, letters);
        else
            AddIcon(spans[i], static_cast<int>(i), start);
        // An icon's placeholder text counts, too: offsets refer to the texts of all spans joined
        // together, as MarkBreaks joins them.
        start += static_cast<int>(spans[i].Text.size());
    }
    // Needs the letters of all spans, since a break may fall between the last letter of one span
    // and the first of the next.
    MarkBreaks(spans);
    ellipsis.clear();
    ShapeSpan(font, {.Text = "…"}, 0, 0, ellipsis);
}

void TextLayout::AddIcon(const TextSpan& span, int index, int start)
{
    const Fonts::Icon icon = Fonts::Current().FindIcon(span.Icon);
    // The advance is the span's size, whatever the glyph's own width: an icon of size 1 takes 36
    // units in a text of size 36.
    letters.push_back({.File = icon.File,
                       .Glyph = icon.Glyph,
                       .Character = start,
                       .Span = index,
                       .Size = span.Size,
                       .Advance = span.Size});
}

void TextLayout::ShapeSpan(const Font& font, const TextSpan& span, int index, int start, std::vector<Letter>& to)
{
    const std::vector<Character> characters = CharactersOf(span.Text);
    const std::unique_ptr<hb_buffer_t, void (*)(hb_buffer_t*)> buffer(hb_buffer_create(), &hb_buffer_destroy);
    for (const Run& run : RunsOf(font, characters))
    {
        // Clearing also resets content type, direction, script and language, so they are set anew
        // for each run.
        hb_buffer_clear_contents(buffer.get());
        for (std::size_t i = run.First; i < run.End; i++)
        {
            // Newlines and tabs are shaped as spaces, as fonts seldom have glyphs for them. The
            // byte offset goes along as the cluster, by which MarkBreaks finds the real character
            // again.
            const char32_t code = characters[i].Code;
            hb_buffer_add(buffer.get(), code == '\n' || code == '\t' ? U' ' : code,
                          static_cast<unsigned>(characters[i].Start));
        }
        hb_buffer_set_content_type(buffer.get(), HB_BUFFER_CONTENT_TYPE_UNICODE);
        // Left to right, the clusters in a run never go down, which MarkBreaks needs for its
        // single pass.
        hb_buffer_set_direction(buffer.get(), HB_DIRECTION_LTR);
        hb_buffer_set_script(buffer.get(), run.Script);
        hb_buffer_set_language(buffer.get(), hb_language_get_default());
        hb_shape(run.File->Shaper(), buffer.get(), nullptr, 0);

        unsigned count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer.get(), &count);
        // From font units to a text of size 1: an advance of 500 with 1000 units per em becomes
        // 0.5, or 0.525 when bold, and Break makes 18 units of 0.5 at size 36.
        const float scale = span.Size / static_cast<float>(run.File->UnitsPerEm());
        const float boldRoom = span.IsBold ? 0.025f * span.Size : 0;
        for (unsigned i = 0; i < count; i++)
            to.push_back(
                {.File = run.File,
                 .Glyph = infos[i].codepoint,
                 .Character = start + static_cast<int>(infos[i].cluster),
                 .Span = index,
                 .Size = span.Size,
                 .Advance = static_cast<float>(places[i].x_advance) * scale + boldRoom,
                 .Offset =
                     Vec2(static_cast<float>(places[i].x_offset), static_cast<float>(places[i].y_offset)) * scale});
    }
}

/// Looks at the characters on both sides of each letter's end.
void TextLayout::MarkBreaks(std::span<const TextSpan> spans)
{
    std::string text;
    for (const TextSpan& span : spans)
        text += span.Text;
    const std::vector<Character> characters = CharactersOf(text);
    std::size_t at = 0;
    for (std::size_t i = 0; i < letters.size(); i++)
    {
        // The position only moves forward, as the letters stand in the order of the text.
        while (at < characters.size() && characters[at].Start < letters[i].Character)
            at++;
        if (at == characters.size()) return;
        letters[i].IsSpace = IsBreakingSpace(characters[at].Code);
        letters[i].EndsLine = characters[at].Code == '\n';
        const int next = i + 1 < letters.size() ? letters[i + 1].Character : static_cast<int>(text.size());
        // Of several glyphs for one character just the last can get a break, so that a line
        // doesn't end inside the character.
        if (next == letters[i].Character) continue; // the same character goes on
        // A ligature covers several characters, and the break is judged after its last: for "ffi"
        // at 0 with the next letter at 3, characters 2 and 3 are compared.
        std::size_t last = at;
        while (last + 1 < characters.size() && characters[last + 1].Start < next)
            last++;
        if (last + 1 < characters.size())
            letters[i].CanBreakAfter = CanBreakBetween(characters[last].Code, characters[last + 1].Code);
    }
}

void TextLayout::Break(const Frame& newFrame)
{
    frame = newFrame;
    lines.clear();
    isTorn = false;
    const int count = static_cast<int>(letters.size());
    int next = 0;
    // Runs at least once, so that even an empty text has a line; Fits and CutLast's caller rely on
    // lines.back().
    do
    {
        if (frame.MostLines > 0 && static_cast<int>(lines.size()) == frame.MostLines)
        {
            CutLast();
            return;
        }
        lines.push_back(TakeLine(next));
        next = lines.back().End;
    } while (next < count);
    if (count && letters.back().EndsLine) lines.push_back({count, count, 0, false});
    // Without wrapping, a line may run past the width unnoticed by the loop. With a limit on
    // lines, the last one is then cut here.
    if (!frame.Wrap && frame.MostLines > 0 && lines.back().Width > frame.Width) CutLast();
}

TextLayout::Line TextLayout::TakeLine(int first)
{
    // The width is brought to size 1, like the advances: 400 at size 40 gives 10. The small extra
    // keeps rounding from wrapping a text in a box of just its own width.
    const float room = frame.Width / frame.Size + 1e-4f;
    Line line{first, first};
    Line fitting = line; // up to the last place where it may break
    float pen = 0;
    for (int i = first; i < static_cast<int>(letters.size()); i++)
    {
        const Letter& letter = letters[i];
        // Spaces may hang over the edge. The first letter is taken even if it is too wide,
        // otherwise Break would never move on.
        if (frame.Wrap && !letter.IsSpace && pen + letter.Advance > room && i > first)
        {
            // With advances of 1 and room for 4, "ab cd" overflows at d and goes back to the end
            // after the space: width 2, and c starts the next line.
            if (fitting.End > first) return fitting;
            isTorn = true;
            return line;
        }
        pen += letter.Advance;
        line.End = i + 1;
        if (!letter.IsSpace) line.Width = pen * frame.Size;
        if (letter.EndsLine) return line;
        if (letter.CanBreakAfter) fitting = line;
    }
    return line;
}

/// Lets the last line end early enough for an ellipsis.
void TextLayout::CutLast()
{
    if (lines.empty()) return;
    const float dots = std::accumulate(ellipsis.begin(), ellipsis.end(), 0.f,
                                       [](float sum, const Letter& letter) { return sum + letter.Advance; });
    // This may be negative in a narrow frame; then no letter stays and the ellipsis stands alone.
    const float room = frame.Width / frame.Size - dots;
    Line& line = lines.back();
    const int end = line.End;
    line = {line.First, line.First, 0, true};
    float pen = 0;
    for (int i = line.First; i < end && pen + letters[i].Advance <= room; i++)
    {
        pen += letters[i].Advance;
        // A space moves the pen but not the end, so the ellipsis follows a visible letter. With
        // advances of 1 and a width of 4, dots included, "ab cd" becomes "ab…", 3 wide.
        if (letters[i].IsSpace) continue;
        line.End = i + 1;
        line.Width = pen * frame.Size;
    }
    line.Width += dots * frame.Size;
}

void TextLayout::Shrink(Frame wanted, float height, float least)
{
    Break(wanted);
    if (Fits(height)) return;
    // tooLarge is known not to fit, while `least` is taken without a test. Each try halves the
    // distance: from 40 down to 20 there are six.
    float fitting = least, tooLarge = wanted.Size;
    while (tooLarge - fitting > 0.5f)
    {
        wanted.Size = (fitting + tooLarge) / 2;
        Break(wanted);
        (Fits(height) ? fitting : tooLarge) = wanted.Size;
    }
    // When `least` is above the wanted size, the loop doesn't run, and this keeps the text from
    // growing.
    wanted.Size = std::min(fitting, wanted.Size);
    // The last try may have been too large, so the lines are made again for the chosen size, even
    // if the text doesn't fit at `least` either.
    Break(wanted);
}

bool TextLayout::Fits(float height) const
{
    const Vec2 extent = Extent();
    // A single letter wider than the frame doesn't count as torn, but the width gives it away. The
    // margin of 0.01 absorbs rounding.
    return !isTorn && !lines.back().IsCut && extent.x <= frame.Width + 0.01f && extent.y <= height + 0.01f;
}

Vec2 TextLayout::Extent() const
{
    Vec2 extent(0, LineHeight() * static_cast<float>(lines.size()));
    for (const Line& line : lines)
        extent.x = std::max(extent.x, line.Width);
    return extent;
}

} // namespace Engine
