/*
 * Runs the opening of one chest and the flight of its cards. BeginReveal starts three coroutines:
 * two pass the strike and the burst on to observables, and the third waits for the lid, opens the
 * chest in the service and reveals the cards one after another. Continue then plays the granting
 * animations and completes the result for which the window's owner waits. The binder answers a
 * reveal with four tweens that end at the card's own place.
 */
#include "game/meta/chests/DailyChestScreen.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/ui/layout/Layout.h"

namespace KV
{

// Seconds of the player's time.
constexpr double FirstCardDelay = 0.04, MaxCardStep = 0.22, CardsSpan = 1.2, LastCardLanding = 0.3,
                 ContinueDelay = 0.15;

void DailyChestScreenViewModel::OnEnabled()
{
    WhileEnabled(Continue.Subscribe([this] {
        // ShowContinue is also the guard: the first press clears it, so a second one can't start
        // the taking again.
        if (!ShowContinue.Value()) return;
        ShowContinue.Set(false);
        Forget(TakeAsync(Activity()), this);
    }));
}

void DailyChestScreenViewModel::OnDisabled()
{
    for (const auto& card : Cards)
        card->Content().Disable();
    // Releases the waiter when the window goes early. After a finished TakeAsync the result is
    // already true, and this changes nothing.
    result.TrySetResult(false);
}

Task<bool> DailyChestScreenViewModel::WaitForResultAsync(Token token)
{
    return Abandonable(result.GetTask(), std::move(token));
}

void DailyChestScreenViewModel::BeginReveal()
{
    // The flag is exchanged only while enabled, so a call that comes too early doesn't use up the
    // single start.
    if (!IsEnabled() || std::exchange(hasBegun, true)) return;
    presentation->Play();
    Forget(FollowStrikeAsync(Activity()), this);
    Forget(FollowBurstAsync(Activity()), this);
    Forget(RevealAsync(Activity()), this);
}

Task<> DailyChestScreenViewModel::FollowStrikeAsync(Token activity)
{
    if (co_await presentation->WaitStruckAsync(activity)) HasChestStruck.Set(true);
}

Task<> DailyChestScreenViewModel::FollowBurstAsync(Token activity)
{
    if (co_await presentation->WaitBurstAsync(activity)) HasChestBurst.Set(true);
}

/// A chest that can't be opened ends the window, or the player would stand before it for ever.
Task<> DailyChestScreenViewModel::RevealAsync(Token activity)
{
    // A chest that never reports still gives true once the time limit is over, and is dealt all
    // the same.
    if (!co_await presentation->WaitOpenedAsync(activity)) co_return;
    const Outcome<> dealt = co_await Settle(DealAsync(activity));
    // Checked before the failure, so that a window closed in the middle of the deal is not logged
    // as an error.
    if (activity.IsCancelled()) co_return;
    if (dealt.IsFailed())
    {
        Log::Exception(dealt.Failure(), this);
        // The caller takes true for a taken chest, consumes it and goes on to the next; false ends
        // the series.
        result.TrySetResult(chest->Opened);
        co_return;
    }
    AreCardsOut.Set(true);
    if (co_await UnlessCancelled(Delay(ContinueDelay, activity, Time::Unscaled))) ShowContinue.Set(true);
}

Task<> DailyChestScreenViewModel::DealAsync(Token activity)
{
    // Fills Cards before the first pause, because the step below depends on their number.
    OpenChest();
    for (const auto& card : Cards)
    {
        card->Content().Enable();
        card->Content().PrepareGrantingAnimation();
    }
    haptics.Play(HapticPreset::HeavyImpact);
    co_await Delay(FirstCardDelay, activity, Time::Unscaled);
    // Many cards come faster, so that the deal stays within CardsSpan: 4 cards take the full 0.22
    // seconds each, 10 cards 1.2 / 10 = 0.12. The lower bound of 1 avoids a division by zero when
    // there are none.
    const double step = std::min(MaxCardStep, CardsSpan / static_cast<double>(std::max<std::size_t>(1, Cards.Count())));
    for (std::size_t i = 0; i < Cards.Count(); i++)
    {
        if (i > 0) co_await Delay(step, activity, Time::Unscaled);
        Cards[i]->IsRevealed.Set(true);
    }
    co_await Delay(LastCardLanding, activity, Time::Unscaled);
}

void DailyChestScreenViewModel::OpenChest()
{
    // If the service refuses, Cards stays empty; the deal still runs to its end and Continue
    // appears.
    if (!chests.OpenPending(*chest)) return;
    for (const ProjectileCardsGrant& grant : chest->Grants)
        Cards.Add(std::make_shared<DailyChestCardViewModel>(cards.Create(grant, false, std::vector<ItemValue>())));
    // Added after the cards, so it is revealed last.
    if (chest->Converted.Value > 0)
        Cards.Add(std::make_shared<DailyChestSoftCurrencyViewModel>(
            tiles.Create(std::make_shared<InventoryItemContent>(chest->Converted.Item, chest->Converted.Value))));
}

Task<> DailyChestScreenViewModel::TakeAsync(Token activity)
{
    std::vector<std::shared_ptr<RewardContentViewModel>> tiles;
    for (const auto& card : Cards)
        tiles.push_back(Keep(card->Content()));
    co_await PlayGrantingAnimations(std::move(tiles), activity);
    if (!activity.IsCancelled()) result.TrySetResult(true);
}

void DailyChestCardDropBinder::DeclareBindings()
{
    // RevealAtOnce raises its event before it sets the flag, so isSettled is already true here and
    // the card doesn't fly. A value of false clears that mark and hides the card until the next
    // reveal.
    On(isRevealed, [this](bool value) {
        if (value && !isSettled)
            Fly();
        else if (!value)
        {
            isSettled = false;
            Settle(0);
        }
    });
    On(finishReveal, [this] {
        isSettled = true;
        Settle(1);
    });
}

void DailyChestCardDropBinder::OnDisabled()
{
    // A card disabled in mid-flight would otherwise stay displaced and half transparent.
    isSettled = true;
    Settle(1);
    Binder::OnDisabled();
}

/// Where it belongs, whatever it did.
void DailyChestCardDropBinder::Settle(float alpha)
{
    // Running tweens must stop first, or they would write over the values set below.
    for (Tween& tween : tweens)
        tween.Cancel();
    if (root)
    {
        root->SetOffset({});
        root->SetLocalScale(Vec3(1));
        root->SetLocalRotation({});
    }
    if (canvasGroup) canvasGroup->Alpha = alpha;
}

void DailyChestCardDropBinder::Fly()
{
    // Also brings the card back to its resting place, from which FindOrigin measures; an offset
    // left over from an earlier flight would falsify the way.
    Settle(0);
    const auto options = [](Ease ease) { return TweenOptions{.Easing = ease}; };
    const Ref<RectTransform> card = root;
    tweens = {Animate(
                  FindOrigin(), Vec2(), flightDuration, [card](Vec2 at) { card->SetOffset(at); }, options(flightEase)),
              Animate(
                  startScale, 1.f, scaleDuration, [card](float size) { card->SetLocalScale(Vec3(size)); },
                  options(scaleEase)),
              Animate(
                  startAngle, 0.f, rotationDuration,
                  [card](float angle) { card->SetLocalRotation(FromEuler({0, 0, angle})); }, options(rotationEase)),
              Animate(0.f, 1.f, fadeDuration, [group = canvasGroup](float alpha) { group->Alpha = alpha; })};
}

/// Measured from the card's place.
Vec2 DailyChestCardDropBinder::FindOrigin() const
{
    // Goes up from this object, so the origin under the nearest ancestor wins. If there is none,
    // the offset is zero and the card only grows, turns and fades in where it lies.
    for (const SceneObject* above = &Object(); above; above = above->Parent())
        if (const auto* origin = above->GetInChildren<DailyChestCardOrigin>())
        {
            // New cards may not have been laid out yet, and their positions would be stale. The
            // card container is expected exactly two levels above root.
            if (auto* cards = static_cast<RectTransform*>(root->Parent()->Parent())) Layout::RebuildNow(*cards);
            const Transform& parent = *root->Parent();
            // Both points are brought into the parent's space before they are subtracted: an
            // origin at (0, 300) and a card at (100, 50) give (-100, 250).
            const Vec3 way =
                parent.ToLocalPoint(origin->GetTransform().Position()) - parent.ToLocalPoint(root->Position());
            return {way.x, way.y};
        }
    return {};
}

} // namespace KV
