#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/ui/text/Font.h"

namespace Engine
{

/// How texts of one kind look. The theme names them.
class TextStyle : public Asset
{
public:
    std::shared_ptr<Engine::Font> Font; // none: the engine's own
    float Size = 40;                    // from line to line it takes about a third more
    float LineSpacing = 1;              // more or less than the font asks for

    float Outline = 0; // its width, at most a tenth of the size
    Color OutlineColor{0, 0, 0, 1};
    Vec2 ShadowOffset; // no shadow without one
    float ShadowSoftness = 0;
    Color ShadowColor{0, 0, 0, 0.6f};

    BOOST_DESCRIBE_CLASS(TextStyle, (Asset),
                         (Font, Size, LineSpacing, Outline, OutlineColor, ShadowOffset, ShadowSoftness, ShadowColor),
                         (), ())
};

/// The colours and text styles that views name: "Style": "Small", "Color": "Muted". It is the file UI/Theme.
class Theme : public Asset
{
public:
    static constexpr const char* Path = "UI/Theme";

    OrderedMap<std::string, Color> Colors;
    OrderedMap<std::string, std::shared_ptr<TextStyle>> TextStyles;

    BOOST_DESCRIBE_CLASS(Theme, (Asset), (Colors, TextStyles), (), ())
};

} // namespace Engine
