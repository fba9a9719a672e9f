/*
 * Turns content into letters on a canvas mesh. ShapeIfChanged makes spans and shapes them, but
 * only when content, font or the markup setting changed or Renew marked the result stale; Arranged
 * then breaks the lines for the present room. Measuring breaks the same layout object for other
 * widths, so PlaceOf, CharacterAt and Draw call Arranged before they read lines. StartOf gives
 * each line's place on its baseline.
 */
#include "engine/ui/text/Text.h"

#include "engine/data/Localization.h"
#include "engine/ui/internal/DistanceField.h"
#include "engine/ui/internal/Fonts.h"
#include "engine/ui/text/Markup.h"

namespace Engine
{

void Text::OnEnabled()
{
    Graphic::OnEnabled();
    Renew();
    fonts = Fonts::Current().Changed.Subscribe([this] { Renew(); });
    if (Localization* localization = Localization::Find())
        language = localization->Changed.Subscribe([this] { Renew(); });
}

void Text::OnDisabled()
{
    fonts.Reset();
    language.Reset();
    Graphic::OnDisabled();
}

void Text::Renew()
{
    // Fallbacks or the language can change while the font's address and the content compare equal,
    // so comparing alone would miss it.
    isStale = true;
    Redraw();
}

const TextStyle& Text::Look() const
{
    return Style ? *Style : Fonts::Current().PlainStyle;
}

void Text::ShapeIfChanged()
{
    const Font& font = Look().Font ? *Look().Font : *Font::Default();
    if (!isStale && shapedFont == &font && shapedRich == Rich && shapedContent == Content) return;
    isStale = false;
    shapedFont = &font;
    shapedRich = Rich;
    shapedContent = Content;
    spans = Rich ? ReadMarkup(Content.ToMarkup()) : std::vector{TextSpan{.Text = Content.ToText()}};
    layout.Shape(font, spans);
    measured = {};
}

TextLayout::Frame Text::FrameFor(float width) const
{
    const TextStyle& look = Look();
    return {.Width = width,
            .Size = Size.value_or(look.Size),
            .Spacing = look.LineSpacing,
            .MostLines = MaxLines,
            .Wrap = Wrap};
}

LayoutSize Text::MeasureLayout(LayoutAxis axis)
{
    ShapeIfChanged();
    const bool isHigh = axis == LayoutAxis::Height;
    // Width is measured without a limit but height at the room's present width, so the width has
    // to be settled first.
    const TextLayout::Frame frame = FrameFor(isHigh ? Room().Size().x : std::numeric_limits<float>::infinity());
    Measured& known = measured[static_cast<std::size_t>(axis)];
    if (known.Frame != frame)
    {
        layout.Break(frame);
        known = {frame, layout.Extent()};
    }
    // Rounded up, so that the text isn't given a little less than it needs: 99.2 with margins of 5
    // and 5 asks for 110.
    return {.Preferred = std::ceil(known.Extent[static_cast<int>(axis)]) + Margins.Along(axis)};
}

const TextLayout& Text::Arranged()
{
    ShapeIfChanged();
    const TextLayout::Frame frame = FrameFor(Room().Size().x);
    if (MinSize > 0 && MinSize < frame.Size)
        layout.Shrink(frame, Room().Size().y, MinSize);
    else
        layout.Break(frame);
    return layout;
}

Rect Text::Room() const
{
    const Rect whole = Element().GetRect();
    return {whole.Min + Vec2(Margins.Left, Margins.Bottom), whole.Max - Vec2(Margins.Right, Margins.Top)};
}

Vec2 Text::StartOf(std::size_t line) const
{
    const Rect room = Room();
    const Vec2 share = AlignmentShare(Alignment);
    const float top = room.Max.y - (room.Size().y - layout.Extent().y) * share.y;
    const float width = line < layout.Lines().size() ? layout.Lines()[line].Width : 0;
    return {room.Min.x + (room.Size().x - width) * share.x,
            top - layout.LineHeight() * static_cast<float>(line) - layout.Baseline()};
}

Vec2 Text::PlaceOf(int character)
{
    Arranged();
    Vec2 place = StartOf(0);
    for (std::size_t i = 0; i < layout.Lines().size(); i++)
    {
        const TextLayout::Line& line = layout.Lines()[i];
        place = StartOf(i);
        for (int letter = line.First; letter < line.End; letter++)
        {
            // A character may have no letter that starts at it, so the first one at or past it
            // counts; beyond the last letter the pen ends up behind it.
            if (layout.Letters()[letter].Character >= character) return place;
            place.x += layout.Letters()[letter].Advance * layout.Size();
        }
    }
    return place;
}

int Text::CharacterAt(Vec2 point)
{
    Arranged();
    if (layout.Letters().empty()) return 0;
    const Rect room = Room();
    // Adding the baseline back gives the first line's upper edge. Points above or below the text
    // go to the first or last line.
    const float top = StartOf(0).y + layout.Baseline();
    const auto count = static_cast<int>(layout.Lines().size());
    const auto line =
        static_cast<std::size_t>(std::clamp(ToInt32(std::floor((top - point.y) / layout.LineHeight())), 0, count - 1));
    float pen = std::max(StartOf(line).x, room.Min.x);
    const auto& letters = layout.Letters();
    int letter = layout.Lines()[line].First;
    for (; letter < layout.Lines()[line].End; letter++)
    {
        const float advance = letters[letter].Advance * layout.Size();
        // The nearer side wins: with an advance of 10, a point 4 to the right of the pen gives
        // this letter, one at 6 the next.
        if (point.x < pen + advance / 2) return letters[letter].Character;
        pen += advance;
    }
    // Behind a line's end the next line's first letter answers, or the text's length if there is
    // none.
    return letter < static_cast<int>(letters.size()) ? letters[letter].Character
                                                     : static_cast<int>(Content.ToText().size());
}

void Text::Draw(CanvasMesh& mesh)
{
    Arranged();
    mesh.Texture = Fonts::Current().Letters.Sheet();
    const TextStyle& look = Look();
    const auto shown = [&](Engine::Color color) { return Engine::Color{color.r, color.g, color.b, color.a * Color.a}; };
    // Coats are drawn from back to front. The shadow grows by the outline's width, so that it fits
    // the outlined letters.
    if (look.ShadowOffset != Vec2())
        DrawCoat(mesh, {shown(look.ShadowColor), look.ShadowOffset, look.Outline, look.ShadowSoftness});
    if (look.Outline > 0) DrawCoat(mesh, {.Color = shown(look.OutlineColor), .Grow = look.Outline});
    DrawCoat(mesh, {});
}

void Text::DrawCoat(CanvasMesh& mesh, const Coat& coat)
{
    for (std::size_t i = 0; i < layout.Lines().size(); i++)
    {
        const TextLayout::Line& line = layout.Lines()[i];
        Vec2 pen = StartOf(i) + coat.Offset;
        for (int letter = line.First; letter < line.End; letter++)
            pen.x += DrawLetter(mesh, layout.Letters()[letter], pen, coat);
        if (!line.IsCut) continue;
        for (const TextLayout::Letter& letter : layout.Ellipsis())
            pen.x += DrawLetter(mesh, letter, pen, coat);
    }
}

/// Gives how far the pen moves.
float Text::DrawLetter(CanvasMesh& mesh, const TextLayout::Letter& letter, Vec2 pen, const Coat& coat)
{
    const float size = layout.Size(), advance = letter.Advance * size;
    const Glyph* glyph = letter.IsSpace ? nullptr : Fonts::Current().Letters.Find(*letter.File, letter.Glyph);
    // The pen moves on even if nothing is drawn. A coloured glyph appears only in the last coat,
    // which has no colour of its own.
    if (!glyph || (glyph->IsColored && coat.Color)) return advance;
    const TextSpan& span = spans[letter.Span];
    const Vec2 start = pen + letter.Offset * size;
    const float scale = size * letter.Size;
    const Rect place{start + glyph->Place.Min * scale, start + glyph->Place.Max * scale};
    Engine::Color color = coat.Color.value_or(span.Color ? *span.Color : Color);
    // A span's colour replaces Color and with it the text's opacity, which is therefore multiplied
    // in here; the other two sources already carry it. A text opacity of 0.5 and a span's alpha of
    // 0.5 give 0.25 for an opaque span colour.
    color.a *= span.Alpha * (span.Color && !coat.Color ? Color.a : 1);
    if (glyph->IsColored)
    {
        mesh.AddPicture(place, glyph->Part, {1, 1, 1, color.a});
        return advance;
    }
    constexpr float boldness = GlyphAtlas::PixelsPerEm * 0.02f;
    const float pixels = GlyphAtlas::PixelsPerEm / scale; // of the texture, in a unit
    const float most = DistanceField::Spread - 1;
    // A letter scaled to half of PixelsPerEm has 2 texture pixels to the unit, so an outline of
    // 1.5 grows it by 3, but never beyond the field's spread less one.
    mesh.AddLetter(place, glyph->Part, color, std::min(coat.Grow * pixels + (span.IsBold ? boldness : 0), most),
                   std::min(coat.Softness * pixels, 2 * most));
    return advance;
}

} // namespace Engine
