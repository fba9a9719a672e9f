/*
 * Declares the card of emoji and its items. An item knows nothing of the battle: its Select
 * command hands its emoji to a callback, through which the card sends it. The card's commands work
 * while it is enabled.
 */
#pragma once

#include "engine/ui/binding/ViewModel.h"
#include "game/battle/GameplayRoster.h"
#include "game/battle/emoji/EmojiDataManager.h"
#include "game/battle/emoji/EmojiSystem.h"

namespace KV
{

class PersistenceManager;

class EmojiItemViewModel : public ViewModel
{
public:
    using Selected = std::function<void(const std::shared_ptr<EmojiConfig>&)>;

    // Sprite is declared before the emoji member and so initialized first: it reads the parameter
    // before that is moved from.
    EmojiItemViewModel(std::shared_ptr<EmojiConfig> emoji, Selected selected)
        : Sprite(emoji->Sprite), emoji(std::move(emoji)), selected(std::move(selected))
    {}

    // The type needs its namespace here, since the member has the same name.
    Observable<std::shared_ptr<Engine::Sprite>> Sprite;
    Command<> Select;

protected:
    void OnEnabled() override
    {
        WhileEnabled(Select.Subscribe([this] { selected(emoji); }));
    }

private:
    std::shared_ptr<EmojiConfig> emoji;
    Selected selected;

    BOOST_DESCRIBE_CLASS(EmojiItemViewModel, (ViewModel), (Sprite, Select), (), ())
};

/// The player's emoji, on a card that opens while he may send any.
class EmojiPickerViewModel : public ViewModel
{
public:
    EmojiPickerViewModel(EmojiSystem& emojis, const EmojisConfig& config, EmojiDataManager& settings,
                         PersistenceManager& persistence, const GameplayRoster& roster);

    ObservableCollection<EmojiItemViewModel> Emojis;
    Observable<bool> IsOpen{false};
    // Comes from the emoji system, so the card can follow it but not change it.
    ReadOnly<bool> CanOpen;
    ReadOnly<bool> IsMuted; // the opponents' emoji
    Command<> Toggle, Close, ToggleMute;

protected:
    void OnEnabled() override;

    // Otherwise the card would still be open when it is enabled again.
    void OnDisabled() override { IsOpen.Set(false); }

private:
    void Send(const std::shared_ptr<EmojiConfig>& emoji);

    // Held by reference: all five must outlive this view model.
    EmojiSystem& emojis;
    const EmojisConfig& config;
    EmojiDataManager& settings;
    PersistenceManager& persistence;
    const GameplayRoster& roster;

    BOOST_DESCRIBE_CLASS(EmojiPickerViewModel, (ViewModel),
                         (Emojis, IsOpen, CanOpen, IsMuted, Toggle, Close, ToggleMute), (), ())
};

} // namespace KV
