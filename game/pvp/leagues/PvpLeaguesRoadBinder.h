#pragma once

#include "engine/ui/ScrollView.h"
#include "engine/ui/binding/Binder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Beside the scroll view of the leagues' road: lets the track fill up to the player's trophies, and keeps the pin in
/// sight when the road opens or somebody asks for it. Places are shares of the road, from its lower end.
class PvpLeaguesRoadBinder : public Binder
{
public:
    VariableSlot<float> reached, best;
    EventSlot<> focusRequested;
    CommandSlot<float> pinMoved; // by how much it is out of sight, below zero further down

    // Below the scroll view's content.
    Ref<RectTransform> reachedFill, bestFill, pin;

    float focusHeight = 0.35f; // where the pin then is, as a share of the view's height from below
    float focusDuration = 0.6f;

    void OnEnabled() override;
    void LateUpdate() override;

    static void Mark(Marks<PvpLeaguesRoadBinder>& marks) { marks.Needs<ScrollView>(); }

protected:
    void DeclareBindings() override;

private:
    void Focus(double seconds);

    /// How far the pin lies below the top of the content.
    float PinDepth() const;

    bool isNew = true;

    BOOST_DESCRIBE_CLASS(PvpLeaguesRoadBinder, (Binder),
                         (reached, best, focusRequested, pinMoved, reachedFill, bestFill, pin, focusHeight,
                          focusDuration),
                         (), ())
};

} // namespace KV
