#include "game/pvp/leagues/AppearWhenSeen.h"

#include "engine/scene/SceneObject.h"

namespace KV
{

void AppearWhenSeen::OnEnabled()
{
    isNew = isSeen = true;
}

void AppearWhenSeen::OnDisabled()
{
    appearing.Cancel();
    Scale(1);
}

/// Its own scale may be zero, so its edges are measured by the element above.
void AppearWhenSeen::LateUpdate()
{
    const auto* scroll = Object().GetInParents<ScrollView>();
    const auto* parent = GetTransform().Parent() ? GetTransform().Parent()->As<RectTransform>() : nullptr;
    if (!scroll || !parent) return;
    const auto& element = *GetTransform().As<RectTransform>();
    const float edge = scroll->View().ScreenRect().Max.y, middle = element.LocalPosition().y;
    const bool isEntering = parent->ToScreen({0, middle}).y <= edge;
    const bool isOut = parent->ToScreen({0, middle + element.GetRect().Min.y}).y > edge;
    if (isSeen && isOut)
    {
        isSeen = false;
        appearing.Cancel();
        Scale(0);
    }
    else if (!isSeen && isEntering)
    {
        isSeen = true;
        appearing = Animate(0.f, 1.f, isNew ? 0 : showDuration, [this](float value) { Scale(value); });
    }
    isNew = false;
}

} // namespace KV
