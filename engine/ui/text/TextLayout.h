#pragma once

#include "engine/core/Math.h"

#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Engine
{

class Font;
class FontFile;

/// Letters that look alike.
struct TextSpan
{
    std::string Text;
    float Size = 1; // of the text's
    bool IsBold = false;
    std::optional<Engine::Color> Color;
    float Alpha = 1;
    std::string Icon; // shown in place of the text, which is one character

    bool operator==(const TextSpan&) const = default;
};

/// The letters of a text, and how they stand in lines. Shaping takes long and serves all sizes; breaking is quick:
///
///     layout.Shape(font, spans);
///     layout.Break({.Width = 400, .Size = 36, .MostLines = 2});
class TextLayout
{
public:
    struct Letter
    {
        FontFile* File = nullptr;
        std::uint32_t Glyph = 0;
        int Character = 0; // the first one that it shows, counted in bytes
        int Span = 0;
        float Size = 1;    // these are for a text of size 1
        float Advance = 0; // to the next letter
        Vec2 Offset;       // from the pen
        bool IsSpace = false, EndsLine = false, CanBreakAfter = false;
    };

    struct Line
    {
        int First = 0, End = 0; // letters
        float Width = 0;        // without the spaces at its end
        bool IsCut = false;     // an ellipsis follows
    };

    struct Frame
    {
        float Width = std::numeric_limits<float>::infinity();
        float Size = 1;
        float Spacing = 1; // of the lines
        int MostLines = 0; // none: as many as it takes
        bool Wrap = true;

        bool operator==(const Frame&) const = default;
    };

    void Shape(const Font& font, std::span<const TextSpan> spans);

    void Break(const Frame& frame);

    /// The same at the largest size, down to `least`, at which the whole text fits into the height, too, and no word is
    /// torn apart.
    void Shrink(Frame frame, float height, float least);

    const std::vector<Letter>& Letters() const { return letters; }

    const std::vector<Line>& Lines() const { return lines; }

    /// What the letters after a cut line look like.
    const std::vector<Letter>& Ellipsis() const { return ellipsis; }

    /// That of the last Break.
    float Size() const { return frame.Size; }

    float LineHeight() const { return (ascent + descent) * frame.Size * frame.Spacing; }

    /// Where the letters of a line stand, below its top.
    float Baseline() const { return (LineHeight() + (ascent - descent) * frame.Size) / 2; }

    /// Around all lines.
    Vec2 Extent() const;

private:
    void AddIcon(const TextSpan& span, int index, int start);
    void ShapeSpan(const Font& font, const TextSpan& span, int index, int start, std::vector<Letter>& to);
    void MarkBreaks(std::span<const TextSpan> spans);
    Line TakeLine(int first);
    void CutLast();
    bool Fits(float height) const;

    std::vector<Letter> letters, ellipsis;
    std::vector<Line> lines;
    Frame frame;
    float ascent = 1, descent = 0;
    bool isTorn = false; // a word had no room on a line of its own
};

} // namespace Engine
