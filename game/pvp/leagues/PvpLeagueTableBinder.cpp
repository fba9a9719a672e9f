/*
 * Keeps the scroll view and the player's row in step with the view model once a frame. LateUpdate
 * sizes the content, settles the offset, applies the player's moment, and then hands geometry and
 * offset to Arrange.
 */
#include "game/pvp/leagues/PvpLeagueTableBinder.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/binding/ViewModelComponent.h"
#include "game/pvp/leagues/PvpLeagueScreen.h"

namespace KV
{

void PvpLeagueTableBinder::DeclareBindings()
{
    On(focusRequested, [this] { FocusPlayer(); });
}

PvpLeagueScreenViewModel* PvpLeagueTableBinder::Model() const
{
    const auto* source = Object().GetInParents<ViewModelComponent>();
    return source ? source->GetViewModel<PvpLeagueScreenViewModel>().get() : nullptr;
}

PvpLeagueTableGeometry PvpLeagueTableBinder::GeometryOf(const PvpLeagueScreenViewModel& model) const
{
    return {.RowHeight = rowHeight,
            .Spacing = rowSpacing,
            .ViewHeight = Get<ScrollView>()->View().GetRect().Size().y,
            .Rows = static_cast<int>(model.Table().After.size())};
}

void PvpLeagueTableBinder::OnEnabled()
{
    Binder::OnEnabled();
    // Enabling the list again has it centre on the player again.
    isNew = true;
}

/// While it can't be scrolled by hand, and when it has just come, the player stands in its middle.
void PvpLeagueTableBinder::LateUpdate()
{
    PvpLeagueScreenViewModel* model = Model();
    if (!model || model->Table().After.empty()) return;
    auto& scroll = *Get<ScrollView>();
    const PvpLeagueTableGeometry geometry = GeometryOf(*model);
    scroll.Content->SetSize(LayoutAxis::Height, geometry.ContentHeight());
    scroll.ByHand = model->CanScroll.Value();
    // The flag is cleared only in a frame that allows scrolling by hand, because the first
    // condition cuts the second short. So the list centres once more when the motion releases it,
    // and then leaves the offset to the hand.
    if (!scroll.ByHand || std::exchange(isNew, false)) scroll.SetOffset({0, geometry.CenterOn(model->Moment().Place)});
    playerMask->SetEnabled(!model->Moment().IsFlying);
    playerRow->SetLocalScale(Vec3(model->Moment().Motion.Scale));
    // Comes last, because the visible rows depend on the offset settled above.
    model->Arrange(geometry, scroll.Offset().y);
}

void PvpLeagueTableBinder::FocusPlayer()
{
    const PvpLeagueScreenViewModel* model = Model();
    // During the motion LateUpdate sets the offset anew each frame, so a scroll started here would
    // be overridden.
    if (!model || !model->CanScroll.Value()) return;
    const Vec2 offset(0, GeometryOf(*model).CenterOn(model->Moment().Place));
    Get<ScrollView>()->ScrollTo(offset, model->Config().FocusDuration, model->Config().FocusEase);
}

} // namespace KV
