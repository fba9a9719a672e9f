/*
 * Registers a control under its id and keeps the overlapping requests made of it: to lock, light,
 * show or hide it. Each request returns a Subscription that withdraws that request alone. Visit
 * then turns whatever still holds into the alpha, layer and silence of the canvas walk.
 */
#include "game/tutorials/controls/GenericControl.h"

#include "engine/data/Assets.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIView.h"
#include "game/tutorials/controls/ControlsRegistry.h"

namespace KV
{

namespace
{

constexpr int LightOrder = 999; // the fade lies at 900
constexpr std::string_view Screen = "Screen";

/// On the side that was wished for, or the other one where the hand would leave the screen.
float AngleFor(const RectTransform& element, PointerAlignment wish)
{
    constexpr float handLength = 200; // units
    Canvas* canvas = element.Object().GetInParents<Canvas>();
    const Rect place = element.ScreenRect();
    const float needed = canvas ? handLength * canvas->ScaleFactor() : 0;
    // At a scale of 2 the hand needs 400 pixels, so a control whose lower edge is at 300 gets it
    // from the top. Where neither side has room, the second test turns the wish back to Bottom.
    if (wish == PointerAlignment::Bottom && place.Min.y < needed) wish = PointerAlignment::Top;
    if (wish == PointerAlignment::Top && canvas && place.Max.y > canvas->PixelRect().Max.y - needed)
        wish = PointerAlignment::Bottom;
    return static_cast<float>(wish);
}

/// Where the fingertip of a hand from that side lies, from the middle of the control: on its rim, or so far inside that
/// a button's words can still be read.
Vec2 TipAt(Vec2 size, float angle, bool isOnRim)
{
    const auto side = static_cast<PointerAlignment>(angle);
    const bool isAside = side == PointerAlignment::Left || side == PointerAlignment::Right;
    const float length = isAside ? size.x : size.y;
    // A length of 90 gives 12 inside and a reach of 33; a length of 300 gives 100 inside and a
    // reach of 50.
    const float inside = isOnRim ? 0 : length < 150 ? 12 : length / 3; // low ones are full of words
    const float reach = length / 2 - inside;
    return (FromEuler({0, 0, angle}) * Vec3(0, isAside ? reach : -reach, 0)).XY();
}

} // namespace

void GenericControl::Update()
{
    // Filters see an id only when a control joins, so a changed id means leaving and registering
    // again. The comparison uses usedId, because knownId differs from an empty id once a name was
    // made for it.
    if (isKnown && id == usedId) return;
    Forget();
    usedId = id;
    knownId = id.empty() ? MakeId() : id;
    // Set before Add, whose effects may disable this control: Forget must then find it registered.
    isKnown = true;
    ControlsRegistry::Current().Add(*this);
}

void GenericControl::OnDisabled()
{
    Forget();
    UiComponent::OnDisabled();
}

void GenericControl::Forget()
{
    if (std::exchange(isKnown, false)) ControlsRegistry::Current().Remove(*this);
}

std::string GenericControl::MakeId() const
{
    const UIView* view = Object().GetInParents<UIView>();
    if (!view) return {};
    std::string window(view->Type().Description->Name());
    if (window.ends_with(Screen)) window.resize(window.size() - Screen.size());
    return window + "/" + Name();
}

Subscription GenericControl::SetVisible(bool isVisible)
{
    // The pointer gives each wish an identity, so ending one of two equal wishes erases only that
    // one. After hide and then show, ending the show hides the control again.
    const auto wish = std::make_shared<const bool>(isVisible);
    visibility.push_back(wish);
    return Subscription([self = Ref(*this), wish] {
        if (self) std::erase(self->visibility, wish);
    });
}

Subscription GenericControl::Highlight(const HighlightSettings& settings)
{
    Ref<SceneObject> pointer;
    if (settings.ShowPointer)
    {
        pointer = Instantiate(Assets::Current().Load<SceneObject>("UI/Tutorial/Pointer"), {.Parent = &Object()});
        hand = pointer;
        const float angle = AngleFor(Element(), settings.PointerAlignment);
        pointer->GetTransform().SetLocalRotation(FromEuler({0, 0, angle}));
        pointer->Get<RectTransform>()->SetOffset(TipAt(Element().Size(), angle, settings.UsePointerRectOffset));
    }
    return Subscription([pointer, light = highlight.Acquire()]() mutable {
        light.Reset();
        if (!pointer) return;
        // IsPointedAt asks whether the hand is active, so it turns false here, whenever Destroy
        // takes effect.
        pointer->SetActive(false);
        Destroy(pointer);
    });
}

// Counts the lit controls from this one upwards, itself included. A lit button in a lit panel gets
// 2 and the panel 1, so their layers are 1001 and 1000.
int GenericControl::Depth() const
{
    int depth = 0;
    for (const SceneObject* object = &Object(); object; object = object->Parent())
        if (const auto* control = object->Get<GenericControl>()) depth += control->IsHighlighted() ? 1 : 0;
    return depth;
}

void GenericControl::Visit(CanvasWalk& walk)
{
    if (IsHidden())
    {
        walk.Now.Alpha = 0;
        walk.Now.IsOpen = false;
    }
    if (IsHighlighted())
    {
        // Outside all masks, and free of the locks of what lies around it.
        walk.BeginLayer(LightOrder + Depth());
        walk.Now.Clip = {};
        const UIView* view = Object().GetInParents<UIView>();
        walk.Now.IsSilent = view && !view->TakesTouches();
    }
    // Comes after the highlight has reset IsSilent, so a control's own lock still holds while it
    // is lit.
    if (IsLocked()) walk.Now.IsSilent = true;
}

void ButtonControl::OnPointerClick(const PointerEvent&)
{
    const auto* button = Get<Button>();
    if (!button || button->IsInteractable()) Perform();
}

} // namespace KV
