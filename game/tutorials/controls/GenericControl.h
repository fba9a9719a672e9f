#pragma once

#include "engine/core/CountedLock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/UiComponent.h"
#include "game/common/UsingEngine.h"

#include <memory>
#include <string>
#include <vector>

namespace KV
{

/// From where the hand points at a control.
enum class PointerAlignment
{
    Bottom = 0,
    Top = 180,
    Left = -45,
    Right = 45
};
BOOST_DESCRIBE_ENUM(PointerAlignment, Bottom, Top, Left, Right)

struct HighlightSettings
{
    KV::PointerAlignment PointerAlignment = KV::PointerAlignment::Bottom; // the other side where the screen ends
    bool ShowPointer = true;
    bool UsePointerRectOffset = false; // on the rim of the control, not a little inside

    BOOST_DESCRIBE_CLASS(HighlightSettings, (), (PointerAlignment, ShowPointer, UsePointerRectOffset), (), ())
};

/// An element that lessons know by name. Without an authored id it is that of its window without "Screen", and its own:
/// "Hangar/Equip".
///
///     "GenericControl": "Button_MoveForward"
///     "ButtonControl": "Weapon_{WeaponId}"
///
/// Each of the functions below holds until its subscription ends, and several may hold at a time.
class GenericControl : public UiComponent
{
public:
    const std::string& Id() const { return knownId; }

    /// Touches end on it, and nobody hears of them.
    Subscription Lock() { return lock.Acquire(); }

    /// It lies above the fade, whole, with all below it, and a hand points at it.
    Subscription Highlight(const HighlightSettings& settings);

    /// While it is hidden it keeps its place. Of several wishes the latest one decides.
    Subscription SetVisible(bool isVisible);

    /// The player has done what it is for.
    Event<> ActionPerformed;

    void Perform() { ActionPerformed.Raise(); }

    bool IsHidden() const { return !visibility.empty() && !*visibility.back(); }

    bool IsLocked() const { return lock.IsHeld().Value(); }

    bool IsHighlighted() const { return highlight.IsHeld().Value(); }

    bool IsPointedAt() const { return hand && hand->IsActive(); }

    void OnDisabled() override;
    void Update() override;
    void Visit(CanvasWalk& walk) override;

    static void Mark(Marks<GenericControl>& marks) { marks[&GenericControl::id].Main(); }

private:
    void Forget();
    std::string MakeId() const;
    int Depth() const;

    std::string id;              // as authored or bound
    std::string usedId, knownId; // what it was when the control was registered, and what was made of it
    bool isKnown = false;
    CountedLock lock, highlight;
    std::vector<std::shared_ptr<const bool>> visibility; // wishes
    Ref<SceneObject> hand;                               // the latest one

    BOOST_DESCRIBE_CLASS(GenericControl, (UiComponent), (Perform), (), (id))
};

/// A button, whose click is its action. It stands before the Button: what that does may take it away.
class ButtonControl : public GenericControl, public IPointerClickHandler
{
public:
    void OnPointerClick(const PointerEvent& event) override;

private:
    BOOST_DESCRIBE_CLASS(ButtonControl, (GenericControl), (), (), ())
};

} // namespace KV
