/*
 * Fills the card with emoji, opens and closes it, and sends the chosen one in the player's name.
 * Muting is saved at once.
 */
#include "game/battle/emoji/EmojiPickerViewModel.h"

#include "game/core/save/PersistenceManager.h"

namespace KV
{

EmojiPickerViewModel::EmojiPickerViewModel(EmojiSystem& emojis, const EmojisConfig& config, EmojiDataManager& settings,
                                           PersistenceManager& persistence, const GameplayRoster& roster)
    : CanOpen(emojis.CanSend()), IsMuted(settings.IsMuted()), emojis(emojis), config(config), settings(settings),
      persistence(persistence), roster(roster)
{}

void EmojiPickerViewModel::OnEnabled()
{
    // The items survive disabling, so enabling again must not add them twice.
    if (Emojis.IsEmpty())
        for (const std::shared_ptr<EmojiConfig>& emoji : config.Configs)
            Emojis.Add(std::make_shared<EmojiItemViewModel>(
                emoji, [this](const std::shared_ptr<EmojiConfig>& selected) { Send(selected); }));

    // An open card always closes; a closed one opens only while sending is allowed.
    WhileEnabled(Toggle.Subscribe([this] { IsOpen.Set(!IsOpen.Value() && CanOpen.Value()); }));
    WhileEnabled(Close.Subscribe([this] { IsOpen.Set(false); }));
    WhileEnabled(ToggleMute.Subscribe([this] {
        settings.SetMuted(!IsMuted.Value());
        persistence.Save();
    }));
    WhileEnabled(CanOpen.Subscribe([this](bool canOpen) {
        if (!canOpen) IsOpen.Set(false);
    }));
}

void EmojiPickerViewModel::Send(const std::shared_ptr<EmojiConfig>& emoji)
{
    // Send closes the card before it sends, so a second choice from the same opening ends here.
    if (!IsOpen.Value()) return;
    IsOpen.Set(false);
    emojis.TrySend(roster.Player(), emoji);
}

} // namespace KV
