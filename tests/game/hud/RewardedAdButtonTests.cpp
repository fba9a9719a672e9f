/*
 * Checks a button that offers a reward for watching an advert, using a fake advert service. The
 * fake keeps the callback of the latest advert, so a test decides when it closes and with what
 * result, and can even answer twice or too late. The button is to pass on one result for each
 * showing, and just while that showing is still its own.
 */
#include "engine/host/Application.h"
#include "game/hud/widgets/RewardedAdButtonViewModel.h"
#include "tests/game/core/FakeAds.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class RewardedAdButton : public testing::Test
{
protected:
    Application application;
    FakeAds adverts;
    std::string heard;
    RewardedAdButtonViewModelFactory buttons{adverts};
    std::shared_ptr<RewardedAdButtonViewModel> button = buttons.Create(
        AdsPlacement::Revive, [] { return true; }, [this](bool success) { heard += success ? "paid " : "failed "; });
};

TEST_F(RewardedAdButton, HandsOverTheLatestResultAlone)
{
    button->ShowRewardedVideo.Execute();
    EXPECT_EQ(adverts.Shown, 0); // nobody sees it yet
    button->Enable();
    EXPECT_TRUE(button->IsReady.Value());
    button->ShowRewardedVideo.Execute();
    // The second click comes while the advert is open and must not start another, so one showing
    // is counted.
    button->ShowRewardedVideo.Execute();
    EXPECT_FALSE(button->IsReady.Value());
    EXPECT_EQ(adverts.Shown, 1);
    // A copy is kept because the next showing puts its own callback in this place.
    const auto closeFirst = adverts.Closed;
    closeFirst(false);
    EXPECT_TRUE(button->IsReady.Value());
    button->ShowRewardedVideo.Execute();
    // The first advert answers again after its result was taken. That answer is dropped, and the
    // second showing still gets its own.
    closeFirst(true);
    adverts.Closed(true);
    EXPECT_EQ(heard, "failed paid ");

    button->ShowRewardedVideo.Execute();
    const auto closeLost = adverts.Closed;
    // Disabling gives up the open advert. Its late success pays nothing, even though the button is
    // enabled again and waiting for another one.
    button->Disable();
    button->Enable();
    button->ShowRewardedVideo.Execute();
    closeLost(true);
    EXPECT_EQ(heard, "failed paid ");
    adverts.Closed(true);
    EXPECT_EQ(heard, "failed paid paid ");

    adverts.IsFree = true;
    // When adverts are free the reward comes directly from the click, with no callback to wait
    // for.
    button->ShowRewardedVideo.Execute();
    EXPECT_EQ(heard, "failed paid paid paid ");
}

TEST_F(RewardedAdButton, FollowsWhatIsReady)
{
    button->Enable();
    // Enabled and disabled before a step has run, the button makes no offer.
    button->Disable();
    application.Step(0.1);
    EXPECT_EQ(adverts.Offers, 0);

    button->Enable();
    adverts.Placement = AdsPlacement::None;
    // Readiness is looked up about once a second: after half a second the button still shows the
    // old answer, and after 1.1 seconds the new one.
    application.Step(0.5);
    EXPECT_TRUE(button->IsReady.Value());
    application.Step(0.5);
    application.Step(0.1);
    EXPECT_FALSE(button->IsReady.Value());
    adverts.Placement = AdsPlacement::DailyChest;
    // A change of placement is looked up at once, without waiting for the next round.
    button->Placement.Set(AdsPlacement::DailyChest);
    EXPECT_TRUE(button->IsReady.Value());
    application.Step(0.1);
    EXPECT_EQ(adverts.Offers, 1) << "only what could be had";
}

TEST_F(RewardedAdButton, LeavesTheAdvertToAnOperation)
{
    bool isAvailable = true;
    int asked = 0;
    const auto revive = buttons.CreateForOperation(
        AdsPlacement::None, [&] { return isAvailable; },
        [&] {
            asked++;
            isAvailable = false;
        });
    revive->Enable();
    // In this form the click runs the given operation and shows no advert itself. The operation
    // makes itself unavailable, and as that is seen right after the click, the second click does
    // nothing.
    revive->ShowRewardedVideo.Execute();
    EXPECT_FALSE(revive->IsReady.Value());
    revive->ShowRewardedVideo.Execute();
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(adverts.Shown, 0);
}

} // namespace
