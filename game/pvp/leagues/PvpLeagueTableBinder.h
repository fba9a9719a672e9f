#pragma once

#include "engine/ui/Mask.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/binding/Binder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

class PvpLeagueScreenViewModel;
struct PvpLeagueTableGeometry;

/// Beside the list of a league's table: tells the view model how much of it can be seen, and follows the player's row
/// on its way.
class PvpLeagueTableBinder : public Binder
{
public:
    EventSlot<> focusRequested; // scrolls to the player
    Ref<Mask> playerMask;       // cuts off the player's row at the edges of the list, unless it flies
    Ref<RectTransform> playerRow;
    float rowHeight = 132, rowSpacing = 12;

    void OnEnabled() override;
    void LateUpdate() override;

    static void Mark(Marks<PvpLeagueTableBinder>& marks) { marks.Needs<ScrollView>(); }

protected:
    void DeclareBindings() override;

private:
    void FocusPlayer();
    PvpLeagueScreenViewModel* Model() const;
    PvpLeagueTableGeometry GeometryOf(const PvpLeagueScreenViewModel& model) const;

    bool isNew = true;

    BOOST_DESCRIBE_CLASS(PvpLeagueTableBinder, (Binder), (focusRequested, playerMask, playerRow, rowHeight, rowSpacing),
                         (), ())
};

} // namespace KV
