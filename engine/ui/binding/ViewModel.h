#pragma once

#include "engine/async/Cancellation.h"
#include "engine/core/Command.h"
#include "engine/core/ObservableCollection.h"
#include "engine/data/TypeOf.h"

#include <vector>

namespace Engine
{

/// What a view shows and lets the player do, without knowing anything of pictures: described members that the view
/// binds to by name.
///
///     class EmojiPickerViewModel : public ViewModel
///     {
///     public:
///         ObservableCollection<EmojiItemViewModel> Emojis;
///         Observable<bool> IsOpen{false};
///         Command<> Toggle;
///
///     protected:
///         void OnEnabled() override { WhileEnabled(Toggle.Subscribe([this] { IsOpen.Set(!IsOpen.Value()); })); }
///
///         BOOST_DESCRIBE_CLASS(EmojiPickerViewModel, (ViewModel), (Emojis, IsOpen, Toggle), (), ())
///     };
///
/// Views enable theirs while they show, and parents enable children by hand, so the calls are counted.
class ViewModel : public Living
{
public:
    /// The first of several runs OnEnabled.
    void Enable();

    /// The last runs OnDisabled; one too many does nothing.
    void Disable();

    bool IsEnabled() const { return holders > 0; }

protected:
    virtual void OnEnabled() {}

    virtual void OnDisabled() {}

    /// Ends by itself before OnDisabled runs.
    void WhileEnabled(Subscription subscription);

    /// Cancelled before OnDisabled runs; each time of being enabled has its own.
    Token Activity();

private:
    int holders = 0;
    std::vector<Subscription> subscriptions;
    std::optional<CancellationSource> activity;

    BOOST_DESCRIBE_CLASS(ViewModel, (), (), (), ())
};

} // namespace Engine
