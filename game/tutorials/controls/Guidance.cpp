/*
 * Turns one wanted touch into subscriptions that live as long as the Guidance. The constructor
 * applies locks, lights and the hand through ControlsRegistry, so controls that appear later are
 * covered too. The static checks hit-test the middle of a control to tell whether a finger gets
 * through to it. The fade screen counts its holders, so several of them can share it.
 */
#include "game/tutorials/controls/Guidance.h"

#include "engine/async/Combine.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/ScrollView.h"
#include "game/hud/UIFrameExtensions.h"

namespace KV
{

namespace
{

/// What a finger in the middle of the control touches first; nothing beside the screen.
std::optional<ElementHit> HitOf(const GenericControl& control)
{
    const Vec2 middle = control.Element().ScreenRect().Center();
    Canvas* canvas = control.Object().GetInParents<Canvas>();
    const std::vector<ElementHit> hits = Pointers::Current().HitTest(middle);
    if (hits.empty() || !canvas || !canvas->PixelRect().Contains(middle)) return std::nullopt;
    return hits.front();
}

bool IsAt(const ElementHit& hit, const GenericControl& control)
{
    const RectTransform& element = hit.Element->Element();
    // A hit on something inside the control, such as a button's label, counts as a hit on the
    // control.
    return &element == &control.Element() || element.IsBelow(control.Element());
}

Subscription Invite(GenericControl& control)
{
    auto* const button = control.Get<Button>();
    // Without a Button there is nothing to invite, and the empty Subscription ends nothing.
    return button ? button->Invite() : Subscription();
}

/// Brings it into view, and keeps it there.
Subscription HoldList(GenericControl& control)
{
    ScrollView* const list = control.Object().GetInParents<ScrollView>();
    if (!list) return {};
    Subscription hold = list->Hold();
    list->ScrollTo(control.Element());
    return hold;
}

} // namespace

Guidance::Guidance(UIFrame& frame, IViewFactory& views, const GuidedTouch& touch)
{
    // The filter owns its copy of the id, since it is still called for controls that appear after
    // the constructor has returned.
    const auto is = [](std::string id) { return [id = std::move(id)](std::string_view other) { return other == id; }; };
    const auto light = [](bool showPointer, HighlightSettings settings) {
        settings.ShowPointer = showPointer && settings.ShowPointer;
        return [settings](GenericControl& control) { return control.Highlight(settings); };
    };
    auto& controls = ControlsRegistry::Current();
    if (touch.HasFade) parts.push_back(FindOrCreate<TutorialFadeScreen>(frame, views).Hold(frame));
    // Only the id equal to Control escapes the lock. What Area or Others lights below stays
    // locked, unless it is that same control.
    parts.push_back(controls.Apply([is = is(touch.Control)](std::string_view id) { return !is(id); },
                                   [](GenericControl& control) { return control.Lock(); }));
    if (!touch.Area.empty()) parts.push_back(controls.Apply(is(touch.Area), light(false, touch.Settings)));
    if (touch.Others) parts.push_back(controls.Apply(touch.Others, light(false, touch.Settings)));
    // Between two touches the fade, the locks and the lit areas hold, but nothing is scrolled to
    // or pointed at.
    if (touch.Control.empty()) return;
    parts.push_back(controls.Apply(is(touch.Control), Invite));
    // Applied before the light, because Highlight measures the control's place on the screen just
    // once, when it chooses the side for the hand.
    parts.push_back(controls.Apply(is(touch.Control), HoldList));
    parts.push_back(controls.Apply(is(touch.Control), light(true, touch.Settings)));
}

bool Guidance::IsReachable(std::string_view id)
{
    const GenericControl* control = ControlsRegistry::Current().Find(id);
    const std::optional<ElementHit> hit = control ? HitOf(*control) : std::nullopt;
    // A silent hit, which is what Visit makes of a locked control, doesn't count as reached.
    return hit && !hit->IsSilent && IsAt(*hit, *control);
}

std::string Guidance::WhatLiesAbove(std::string_view id)
{
    const GenericControl* control = ControlsRegistry::Current().Find(id);
    if (!control) return "nothing: it isn't there";
    const std::optional<ElementHit> hit = HitOf(*control);
    return hit ? hit->Element->Name() : "nothing: it is beside the screen";
}

Subscription TutorialFadeScreen::Hold(UIFrame& frame)
{
    // Only the step from 0 to 1 shows the screen; a second holder just raises the count to 2.
    if (holders++ == 0) Forget(frame.Show(*this), this);
    return Subscription([self = Ref(*this), frame = Ref(frame)] {
        // The count falls even when the frame is gone, because it is lowered before the frame is
        // tested.
        if (self && --self->holders == 0 && frame) Forget(frame->Hide(*self, Transition::None), self.Get());
    });
}

} // namespace KV
