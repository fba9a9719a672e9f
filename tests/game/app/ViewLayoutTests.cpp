/*
 * Opens each registered view on several sizes of phone and in two languages, and reports texts
 * that don't fit and buttons that are too small, out of the safe area or on top of each other.
 * Inspector fills a view with sample values, and Inspection takes one picture of the screen and
 * lists its faults. As the samples switch on everything at once, each fault is tried again with
 * flags switched off one by one, and only what remains is reported. Faults hold plain pointers to
 * scene objects, so they are of use only while the view exists.
 */
#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Device.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvases.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/binding/SampleViewModel.h"
#include "engine/ui/text/Text.h"
#include "game/hud/UIFrameExtensions.h"
#include "tests/game/app/PlayedGame.h"

#include <algorithm>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <map>
#include <set>

using namespace KV;

namespace
{

constexpr float SmallestTarget = 96; // units of the canvas: half as many points on a phone

struct Phone
{
    const char* Size;
    Device::Margins Notches;
};

// Goes up to the root first, so the names read from the top down, with slashes between them.
std::string PathOf(const SceneObject& object)
{
    return (object.Parent() ? PathOf(*object.Parent()) + "/" : "") + object.Name();
}

// Allows one unit on each side: 0 to 100 still lies within 1 to 99, but not within 2 to 98.
bool Lies(const Rect& inner, const Rect& outer)
{
    return Max(inner.Min + Vec2(1), outer.Min) == inner.Min + Vec2(1) &&
           Min(inner.Max - Vec2(1), outer.Max) == inner.Max - Vec2(1);
}

/// What is wrong with an element, or between two of them.
struct Fault
{
    const SceneObject* Element;
    const SceneObject* Other;
    std::string What, Details = {};

    // Leaves out the details, since a size may change when flags are switched and it is still the
    // same fault.
    bool IsLike(const Fault& other) const
    {
        return Element == other.Element && Other == other.Other && What == other.What;
    }

    std::string ToText() const
    {
        return PathOf(*Element) + (Other ? " and " + PathOf(*Other) : "") + " " + What + Details;
    }
};

/// Looks at all that the screen shows at this moment with the eyes and thumbs of a player.
class Inspection
{
public:
    Inspection(const Rect& safe, float scale) : safe(safe), scale(scale)
    {
        CanvasWalk walk;
        walk.Run(Canvases::Current().Roots());
        walk.Each([this](const CanvasWalk::Item& item) {
            if (item.State.Alpha == 0) return;
            const Rect place = item.Graphic->Element().ScreenRect();
            if (!Lies(place, item.State.Clip.Area)) return; // scrolled away, or partly so
            seen.insert(&item.Graphic->Object());
            if (auto* text = item.Graphic->As<Text>()) Read(*text);
            if (item.State.TakesTouches() && item.Graphic->IsTouchTarget) NoteTarget(*item.Graphic, place);
        });
        // Only after the walk, because a button's area grows with each of its graphics. Each
        // target is compared with those after it, so a pair is looked at once.
        for (auto target = targets.begin(); target != targets.end(); ++target)
            CheckTarget(target);
    }

    const std::vector<Fault>& Faults() const { return faults; }

    // Tells a fault that was mended from one whose elements are just not on the screen now.
    bool Shows(const Fault& fault) const
    {
        return seen.contains(fault.Element) && (!fault.Other || seen.contains(fault.Other));
    }

    bool Finds(const Fault& fault) const
    {
        return std::ranges::any_of(faults, [&](const Fault& found) { return found.IsLike(fault); });
    }

private:
    using Targets = std::map<const SceneObject*, Rect>;

    void Expect(bool isTrue, Fault fault)
    {
        if (!isTrue) faults.push_back(std::move(fault));
    }

