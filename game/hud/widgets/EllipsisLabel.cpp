/*
 * Rewrites the neighbouring text in each late update as its base followed by all the dots, the
 * unseen ones transparent. Comparing the content with what was last written tells whether somebody
 * else has set a new base.
 */
#include "game/hud/widgets/EllipsisLabel.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"

namespace KV
{

void EllipsisLabel::SetBase(std::string value)
{
    if (Text* text = Get<Text>()) text->Content = TextContent(std::move(value));
    Apply();
}

void EllipsisLabel::OnEnabled()
{
    elapsed = 0;
    count = 0;
    Apply();
}

void EllipsisLabel::LateUpdate()
{
    elapsed += static_cast<float>(Clock::Current().UnscaledDelta());
    if (elapsed >= interval)
    {
        elapsed = 0;
        // Runs through 0 to maxCount, both included; a negative maxCount counts as 0, which keeps
        // the divisor above zero.
        count = (count + 1) % (std::max(maxCount, 0) + 1);
    }
    Apply();
}

void EllipsisLabel::Apply()
{
    Text* text = Get<Text>();
    if (!text) return;
    // Must come before the dots are added, or they would pile up in the base.
    if (text->Content != shown) base = text->Content;
    std::string words = TextContent::Guard(base.ToText());
    // One tag hides all dots after it, yet they keep their width: with count 1 of 3, a dot, the
    // tag, two more dots. At count 3 there is no tag.
    for (int i = 0; i < maxCount; i++)
        words += (i == count ? "<alpha=#00>" : "") + glyph;
    text->Content = shown = TextContent(std::move(words));
    text->Rich = true;
}

} // namespace KV
