/*
 * Plays without end: some random touches, then back to the start, then a level or a duel.
 * CampaignWay reports each stage to Note, whose times let IsStuck tell a slow game from one that
 * hangs. LeaveDialogs is called from outside, once per step, because PlayAsync itself doesn't look
 * at system dialogs.
 */
#include "game/rehearsal/soak/SoakPlayer.h"

#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/debug/SystemDialogs.h"
#include "engine/ui/UIFrame.h"
#include "game/common/WireboxProvider.h"
#include "game/pvp/PvpService.h"
#include "game/rehearsal/CampaignWay.h"

namespace KV
{

namespace
{

constexpr double Patience = 400;      // seconds without any progress; an advert may take 120 of them
constexpr double LongestLevel = 2400; // from one result to the next

} // namespace

Task<> SoakPlayer::PlayAsync(Token token)
{
    CampaignWay way(token, [this](std::string_view stage) { Note(stage); });
    while (true)
    {
        // In three rounds of ten he goes straight to the next battle.
        for (int touches = random.Value() < 0.7f ? random.Range(1, 60) : 0; touches > 0; touches--)
        {
            co_await DrawAsync(Thumb::Fumble(random), token);
            // Unscaled, so he goes on touching while the game's time stands still.
            co_await Delay(random.Value() * 0.4, token, Time::Unscaled);
        }
        co_await way.ReachStartAsync(); // wherever the thumb has led him
        const PvpService& duels = *WireboxProvider::Resolve<PvpService>();
        // The dice come first, so the service is asked in only about a third of the rounds.
        const bool isDuel =
            random.Value() < 0.3f && duels.IsUnlocked() && duels.CanStartMatch(duels.SelectedVehicleId());
        co_await (isDuel ? way.PlayDuelAsync() : way.PlayLevelAsync());
    }
}

void SoakPlayer::Note(std::string_view stage)
{
    lastStage = stage;
    lastProgress = Clock::Current().UnscaledNow();
    if (stage != "result") return;
    lastResult = lastProgress;
    levels++;
}

void SoakPlayer::LeaveDialogs()
{
    auto& dialogs = SystemDialogs::Current();
    const SystemDialog* shown = dialogs.Shown();
    if (!shown || shown->Buttons.empty() || dialogs.ShownSeconds() < 3) return;
    // The entry is copied before the press, which may take away the dialog that holds it.
    dialogs.Press(auto(shown->Buttons[random.Range(0, static_cast<int>(shown->Buttons.size()))].Entry));
}

// Two limits, because stages can repeat without a result: one every 300 s never exceeds Patience,
// but after 2400 s without a result he is stuck all the same.
bool SoakPlayer::IsStuck() const
{
    const double now = Clock::Current().UnscaledNow();
    return now > lastProgress + Patience || now > lastResult + LongestLevel;
}

std::string SoakPlayer::Where() const
{
    std::string where = lastStage + ", then";
    for (const UIFrame::Entry& entry : WireboxProvider::Resolve<UIFrame>()->Path())
        where += " " + (entry.View ? entry.View->Name() : "nothing");
    return where;
}

} // namespace KV