    void Read(Text& text)
    {
        const TextLayout& layout = text.Arranged();
        // The margins are taken off, so this is the space left for the letters.
        const Vec2 room =
            text.Element().Size() - Vec2(text.Margins.Along(LayoutAxis::Width), text.Margins.Along(LayoutAxis::Height));
        const std::string words = ": " + text.Content.ToText();
        const auto expect = [&](bool isTrue, const char* otherwise) {
            Expect(isTrue, {&text.Object(), nullptr, otherwise, words});
        };
        for (const TextLayout::Line& line : layout.Lines())
        {
            expect(!line.IsCut, "is cut off");
            // The last line ends with the text and tears nothing. A line that ends at 0 has no
            // letter before its end to look at.
            if (line.End == static_cast<int>(layout.Letters().size()) || line.End == 0) continue;
            const TextLayout::Letter& last = layout.Letters()[line.End - 1];
            // A line may end only where a break is allowed or was asked for; elsewhere a word was
            // split for want of width.
            expect(last.CanBreakAfter || last.EndsLine, "has a torn word");
        }
        expect(layout.Extent().x <= room.x + 1, "is too long for its element");
        const float leading = layout.LineHeight() / 4; // empty above and below the letters
        expect(layout.Extent().y <= room.y + leading, "is too high for its element");
    }

    void NoteTarget(const Graphic& graphic, const Rect& place)
    {
        // The touched graphic may be only a part of the button, such as its icon, so the object
        // that handles the click is sought. Those without a Button aren't judged.
        const SceneObject* target = Pointers::ClickHandlerOf(graphic.Object());
        if (!target || !target->Get<Button>()) return;
        // The button may have no graphic of its own and would then be missing from what was seen.
        seen.insert(target);
        const auto [known, isNew] = targets.emplace(target, place);
        // The area of a button is the box around all its touchable graphics: 0 to 50 and 40 to 90
        // make 0 to 90.
        if (!isNew) known->second = {Min(known->second.Min, place.Min), Max(known->second.Max, place.Max)};
    }

    void CheckTarget(Targets::iterator target)
    {
        const auto& [object, place] = *target;
        // From pixels to units of the canvas: 180 pixels at a scale of 2 are 90 units, which is
        // less than the 95 that still pass.
        const Vec2 size = place.Size() / scale;
        Expect(std::min(size.x, size.y) >= SmallestTarget - 1,
               {object, nullptr, "is too small", fmt::format(": {:.0f}x{:.0f}", size.x, size.y)});
        // A target that covers the whole safe area, such as a background to tap on, may reach
        // beyond it.
        Expect(Lies(place, safe) || Lies(safe, place), {object, nullptr, "isn't in the safe area"});
        for (auto other = std::next(target); other != targets.end(); ++other)
            Expect(!Overlap(*target, *other), {object, other->first, "overlap"});
    }

    /// Not when a card lies between them, when one is all that lies outside the other, or when they take turns in one
    /// place.
    bool Overlap(const Targets::value_type& a, const Targets::value_type& b) const
    {
        // For areas that don't meet, the size comes out negative, so the next line sorts them out
        // too.
        const Rect common{Max(a.second.Min, b.second.Min), Min(a.second.Max, b.second.Max)};
        if (common.Size().x <= 1 || common.Size().y <= 1 || Lies(safe, a.second) || Lies(safe, b.second)) return false;
        if (Lies(a.second, b.second) && Lies(b.second, a.second)) return false;
        const SceneObject* upper = nullptr;
        // Looks at what a touch in the middle of the common area would hit. The first of the two
        // buttons is remembered; if the other follows directly, they overlap. Anything else after
        // the first, even something that takes no clicks, is the card between them. What comes
        // before both is passed over.
        for (const ElementHit& hit : Pointers::Current().HitTest(common.Center()))
        {
            const SceneObject* target = Pointers::ClickHandlerOf(hit.Element->Object());
            if (target == a.first || target == b.first)
            {
                if (upper && upper != target) return true;
                upper = target;
            }
            else if (upper)
                return false;
        }
        return false;
    }

