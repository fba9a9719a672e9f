#pragma once

#include "engine/core/Subscription.h"
#include "engine/data/TextContent.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/text/TextLayout.h"
#include "engine/ui/text/TextStyle.h"

#include <array>

namespace Engine
{

/// Shows words:
///
///     "Text": "@Ammo/Title"
///     "Text": { "Content": "{OwnedCount} / {TotalCount}", "Style": "Small", "Color": "Muted" }
class Text : public Graphic
{
public:
    TextContent Content;
    std::shared_ptr<TextStyle> Style;
    std::optional<float> Size; // in place of the style's
    float MinSize = 0;         // so far it shrinks to fit; 0: not at all
    RectPlace Alignment = RectPlace::Center;
    Insets Margins;
    bool Wrap = true;
    int MaxLines = 0;  // what is longer ends with an ellipsis; 0: no limit
    bool Rich = false; // tags are understood, see ReadMarkup. Not for what strangers may have written.

    /// How its lines stand in the element of this moment.
    const TextLayout& Arranged();

    /// The left foot of a character, which is counted in bytes, in the element's space; for the end of the text, where
    /// the next one would stand.
    Vec2 PlaceOf(int character);

    /// Which character begins nearest to a point, or the end of the text.
    int CharacterAt(Vec2 point);

    /// The size of the text alone is what it prefers: on one line, and then as high as its width makes it.
    LayoutSize MeasureLayout(LayoutAxis axis) override;
    void Draw(CanvasMesh& mesh) override;
    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Marks<Text>& marks) { marks[&Text::Content].Main(); }

protected:
    /// Where the text's lines have room.
    Rect Room() const;

    /// The left end of a line, at the feet of its letters.
    Vec2 StartOf(std::size_t line) const;

private:
    /// One pass over all letters: a shadow, an outline, or the letters themselves.
    struct Coat
    {
        std::optional<Engine::Color> Color; // otherwise the letters' own
        Vec2 Offset;
        float Grow = 0, Softness = 0; // in units
    };

    void Renew();
    const TextStyle& Look() const;
    TextLayout::Frame FrameFor(float width) const;
    void ShapeIfChanged();
    void DrawCoat(CanvasMesh& mesh, const Coat& coat);
    float DrawLetter(CanvasMesh& mesh, const TextLayout::Letter& letter, Vec2 pen, const Coat& coat);

    struct Measured
    {
        TextLayout::Frame Frame{.Size = -1};
        Vec2 Extent;
    };

    TextLayout layout;
    std::array<Measured, 2> measured; // for each axis, so that an idle text isn't broken into lines again
    std::vector<TextSpan> spans;
    TextContent shapedContent; // what the letters were made of
    const Font* shapedFont = nullptr;
    bool shapedRich = false, isStale = true;
    Subscription language, fonts;

    BOOST_DESCRIBE_CLASS(Text, (Graphic), (Content, Style, Size, MinSize, Alignment, Margins, Wrap, MaxLines, Rich), (),
                         ())
};

} // namespace Engine
