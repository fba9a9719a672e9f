#pragma once

#include "engine/core/Subscription.h"
#include "engine/host/WindowEvent.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/binding/Slot.h"
#include "engine/ui/text/Text.h"

namespace Engine
{

/// Lets people type one line into a text below it:
///
///     "InputField": { "Value": "{Name}", "Edited": "{NameChanged}", "MaxLength": "{MaxLength}", "Label": "Label" }
///
/// A touch gives it the keyboard, one elsewhere, Enter and Escape take it away. A variable bound to Value is set after
/// each edit.
class InputField : public Graphic, public IPointerDownHandler, public IDragHandler
{
public:
    VariableSlot<std::string> Value;
    CommandSlot<std::string> Edited; // gets the text after each edit
    Event<> Submitted;               // by Enter

    Ref<Text> Label;              // shows the text
    Ref<SceneObject> Placeholder; // shown while there is none
    int MaxLength = 0;            // in characters; 0: no limit
    bool Interactable = true;
    Engine::Color Selection{0.97f, 0.7f, 0.27f, 0.5f};

    const std::string& Content() const { return content; }

    /// As if it had been typed: shortened to the limit, without line breaks.
    void SetContent(std::string_view text);

    bool IsFocused() const { return isFocused; }

    void Focus();
    void Blur();
    Event<bool> FocusChanged;

    /// The next tap or double tap keeps it so: on a phone one touches a field before typing into it.
    void SelectAll();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void LateUpdate() override;
    void Draw(CanvasMesh& mesh) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

    void OnDragEnd(const PointerEvent&) override {}

private:
    bool Take(const WindowEvent& event);
    bool TakeKey(const KeyEvent& key);
    void TakeCommand(const std::string& key);
    void Insert(std::string_view text);
    void Edit(std::size_t from, std::size_t to, std::string_view text);
    void Show();
    void MoveCaret(std::size_t place, bool selects);
    std::size_t Neighbour(int direction) const;
    std::size_t PlaceAt(Vec2 screenPoint) const;
    std::string Selected() const;

    std::size_t First() const { return std::min(caret, anchor); }

    std::size_t Last() const { return std::max(caret, anchor); }

    Slots slots;
    std::string content;
    std::size_t caret = 0, anchor = 0; // in bytes; what lies between them is selected
    bool isFocused = false, isCaretSeen = false;
    bool isTouchSpent = false; // the present one has kept the selection
    double keptUntil = 0;      // touches before that keep it
    double focusedSince = 0;
    Subscription events, focusLost;

    BOOST_DESCRIBE_CLASS(InputField, (Graphic),
                         (Value, Edited, Label, Placeholder, MaxLength, Interactable, Selection, Focus, Blur,
                          SelectAll),
                         (), ())
};

} // namespace Engine