    Rect safe;
    float scale;
    Targets targets;
    std::set<const SceneObject*> seen;
    std::vector<Fault> faults;
};

using Flags = std::vector<std::shared_ptr<AnyVariable>>;

/// Those of a sample, with those of the view models in it.
void Collect(const SampleViewModel& sample, Flags& flags)
{
    // A class that isn't registered has no members to go through, and so gives no flags.
    const TypeInfo* type = TypeRegistry::Current().Find(sample.ClassName());
    for (const Member& member : type ? type->Members() : std::span<const Member>())
    {
        const std::shared_ptr<Bindable> bindable = sample.Find(member.Name).Target;
        if (const auto variable = std::dynamic_pointer_cast<AnyVariable>(bindable))
        {
            // Only these can be switched by StaysAlone. The other values are searched just for
            // samples inside them.
            if (variable->ValueType() == typeid(bool)) flags.push_back(variable);
            if (const auto inner = std::dynamic_pointer_cast<SampleViewModel>(variable->Object()))
                Collect(*inner, flags);
        }
        else if (const auto items = std::dynamic_pointer_cast<AnyCollection>(bindable))
            for (std::size_t i = 0; i < items->Count(); i++)
                if (const auto item = std::dynamic_pointer_cast<SampleViewModel>(items->At(i))) Collect(*item, flags);
    }
}

/// Shows each screen with samples of all that its view model could ever show.
class Inspector
{
public:
    // Keeps a reference to the phone, which must outlive the inspector. The margins are set before
    // loading, so that the first layout already knows them.
    explicit Inspector(const Phone& phone) : phone(phone), game({{"size", phone.Size}})
    {
        game.application.Device().SafeMargins = phone.Notches;
        game.BeginAndLoad();
    }

    void Inspect(const TypeInfo& type)
    {
        auto& frame = game.Get<UIFrame>();
        UIView& view = FindOrCreate(frame, game.Get<IViewFactory>(), type.Id());
        const auto sample = SampleViewModel::Of(view.ViewModelType(), "@Settings/Title");
        game.application.Finish(frame.Show(view, sample));
        Flags flags;
        Collect(*sample, flags);
        for (const char* language : {"en", "de"})
        {
            // The layout depends on the length of the words, so a second passes before it is
            // judged.
            Localization::Find()->Select(language);
            game.Play(1);
            for (const Fault& fault : Look().Faults())
                if (StaysAlone(fault, flags)) ADD_FAILURE() << phone.Size << ", " << language << ": " << fault.ToText();
        }
        // Hidden again, so that the next view is judged without this one.
        game.application.Finish(frame.Hide(view));
    }

private:
    Inspection Look()
    {
        Canvas& canvas = *game.Get<UIFrame>().Get<Canvas>();
        Rect safe = canvas.PixelRect();
        // Min is the lower left corner, so the bottom margin is added there and the top one taken
        // off Max.
        safe.Min += Vec2(phone.Notches.Left, phone.Notches.Bottom);
        safe.Max -= Vec2(phone.Notches.Right, phone.Notches.Top);
        return Inspection(safe, canvas.ScaleFactor());
    }

    /// Much of what a view model can show is never there at the same time. So everything else is switched off: where
    /// that mends the fault, there was none.
    bool StaysAlone(const Fault& fault, const Flags& flags)
    {
        const auto set = [&](AnyVariable& flag, bool value) { flag.Assign(&value); };
        bool stays = true;
        for (const auto& flag : flags)
        {
            set(*flag, false);
            // One short step, so that the view takes up the new value before it is looked at.
            game.application.Step(0.01);
            const Inspection now = Look();
            // A flag whose absence hides the elements is needed to see them and goes back on. If
            // they stay and the fault is gone, it came from the flag and isn't reported. Otherwise
            // the flag stays off, so the view grows emptier with each round.
            if (!now.Shows(fault))
                set(*flag, true);
            else if (!(stays = now.Finds(fault)))
                break;
        }
        // The samples count as having all flags on, so this brings back the state in which the
        // next fault was found.
        for (const auto& flag : flags)
            set(*flag, true);
        game.Play(0.5);
        return stays;
    }

    const Phone& phone;
    PlayedGame game;
};

TEST(Views, SuitEyesAndThumbsOnAllPhones)
{
    // The size is fixed when a game starts, so each phone gets a game of its own. The views come
    // from the registry, so a new one is inspected as soon as it is registered.
    for (const Phone& phone : {Phone{"540x960", {}}, Phone{"540x1200", {0, 24, 0, 48}}, Phone{"960x1280", {}}})
    {
        Inspector inspector(phone);
        for (const TypeInfo* type : TypeRegistry::Current().Derived(TypeOf<UIView>()))
            inspector.Inspect(*type);
    }
}

} // namespace
