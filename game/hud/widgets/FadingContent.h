#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/UiComponent.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Lets what lies below appear and go in its place, by its opacity. What goes takes no touches any more, and is
/// switched off when it can't be seen:
///
///     { "FadingContent": { "IsShown": "{ShowAimControls}", "Content": "Rulers" },
///       "Children": [{ "Name": "Rulers", … }] }
class FadingContent : public UiComponent
{
public:
    bool IsShown = false;
    Ref<SceneObject> Content;
    float FadeIn = 0.18f, FadeOut = 0.12f; // seconds

    void OnEnabled() override;
    void LateUpdate() override;
    void Visit(CanvasWalk& walk) override;

private:
    float alpha = 0;

    BOOST_DESCRIBE_CLASS(FadingContent, (UiComponent), (IsShown, Content, FadeIn, FadeOut), (), ())
};

} // namespace KV
