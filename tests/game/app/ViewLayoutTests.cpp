#include "engine/data/Localization.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Device.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvases.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/SampleViewModel.h"
#include "engine/ui/Text.h"
#include "game/hud/UIFrameExtensions.h"
#include "tests/game/app/PlayedGame.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <map>

using namespace KV;

namespace
{

constexpr float SmallestTarget = 96; // units of the canvas: half as many points on a phone

struct Phone
{
    const char* Size;
    Device::Margins Notches;
};

std::string PathOf(const SceneObject& object)
{
    return (object.Parent() ? PathOf(*object.Parent()) + "/" : "") + object.Name();
}

bool Lies(const Rect& inner, const Rect& outer)
{
    return Max(inner.Min + Vec2(1), outer.Min) == inner.Min + Vec2(1) &&
           Min(inner.Max - Vec2(1), outer.Max) == inner.Max - Vec2(1);
}

/// What is wrong for the eyes and thumbs of a player with all that the screen shows at this moment.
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
            if (auto* text = item.Graphic->As<Text>()) Read(*text);
            if (item.State.TakesTouches() && item.Graphic->IsTouchTarget) NoteTarget(*item.Graphic, place);
        });
        for (auto a = targets.begin(); a != targets.end(); ++a)
            CheckTarget(a);
    }

private:
    using Targets = std::map<SceneObject*, Rect>;

    void Read(Text& text)
    {
        const TextLayout& layout = text.Arranged();
        const Vec2 room =
            text.Element().Size() - Vec2(text.Margins.Along(LayoutAxis::Width), text.Margins.Along(LayoutAxis::Height));
        const std::string what = "\"" + text.Content.ToText() + "\" of " + PathOf(text.Object());
        for (const TextLayout::Line& line : layout.Lines())
        {
            EXPECT_FALSE(line.IsCut) << what << " is cut off";
            if (line.End == static_cast<int>(layout.Letters().size()) || line.End == 0) continue;
            const TextLayout::Letter& last = layout.Letters()[line.End - 1];
            EXPECT_TRUE(last.CanBreakAfter || last.EndsLine) << what << " has a torn word";
        }
        EXPECT_LE(layout.Extent().x, room.x + 1) << what << " is too long";
        EXPECT_LE(layout.Extent().y, room.y + 1) << what << " is too high";
    }

    void NoteTarget(const Graphic& graphic, const Rect& place)
    {
        SceneObject* target = Pointers::ClickHandlerOf(graphic.Object());
        if (!target || !target->Get<Button>()) return;
        const auto [known, isNew] = targets.emplace(target, place);
        if (!isNew) known->second = {Min(known->second.Min, place.Min), Max(known->second.Max, place.Max)};
    }

    void CheckTarget(Targets::iterator target) const
    {
        const auto& [object, place] = *target;
        const std::string name = PathOf(*object);
        const Vec2 size = place.Size() / scale;
        EXPECT_GE(std::min(size.x, size.y), SmallestTarget - 1) << name << " is " << size.x << "x" << size.y;
        EXPECT_TRUE(Lies(place, safe) || Lies(safe, place)) << name << " isn't in the safe area";
        for (auto other = std::next(target); other != targets.end(); ++other)
            EXPECT_FALSE(Overlap(*target, *other)) << name << " and " << PathOf(*other->first) << " overlap";
    }

    /// Not when a card lies between them, and not when one is all that lies outside the other.
    bool Overlap(const Targets::value_type& a, const Targets::value_type& b) const
    {
        const Rect common{Max(a.second.Min, b.second.Min), Min(a.second.Max, b.second.Max)};
        if (common.Size().x <= 1 || common.Size().y <= 1 || Lies(safe, a.second) || Lies(safe, b.second)) return false;
        const SceneObject* upper = nullptr;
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
};

/// Each screen is opened with samples of all that its view model could ever show.
TEST(Views, SuitEyesAndThumbsOnAllPhones)
{
    for (const Phone& phone : {Phone{"540x960", {}}, Phone{"540x1200", {0, 24, 0, 48}}, Phone{"960x1280", {}}})
    {
        PlayedGame game({{"size", phone.Size}});
        game.application.Device().SafeMargins = phone.Notches;
        game.BeginAndLoad();
        auto& frame = game.Get<UIFrame>();
        Canvas& canvas = *frame.Get<Canvas>();
        Rect safe = canvas.PixelRect();
        safe.Min += Vec2(phone.Notches.Left, phone.Notches.Bottom);
        safe.Max -= Vec2(phone.Notches.Right, phone.Notches.Top);

        for (const TypeInfo* type : TypeRegistry::Current().Derived(TypeOf<UIView>()))
        {
            UIView& view = FindOrCreate(frame, game.Get<IViewFactory>(), type->Id());
            game.application.Finish(frame.Show(view, SampleViewModel::Of(view.ViewModelType(), "@Settings/Title")));
            for (const char* language : {"en", "de"})
            {
                SCOPED_TRACE(std::string(type->Name()) + ", " + phone.Size + ", " + language);
                Localization::Find()->Select(language);
                game.Play(1);
                Inspection(safe, canvas.ScaleFactor());
            }
            game.application.Finish(frame.Hide(view));
        }
    }
}

} // namespace
