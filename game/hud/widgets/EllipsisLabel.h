#pragma once

#include "engine/ui/text/Text.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Beside a text: dots come and go behind it, without moving it. Whatever the text is given goes on in front of them.
///
///     "Text": "@Duels/Searching", "EllipsisLabel": {}
class EllipsisLabel : public Component
{
public:
    std::string glyph = ".";
    int maxCount = 3;
    float interval = 0.28f; // seconds

    void SetBase(std::string value);

    void OnEnabled() override;
    void LateUpdate() override;

    static void Mark(Marks<EllipsisLabel>& marks) { marks.Needs<Text>(); }

private:
    void Apply();

    TextContent base, shown; // what it stands for, and what was made of it
    float elapsed = 0;
    int count = 0; // of dots that are seen

    BOOST_DESCRIBE_CLASS(EllipsisLabel, (Component), (glyph, maxCount, interval), (), ())
};

} // namespace KV
