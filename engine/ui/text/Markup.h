#pragma once

#include "engine/ui/text/TextLayout.h"

namespace Engine
{

/// Takes tags out of a text and gives the spans that they make of it:
///
/// | tag | what follows |
/// | --- | --- |
/// | `<b>` … `</b>` | bold |
/// | `<color=#rrggbb>` … `</color>` | in that colour; `#rrggbbaa` also sets its opacity |
/// | `<size=80%>` … `</size>` | in that part of the text's size |
/// | `<alpha=#80>` | with that opacity, until the next such tag |
/// | `<icon=coin>` | the icon itself |
///
/// What is no tag, or one that isn't known, stays as it is written.
std::vector<TextSpan> ReadMarkup(std::string_view text);

} // namespace Engine
