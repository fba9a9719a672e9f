/*
 * Routes each sent emoji to the player's bubble or the shared one of the opponents, and hides it
 * after the configured duration. Each bubble has its own cancellation scope, so the two time out
 * independently.
 */
#include "game/battle/emoji/EmojiBubblePresenter.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"

namespace KV
{

void EmojiBubbleViewModel::Show(const std::shared_ptr<Sprite>& sprite)
{
    // Set before the bubble becomes visible, so that it doesn't appear with the previous emoji.
    Emoji.Set(sprite);
    IsVisible.Set(true);
    ShowStarted.Raise();
}

EmojiBubblePresenter::EmojiBubblePresenter(EmojiSystem& emojis, const EmojiDataManager& settings,
                                           const GameplayRoster& roster, const EmojisConfig& config)
    : duration(config.BubbleDuration)
{
    sent = emojis.Sent.Subscribe([this, &settings, &roster](const EmojiMessage& message) {
        const bool isPlayers = message.Sender == roster.Player();
        // Muting never affects the player's own emoji.
        if (isPlayers || !settings.IsMuted().Value()) Show(isPlayers ? player : opponents, *message.Emoji);
    });
    muted = settings.IsMuted().Subscribe([this](bool isMuted) {
        if (isMuted) Hide(opponents);
    });
}

void EmojiBubblePresenter::Show(Bubble& bubble, const EmojiConfig& emoji)
{
    // Replacing the scope ends the wait of the previous emoji, which would otherwise hide this one
    // too early.
    bubble.Display = std::make_unique<CancellationScope>();
    bubble.ViewModel->Show(emoji.Sprite);
    Forget(HideLaterAsync(bubble.ViewModel, bubble.Display->GetToken()), this);
}

void EmojiBubblePresenter::Hide(Bubble& bubble)
{
    bubble.Display.reset();
    bubble.ViewModel->Hide();
}

Task<> EmojiBubblePresenter::HideLaterAsync(std::shared_ptr<EmojiBubbleViewModel> bubble, Token token) const
{
    co_await Delay(duration, token, Time::Unscaled);
    bubble->Hide();
}

void EmojiBubblePresenter::Dispose()
{
    sent.Reset();
    muted.Reset();
    Hide(player);
    Hide(opponents);
}

} // namespace KV
