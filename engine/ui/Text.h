#pragma once

#include "engine/core/Subscription.h"
#include "engine/data/TextContent.h"
#include "engine/ui/Font.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/TextLayout.h"

namespace Engine
{

/// Shows words:
///
///     "Text": "@Ammo/Title"
///     "Text": { "Content": "{OwnedCount} / {TotalCount}", "Size": 32, "Alignment": "Right" }
class Text : public Graphic
{
public:
    TextContent Content;

    std::shared_ptr<Engine::Font> Font; // none: the engine's own
    float Size = 40;                    // from line to line it takes about a third more
    float MinSize = 0;                  // so far it shrinks to fit; 0: not at all
    RectPlace Alignment = RectPlace::Center;
    Insets Margins;
    bool Wrap = true;
    int MaxLines = 0; // what is longer ends with an ellipsis; 0: no limit

    /// Where its lines lie in the element; they are brought up to date first.
    const TextLayout& Arranged();

    /// The size of the text alone is what it prefers: on one line, and then as high as its width makes it.
    LayoutSize MeasureLayout(LayoutAxis axis) override;
    void Draw(CanvasMesh& mesh) override;
    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Marks<Text>& marks) { marks[&Text::Content].Main(); }

private:
    void Renew();
    void ShapeIfChanged();
    void DrawLine(CanvasMesh& mesh, const TextLayout::Line& line, Vec2 pen);
    float DrawLetter(CanvasMesh& mesh, const TextLayout::Letter& letter, Vec2 pen);

    TextLayout layout;
    std::vector<TextSpan> spans;
    TextContent shapedContent; // what the letters were made of
    const Engine::Font* shapedFont = nullptr;
    bool isStale = true;
    Subscription language, fonts;

    BOOST_DESCRIBE_CLASS(Text, (Graphic), (Content, Font, Size, MinSize, Alignment, Margins, Wrap, MaxLines), (), ())
};

} // namespace Engine
