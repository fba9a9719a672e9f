/*
 * Edits one line of text through a caret and an anchor, between which the selection lies. Focus
 * subscribes to window events, which Take hands on to TakeKey, TakeCommand or Insert, and Blur
 * ends those subscriptions. What people change ends in Edit, which updates the label and then
 * tells the bound variable and the command. Text from the binding comes in through SetContent,
 * which writes nothing back. Pointers and keys move the caret through MoveCaret, which also ends
 * the protection that SelectAll gives to a selection.
 */
#include "engine/ui/InputField.h"

#include "engine/host/Application.h"
#include "engine/host/Device.h"
#include "engine/scene/SceneObject.h"

#include <cmath>

namespace Engine
{

namespace
{

/// The beginning of a text, at most so many characters, without those that show nothing.
std::string Typable(std::string_view text, int most)
{
    std::string clean;
    // Skipped characters do not count: "a\nbc" with a limit of 2 gives "ab". A limit of 0 or less
    // gives an empty text.
    for (int count = 0; !text.empty() && count < most;)
    {
        const char32_t character = TakeCharacter(text);
        if (character < ' ' || (character >= 0x7f && character < 0xa0)) continue;
        AppendCharacter(clean, character);
        count++;
    }
    return clean;
}

int CountCharacters(std::string_view text)
{
    int count = 0;
    for (; !text.empty(); count++)
        TakeCharacter(text);
    return count;
}

} // namespace

void InputField::OnCreated()
{
    slots.On(
        Value,
        [this](const std::string& text) {
            // Edit changes content before it sets Value, so its own text coming back is equal here
            // and the caret stays. A different answer from the view model replaces the content and
            // puts the caret at its end.
            if (text != content) SetContent(text);
        },
        [this] { SetContent(""); });
    slots.On(Edited);
}

void InputField::OnEnabled()
{
    Graphic::OnEnabled();
    slots.Connect(*this);
    Show();
}

void InputField::OnDisabled()
{
    Blur();
    slots.Disconnect();
    Graphic::OnDisabled();
}

void InputField::SetContent(std::string_view text)
{
    content = Typable(text, MaxLength > 0 ? MaxLength : std::numeric_limits<int>::max());
    caret = anchor = content.size();
    Show();
}

// ---- Focus

void InputField::Focus()
{
    if (isFocused || !Interactable || !IsActive()) return;
    isFocused = true;
    Application& application = Application::Current();
    focusedSince = Clock::Current().UnscaledNow();
    events = application.OnWindowEvent(WindowLayer::Typing, [this](const WindowEvent& event) { return Take(event); });
    focusLost = application.FocusChanged.Subscribe([this](bool isThere) {
        if (!isThere) Blur();
    });
    Redraw();
    FocusChanged.Raise(true);
}

void InputField::Blur()
{
    // The flag falls before the event is raised, so a Blur from within a handler returns here and
    // the loss is told once.
    if (!std::exchange(isFocused, false)) return;
    events.Reset();
    focusLost.Reset();
    Redraw();
    FocusChanged.Raise(false);
}

void InputField::OnPointerDown(const PointerEvent& event)
{
    Focus();
    constexpr double doubleTap = 0.4;
    const double now = Clock::Current().UnscaledNow();
    // After SelectAll keptUntil is infinite, so the next tap keeps the selection. If that is at
    // 10.0, another up to 10.4 keeps it too; a later one places the caret. Focus has to come
    // first: a handler of FocusChanged may call SelectAll, and this same touch must then respect
    // it.
    isTouchSpent = now < keptUntil && caret != anchor;
    if (isTouchSpent)
        keptUntil = now + doubleTap;
    else
        MoveCaret(PlaceAt(event.Position), false);
}

void InputField::OnDragBegin(const PointerEvent& event)
{
    // The finger has already moved when a drag begins, so the anchor goes to where it was pressed.
    // OnDrag then moves only the caret.
    if (!isTouchSpent) MoveCaret(PlaceAt(event.PressPosition), false);
}

void InputField::OnDrag(const PointerEvent& event)
{
    if (!isTouchSpent) MoveCaret(PlaceAt(event.Position), true);
}

// ---- Typing

/// True for what nobody else should hear of.
bool InputField::Take(const WindowEvent& event)
{
    // While focused, text and key presses are kept from others, even keys that do nothing here.
    // Releases pass on, and so does a touch elsewhere, which still reaches what it was meant for
    // after the field has let go.
    if (const auto* text = std::get_if<TextEvent>(&event)) return Insert(text->Text), true;
    if (const auto* key = std::get_if<KeyEvent>(&event)) return key->IsDown && TakeKey(*key);
    const auto* touch = std::get_if<TouchEvent>(&event);
    if (touch && touch->What == TouchEvent::Kind::Down && !Element().ContainsScreenPoint({touch->X, touch->Y})) Blur();
    return false;
}

bool InputField::TakeKey(const KeyEvent& key)
{
    if (key.Control)
        TakeCommand(key.Key);
    else if (key.Key == "Left" || key.Key == "Right")
    {
        const bool isLeft = key.Key == "Left";
        // With bytes 1 to 3 selected, Left goes to 1 and Right to 3, wherever the caret was. With
        // Shift the caret moves by one letter and the anchor stays.
        const bool jumps = caret != anchor && !key.Shift; // to that end of what is selected
        MoveCaret(jumps ? (isLeft ? First() : Last()) : Neighbour(isLeft ? -1 : 1), key.Shift);
    }
    else if (key.Key == "Home" || key.Key == "End")
        MoveCaret(key.Key == "Home" ? 0 : content.size(), key.Shift);
    else if (key.Key == "Backspace" || key.Key == "Delete")
    {
        // With nothing selected, the letter beside the caret is selected and removed whole, even
        // if it takes several bytes. At either end of the text Neighbour returns the caret's own
        // place, and Edit has nothing to do.
        if (caret == anchor) anchor = Neighbour(key.Key == "Backspace" ? -1 : 1);
        Edit(First(), Last(), "");
    }
    else if (key.Key == "Return")
    {
        Blur();
        Submitted.Raise();
    }
    else if (key.Key == "Escape")
        Blur();
    return true;
}

void InputField::TakeCommand(const std::string& key)
{
    Device& device = Application::Current().Device();
    if (key == "A")
    {
        SelectAll();
        keptUntil = 0; // a click ends it
    }
    if ((key == "C" || key == "X") && caret != anchor) device.SetClipboardText(Selected());
    if (key == "X") Edit(First(), Last(), "");
    if (key == "V") Insert(device.ClipboardText());
}

void InputField::SelectAll()
{
    anchor = 0;
    MoveCaret(content.size(), true);
    // Has to follow MoveCaret, which sets it to 0.
    keptUntil = std::numeric_limits<double>::infinity();
}

std::string InputField::Selected() const
{
    return content.substr(First(), Last() - First());
}

void InputField::Insert(std::string_view text)
{
    // What is selected will be replaced, so its characters count as free: a limit of 10 with 8
    // present and 3 of them selected leaves room for 5.
    const int room = MaxLength > 0 ? MaxLength - CountCharacters(content) + CountCharacters(Selected())
                                   : std::numeric_limits<int>::max();
    Edit(First(), Last(), Typable(text, room));
}

void InputField::Edit(std::size_t from, std::size_t to, std::string_view text)
{
    if (from == to && text.empty()) return;
    content.replace(from, to - from, text);
    caret = anchor = from + text.size();
    Show();
    const Pin memory(*this, "an edit");
    // Content, caret and label are complete before other code hears of the edit. Both calls get
    // copies, since a handler may replace content meanwhile; Edited then gets the text as it
    // stands after Value was set.
    Value.Set(std::string(content)); // the view model may make another text of it
    Edited.Execute(std::string(content));
}

void InputField::Show()
{
    if (Label) Label->Content = content;
    if (Placeholder) Placeholder->SetActive(content.empty());
    Redraw();
}

// ---- Caret

void InputField::MoveCaret(std::size_t place, bool selects)
{
    caret = place;
    if (!selects) anchor = place;
    keptUntil = 0;
    // Restarts the blinking, so that the caret is seen right after it has moved.
    focusedSince = Clock::Current().UnscaledNow();
    Redraw();
}

/// Marks and joiners belong to the letter that they change.
std::size_t InputField::Neighbour(int direction) const
{
    if (!Label) return caret;
    // The end of the text is the answer when no letter lies further on. All letters are compared,
    // so their order does not matter: with letters at bytes 0, 1 and 3 and the caret at 1, left
    // gives 0 and right gives 3.
    std::size_t found = direction < 0 ? 0 : content.size();
    for (const TextLayout::Letter& letter : Label->Arranged().Letters())
    {
        const auto place = static_cast<std::size_t>(letter.Character);
        if (direction < 0 && place < caret) found = std::max(found, place);
        if (direction > 0 && place > caret) found = std::min(found, place);
    }
    return found;
}

std::size_t InputField::PlaceAt(Vec2 screenPoint) const
{
    const std::optional<Vec2> point = Label ? Label->Element().FromScreen(screenPoint) : std::nullopt;
    return point ? static_cast<std::size_t>(Label->CharacterAt(*point)) : caret;
}

void InputField::LateUpdate()
{
    if (!isFocused) return;
    constexpr double blink = 0.5;
    const double time = Clock::Current().UnscaledNow() - focusedSince;
    // Seen in the first half of each second: at 0.3 and 1.2, but not at 0.7. Only a switch asks
    // for a redraw, so the mesh is not renewed in each frame.
    const bool isSeen = std::fmod(time, 2 * blink) < blink;
    if (std::exchange(isCaretSeen, isSeen) != isSeen) Redraw();
}

/// Lies below the label.
void InputField::Draw(CanvasMesh& mesh)
{
    if (!isFocused || !Label) return;
    const auto placeOf = [&](std::size_t character) {
        return Label->Element().Convert(Label->PlaceOf(static_cast<int>(character)), Element());
    };
    const float height = Label->Arranged().LineHeight();
    const auto add = [&](Vec2 from, float width, Engine::Color color) {
        // The box starts a quarter of the line height below the letter's place: at a height of 40
        // it reaches from 10 below to 30 above.
        const Vec2 bottom = from - Vec2(0, height * 0.25f);
        mesh.AddBox({bottom, bottom + Vec2(width, height)}, color);
    };
    if (caret != anchor)
        add(placeOf(First()), placeOf(Last()).x - placeOf(First()).x, Selection);
    else if (isCaretSeen)
        add(placeOf(caret) - Vec2(2, 0), 4, Color);
}

} // namespace Engine
