/*
 * Shapes text into letters, breaks them into lines and adds a quad for each visible glyph to the
 * canvas mesh. Shaping is repeated only when the font, the content or an outside event asks for
 * it, while lines are broken anew for each measuring or drawing. Both use the same layout object,
 * so its lines are those of the latest call.
 */
#include "engine/ui/Text.h"

#include "engine/data/Localization.h"
#include "engine/ui/internal/Fonts.h"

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
    // The same Content can give other words in another language, and the same font other glyph
    // places; the comparison in ShapeIfChanged sees neither, so this mark forces it.
    isStale = true;
    Redraw();
}

void Text::ShapeIfChanged()
{
    const Engine::Font& font = Font ? *Font : *Font::Default();
    if (!isStale && shapedFont == &font && shapedContent == Content) return;
    isStale = false;
    shapedFont = &font;
    shapedContent = Content;
    spans = {{.Text = Content.ToText()}};
    layout.Shape(font, spans);
}

LayoutSize Text::MeasureLayout(LayoutAxis axis)
{
    ShapeIfChanged();
    TextLayout::Frame frame{.Size = Size, .MostLines = MaxLines, .Wrap = Wrap};
    // Only the height depends on a width, so the element's width must be settled before the height
    // is asked for.
    if (axis == LayoutAxis::Height) frame.Width = Element().Size().x - Margins.Along(LayoutAxis::Width);
    layout.Break(frame);
    return {.Preferred = layout.Extent()[static_cast<int>(axis)] + Margins.Along(axis)};
}

const TextLayout& Text::Arranged()
{
    ShapeIfChanged();
    const Vec2 room = Element().Size() - Vec2(Margins.Along(LayoutAxis::Width), Margins.Along(LayoutAxis::Height));
    const TextLayout::Frame frame{.Width = room.x, .Size = Size, .MostLines = MaxLines, .Wrap = Wrap};
    if (MinSize > 0 && MinSize < Size)
        layout.Shrink(frame, room.y, MinSize);
    else
        layout.Break(frame);
    return layout;
}

void Text::Draw(CanvasMesh& mesh)
{
    Arranged();
    mesh.Texture = Fonts::Current().Letters.Sheet();
    const Rect whole = Element().GetRect();
    const Rect room{whole.Min + Vec2(Margins.Left, Margins.Bottom), whole.Max - Vec2(Margins.Right, Margins.Top)};
    const Vec2 share = AlignmentShare(Alignment);
    // The share is that of the free height left above the text: in a room of 100, a text of 40
    // with a share of 0.5 begins 30 below the top.
    float top = room.Max.y - (room.Size().y - layout.Extent().y) * share.y;
    for (const TextLayout::Line& line : layout.Lines())
    {
        const float left = room.Min.x + (room.Size().x - line.Width) * share.x;
        // The pen stands on the baseline, one ascent below the top of the line.
        DrawLine(mesh, line, {left, top - layout.Ascent()});
        top -= layout.LineHeight();
    }
}

void Text::DrawLine(CanvasMesh& mesh, const TextLayout::Line& line, Vec2 pen)
{
    for (int i = line.First; i < line.End; i++)
        pen.x += DrawLetter(mesh, layout.Letters()[i], pen);
    if (!line.IsCut) return;
    for (const TextLayout::Letter& letter : layout.Ellipsis())
        pen.x += DrawLetter(mesh, letter, pen);
}

/// Gives how far the pen moves.
float Text::DrawLetter(CanvasMesh& mesh, const TextLayout::Letter& letter, Vec2 pen)
{
    // The layout's size, not the member Size, since the text may have been shrunk.
    const float size = layout.Size();
    // A space or a letter without a glyph draws nothing, but still moves the pen.
    if (const Glyph* glyph = letter.IsSpace ? nullptr : Fonts::Current().Letters.Find(*letter.File, letter.Glyph))
    {
        const Vec2 place = pen + letter.Offset * size;
        const float scale = size * letter.Size;
        mesh.AddLetter({place + glyph->Place.Min * scale, place + glyph->Place.Max * scale}, glyph->Part, Color);
    }
    return letter.Advance * size;
}

} // namespace Engine
