/*
 * Carries out single steps of a menu lesson by looking once a frame whether the step is done, has
 * become impossible or has taken too long. Each step replaces the guidance of the one before, and
 * the last one stays until Release(), even after a failure. All questions about windows go through
 * ReadyWindow(), which gives null unless the pre-battle is ready and the window takes touches.
 */
#include "game/tutorials/lessons/MenuGuide.h"

#include "engine/async/Waits.h"
#include "engine/core/Clock.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

// The player's seconds.
constexpr double LongestWait = 3, LongestOutOfReach = 2, Celebration = 0.8;

double Now()
{
    return Clock::Current().UnscaledNow();
}

} // namespace

Task<bool> MenuGuide::TouchAsync(std::string control, Condition isPossible, Token token, std::string area)
{
    if (!isPossible()) co_return false;
    Hold({.Control = control, .Area = area});

    bool isTouched = false;
    Ref<GenericControl> target;
    Subscription touch;
    const double start = Now();
    double lastReachable = start;
    while (!isTouched)
    {
        // Not asked again after the touch, which may well make the condition false.
        if (!isPossible()) co_return false;
        GenericControl* const present = ControlsRegistry::Current().Find(control);
        if (present && !touch)
        {
            target = Ref(*present);
            touch = present->ActionPerformed.Subscribe([&] { isTouched = true; });
            // Starts the count afresh: a control that appears after 2.5 s still gets its full 2 s
            // to become reachable.
            lastReachable = Now();
        }
        // Before the control is found, only the wait is limited; afterwards, its removal or
        // replacement ends the step.
        if (touch ? target.Get() != present : Now() - start >= LongestWait) co_return false;
        if (Guidance::IsReachable(control)) lastReachable = Now();
        if (touch && Now() - lastReachable >= LongestOutOfReach)
        {
            Log::Warning(
                fmt::format("{} can't be reached: a finger finds {}.", control, Guidance::WhatLiesAbove(control)),
                this);
            co_return false;
        }
        co_await NextFrame(token);
    }
    Hold({.Area = area}); // until the next step
    co_return true;
}

Task<bool> MenuGuide::ReachAsync(Condition isReached, Token token)
{
    const double end = Now() + LongestWait;
    // Asked before the time is, so a screen that is ready in the last frame still counts.
    while (!isReached())
    {
        if (!preBattle.IsPreBattleReady().Value() || Now() >= end) co_return false;
        co_await NextFrame(token);
    }
    co_return true;
}

Task<> MenuGuide::CelebrateAsync(Token token)
{
    Hold({.HasFade = false});
    co_await Delay(Celebration, token, Time::Unscaled);
}

void MenuGuide::Hold(const GuidedTouch& touch)
{
    auto next = std::make_unique<Guidance>(frame, views, touch); // first, so that the fade stays
    guidance = std::move(next);
}

UIView* MenuGuide::ReadyWindow() const
{
    UIView* const current = frame.Current();
    return preBattle.IsPreBattleReady().Value() && current && current->IsInteractable() ? current : nullptr;
}

bool MenuGuide::IsStartWindowReady() const
{
    const UIView* const current = ReadyWindow();
    // Compares the exact class, whereas ReadyWindow<T>() also accepts derived ones.
    return current && typeid(*current) == preBattle.StartWindow();
}

std::shared_ptr<HangarScreenViewModel> MenuGuide::Hangar() const
{
    const auto* window = ReadyWindow<HangarScreen>();
    return window ? window->GetViewModel() : nullptr;
}

std::string MenuGuide::VehicleOnShow() const
{
    const auto hangar = Hangar();
    const auto vehicle = hangar ? hangar->SelectedVehicle.Value() : nullptr;
    const bool isFree = vehicle && !hangar->IsProjectileSelectionOpen.Value() && !hangar->IsTankSelectionOpen.Value();
    return isFree ? vehicle->VehicleId.Value() : std::string();
}

} // namespace KV
