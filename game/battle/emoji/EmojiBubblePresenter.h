#pragma once

#include "engine/async/Task.h"
#include "engine/core/Command.h"
#include "engine/inject/Roles.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/battle/GameplayRoster.h"
#include "game/battle/emoji/EmojiDataManager.h"
#include "game/battle/emoji/EmojiSystem.h"
#include "game/common/CancellationScope.h"

namespace KV
{

/// What somebody says.
class EmojiBubbleViewModel : public ViewModel
{
public:
    Observable<std::shared_ptr<Sprite>> Emoji{nullptr}; // stays when the bubble goes
    Observable<bool> IsVisible{false};
    ObservableEvent<> ShowStarted; // also when it shows already

    void Show(const std::shared_ptr<Sprite>& sprite);

    void Hide() { IsVisible.Set(false); }

private:
    BOOST_DESCRIBE_CLASS(EmojiBubbleViewModel, (ViewModel), (Emoji, IsVisible, ShowStarted), (), ())
};

/// Shows each emoji for a while: one bubble is the player's, the other one all opponents share, unless they are muted.
class EmojiBubblePresenter : public Living, public IDisposable
{
public:
    EmojiBubblePresenter(EmojiSystem& emojis, const EmojiDataManager& settings, const GameplayRoster& roster,
                         const EmojisConfig& config);

    const std::shared_ptr<EmojiBubbleViewModel>& PlayerBubble() const { return player.ViewModel; }

    const std::shared_ptr<EmojiBubbleViewModel>& OpponentBubble() const { return opponents.ViewModel; }

    void Dispose() override;

private:
    struct Bubble
    {
        std::shared_ptr<EmojiBubbleViewModel> ViewModel = std::make_shared<EmojiBubbleViewModel>();
        std::unique_ptr<CancellationScope> Display; // ends with the next emoji
    };

    void Show(Bubble& bubble, const EmojiConfig& emoji);
    static void Hide(Bubble& bubble);
    Task<> HideLaterAsync(std::shared_ptr<EmojiBubbleViewModel> bubble, Token token) const;

    const float duration;
    Bubble player, opponents;
    Subscription sent, muted;
};

} // namespace KV
