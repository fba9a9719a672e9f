#pragma once

#include "engine/ui/UIView.h"
#include "game/hud/IViewFactory.h"
#include "game/tutorials/controls/ControlsRegistry.h"
#include "game/tutorials/controls/GenericControl.h"

namespace KV
{

/// Dims all that isn't lit, until the last of its subscriptions ends.
class TutorialFadeScreen : public Panel<>
{
public:
    Subscription Hold(UIFrame& frame);

private:
    int holders = 0;
};

/// The one touch that a lesson asks for.
struct GuidedTouch
{
    std::string Control;                  // empty: none, between two of them
    std::string Area = {};                // lit as well, without a hand
    ControlsRegistry::Filter Others = {}; // lit, but locked
    HighlightSettings Settings = {};
    bool HasFade = true;
};

/// Holds the player to one touch: it lights the control, points at it and locks all others. Everything ends with it.
class Guidance
{
public:
    Guidance(UIFrame& frame, IViewFactory& views, const GuidedTouch& touch);

    /// Whether a finger in the middle of the control would reach it.
    static bool IsReachable(std::string_view control);

    /// What a finger there would touch instead, for the log.
    static std::string WhatLiesAbove(std::string_view control);

private:
    std::vector<Subscription> parts;
};

} // namespace KV
