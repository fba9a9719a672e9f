/*
 * Presents the receipt of a duel on the screen for victory, defeat or absence. ExecuteAsync builds
 * the view model from the rewards snapshot, adds the trophies and awaits PresentAsync. Result and
 * token have to be set before it runs.
 */
#include "game/pvp/screens/PvpResultScreen.h"

#include "game/hud/UIFrameExtensions.h"

namespace KV
{

std::shared_ptr<ShowPvpResultCommand> ShowPvpResultCommand::WithResult(std::shared_ptr<const PvpResultReceipt> value)
{
    result = std::move(value);
    return Keep(*this);
}

std::shared_ptr<ShowPvpResultCommand> ShowPvpResultCommand::WithCancellation(Token value)
{
    token = std::move(value);
    return Keep(*this);
}

Task<> ShowPvpResultCommand::ExecuteAsync()
{
    if (token.IsCancelled() || !result || !rewards.HasReceipt(result->RewardBattleId)) co_return;
    const std::shared_ptr<GameResultScreenViewModel> viewModel = results.Create();
    viewModel->Initialize(rewards.GetSnapshot(result->RewardBattleId));
    // No entry for a change of zero or after an absence. A reward of -12 does get one, with IsGain
    // false.
    if (result->TrophyReward != 0 && !result->Absence)
        viewModel->AddExtraReward(
            std::make_shared<PvpTrophiesRewardViewModel>(std::make_shared<PvpTrophiesContent>(result->TrophyReward)));

    const Ref<UIView> screen = FindScreen();
    const Outcome<> end = co_await Settle(PresentAsync(screen, viewModel));
    // On failure or cancellation the screen is hidden here, before a failure is thrown on to the
    // caller.
    if (!end.HasValue() && screen && !uiFrame.Lifetime().IsCancelled()) co_await UnlessCancelled(uiFrame.Hide(*screen));
    if (end.IsFailed()) end.Rethrow();
}

UIView& ShowPvpResultCommand::FindScreen() const
{
    // Absence is tested first, so it decides the screen whatever Won says.
    if (result->Absence) return FindOrCreate<PvpAbsenceDefeatScreen>(uiFrame, views);
    if (result->Won) return FindOrCreate<WinGameScreen>(uiFrame, views);
    return FindOrCreate<LoseGameScreen>(uiFrame, views);
}

Task<> ShowPvpResultCommand::PresentAsync(Ref<UIView> screen,
                                          std::shared_ptr<GameResultScreenViewModel> viewModel) const
{
    co_await Transit(uiFrame.Show(*screen, viewModel), token);
    // Runs beside the wait below, so the player can finish before the experience has played out.
    Forget(viewModel->PlayExperienceAsync(token));
    co_await viewModel->WaitForCompletionAsync(token);
}

} // namespace KV
