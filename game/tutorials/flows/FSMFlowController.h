#pragma once

#include "engine/scene/FlowGraphOwner.h"
#include "game/hud/IViewFactory.h"
#include "game/tutorials/TutorialsConfig.h"
#include "game/tutorials/controls/ControlsRegistry.h"

namespace KV
{

class TutorialFadeScreen;

/// A lesson without code of its own: the flow graph beside it tells what happens. Whatever its steps do to controls and
/// screen ends with the lesson, and a player who can't go on for a while is free again, too.
class FSMFlowController : public TutorialFlow
{
public:
    void Construct(Scope& services, UIFrame& frame, IViewFactory& views);

    Task<LessonEnd> TeachAsync(Token token) override;

    /// From one step to any later one, until ReleaseControls.
    void Keep(Subscription effect) { effects.push_back(std::move(effect)); }

    /// The same for what keeps the player from touching things.
    void HoldBack(Subscription lock) { locks.push_back(std::move(lock)); }

    void ReleaseControls();

    /// The lesson goes on when one of these is used.
    void SetAwaited(ControlsRegistry::Filter controls) { awaited = std::move(controls); }

    TutorialFadeScreen& ShowFade();

    void HideFade() { fade.Reset(); }

private:
    Task<LessonEnd> PlayAsync(Token token);
    bool CanGoOn() const;

    Scope* services = nullptr;
    UIFrame* frame = nullptr;
    IViewFactory* views = nullptr;
    std::vector<Subscription> effects, locks;
    Subscription fade;
    ControlsRegistry::Filter awaited;

    BOOST_DESCRIBE_CLASS(FSMFlowController, (TutorialFlow), (), (), ())
};

/// The least that a lesson can be: five seconds of dusk. It is never completed.
class ExampleTutorialFlowController : public TutorialFlow
{
public:
    void Construct(UIFrame& frame, IViewFactory& views);

    Task<LessonEnd> TeachAsync(Token token) override;

private:
    UIFrame* frame = nullptr;
    IViewFactory* views = nullptr;

    BOOST_DESCRIBE_CLASS(ExampleTutorialFlowController, (TutorialFlow), (), (), ())
};

} // namespace KV
