/*
 * Runs the league table, both as a still list and as the motion after a duel. Prepare comes first:
 * it sets the table, the stage and the first moment. PlayAsync then counts the flying trophies and
 * drives MoveTo from 0 to 1, and WaitForCloseAsync hands out the answer. MoveTo works out the
 * moment that the texts, the sounds and Arrange all read. Arrange lays a pool of rows around the
 * gap in which the player's own row, a separate one, is drawn.
 */
#include "game/pvp/leagues/PvpLeagueScreen.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/pvp/leagues/PvpLeagueCommands.h"

namespace KV
{

namespace
{

constexpr float ExitDistance = 1000; // beyond the edge of the view: that is out of the screen
constexpr double SkipDelay = 0.4;    // seconds, so that the tap that has opened the table doesn't end its motion

// The rows must contain the player, as the index is used unchecked.
int TrophiesIn(const PvpLeagueParticipants& rows)
{
    return rows[PvpLeagueRoster::PlayerIndex(rows)].Trophies;
}

} // namespace

PvpLeagueScreenViewModel::PvpLeagueScreenViewModel(const PvpLeaguesConfig& leagues, const PvpLeaderboardConfig& config,
                                                   const PlayerProfileDataManager& profile,
                                                   const ItemFlowViewModelFactory& flights, CommandsFactory& commands)
    : TrophyFlight(flights.CreateVisual()), leagues(leagues), config(config), profile(profile), commands(commands)
{}

void PvpLeagueScreenViewModel::OnEnabled()
{
    // Reaches the answer through this, so it is always the one that the latest Prepare has made.
    WhileEnabled(Close.Subscribe([this] { closing.TrySetResult(); }));
    WhileEnabled(FocusPlayer.Subscribe([this] { FocusRequested.Raise(); }));
    WhileEnabled(profile.Name().Subscribe([this](const std::string& name) { Player.Value()->Name.Set(name); }));
    WhileEnabled(OpenLeagues.Subscribe([this] {
        if (!closing.IsAnswered()) commands.Create<OpenPvpLeaguesCommand>()->Execute();
    }));
}

void PvpLeagueScreenViewModel::Prepare(PvpLeagueTablePresentation next)
{
    // An earlier flight must stop before the table changes, or it would go on counting trophies
    // into the new one.
    TrophyFlight.Value()->Cancel();
    table = std::move(next);
    // A new answer, so that the closing of an earlier table doesn't end this one.
    closing = {};
    // While this has a value it overrides the moment's trophies: the number waits at the old count
    // until trophies land. A table opened by hand has none.
    arrivedTrophies = table.IsAutomatic ? std::optional(TrophiesIn(table.Before)) : std::nullopt;
    stage = table.IsAutomatic ? Stage::Resting : Stage::Landed;

    const PvpLeagueConfig& league = leagues[table.LeagueIndex];
    Title.Set(league.DisplayName);
    TopPlayers.Set(table.TopPlayers);
    Icon.Set(league.Emblem());
    ShowCloseButton.Set(!table.IsAutomatic);
    CanOpenLeagues.Set(!table.IsAutomatic);
    CanSkip.Set(false);
    // Comes after the fields above, all of which it reads. The tick's place is taken afterwards,
    // from the moment that this sets.
    MoveTo(table.IsAutomatic ? 0 : 1);
    lastTickPlace = moment.Place;
}

Task<> PvpLeagueScreenViewModel::PlayAsync(Token token)
{
    const double beginning = Clock::Current().UnscaledNow();
    const auto allowSkipping = [&] { CanSkip.Set(Clock::Current().UnscaledNow() - beginning >= SkipDelay); };
    const Task<> flight = FlyTrophiesAsync(token);
    // Closing during the motion skips it: both loops end. The answer stays, so WaitForCloseAsync
    // afterwards returns a task that already has it.
    while (!flight.IsDone() && !closing.IsAnswered())
    {
        co_await NextFrame(token);
        allowSkipping();
    }
    // A skipped flight may have counted only some of the trophies, so the full number is set here.
    TrophyFlight.Value()->Cancel();
    arrivedTrophies = TrophiesIn(table.After);

    const float duration = DurationOf(table, config);
    // The share stays below 1 within the loop, and the call after it sets the exact end, also when
    // the duration is 0 or the motion was skipped.
    for (float elapsed = 0; elapsed < duration && !closing.IsAnswered();)
    {
        MoveTo(elapsed / duration);
        co_await NextFrame(token);
        elapsed += static_cast<float>(Clock::Current().UnscaledDelta());
        allowSkipping();
    }
    CanSkip.Set(false);
    MoveTo(1);
}

/// They are counted as they land.
Task<> PvpLeagueScreenViewModel::FlyTrophiesAsync(Token token)
{
    const int before = TrophiesIn(table.Before), gain = TrophiesIn(table.After) - before;
    // Lost or unchanged trophies don't fly; the table then moves on at once.
    if (gain < 1) co_return;
    ItemFlowAnimationViewModel& flight = *TrophyFlight.Value();
    flight.FlowTargetElementId.Set("LeaguePlayer");
    // The subscription lasts as long as this coroutine. From 100 with a gain of 30, half of the
    // progress shows 115.
    const Subscription progress = flight.Progress.Subscribe([this, before, gain](float share) {
        arrivedTrophies = before + ToInt32(RoundHalfEven(Clamp01(share) * static_cast<float>(gain)));
        ShowTrophies(*arrivedTrophies);
    });
    // The cap limits the icons only: a gain of 30 with at most 10 of them is still counted up by
    // 30.
    flight.Prepare({std::min(gain, config.MaxTrophyFlowItems), Assets::Current().Load<Sprite>("emoji:1F3C6")});
    co_await flight.PlayAsync(token);
}

Task<> PvpLeagueScreenViewModel::WaitForCloseAsync(Token token)
{
    // An automatic table has had no close button until now.
    ShowCloseButton.Set(true);
    return Abandonable(closing.GetTask(), std::move(token));
}

void PvpLeagueScreenViewModel::MoveTo(float share)
{
    // The moment has to be renewed first, because everything below reads it.
    moment = PvpLeaguePlayerMoment::At(table, config, share);
    CanScroll.Set(moment.Motion.Finished && !table.LeavesLeague());
    ShowTrophies(arrivedTrophies.value_or(moment.Trophies));

    const int before = PvpLeagueRoster::PlayerIndex(table.Before), after = PvpLeagueRoster::PlayerIndex(table.After);
    const float passed = table.IsAutomatic ? moment.Motion.Movement : 0;
    // Index 0 is the top, so a smaller index afterwards is a gain. From 9 to 4, halfway, 2.5 is
    // rounded to the even 2.
    Player.Value()->ShowChange(ToInt32(RoundHalfEven(passed * static_cast<float>(before - after))));
    if (stage != Stage::Landed) TellMotion(share * DurationOf(table, config));
}

/// What is heard of the way. Nothing is, when it was skipped.
void PvpLeagueScreenViewModel::TellMotion(float elapsed)
{
    PvpLeaguePlayerRowViewModel& player = *Player.Value();
    const int before = PvpLeagueRoster::PlayerIndex(table.Before), after = PvpLeagueRoster::PlayerIndex(table.After);
    if (table.LeavesLeague())
    {
        // Prepare already calls this at time 0, before the window is shown. The row's leaving is
        // announced on the first step after that, and once only.
        if (elapsed <= 0) return;
        stage = Stage::Landed;
        if (table.LeagueChange > 0 && moment.Exit < 1) player.Promoted.Raise();
        return;
    }
    if (before == after) return;
    // A skip can jump from rest to beyond the landing. The stage then goes straight to landed, and
    // neither the lifting nor the landing is raised.
    if (stage == Stage::Resting && elapsed >= config.StartHold)
    {
        stage = elapsed < config.LandingEnd() ? Stage::Lifted : Stage::Landed;
        if (stage == Stage::Landed) return;
        after < before ? player.Lifting.Raise() : player.Falling.Raise();
    }
    const double now = Clock::Current().UnscaledNow();
    const auto threshold = static_cast<float>(std::max(config.MovementSoundRankThreshold, 1));
    // A tick needs both enough places and enough time since the last one. With a threshold of 3
    // and the last tick at place 20, the next can come at 17 but not at 18, however slowly the row
    // moves.
    if (stage == Stage::Lifted && std::abs(moment.Place - lastTickPlace) >= threshold &&
        now - lastTick >= config.MovementSoundInterval)
    {
        lastTickPlace = moment.Place;
        lastTick = now;
        player.MovementTicked.Raise();
    }
    if (stage != Stage::Lifted || elapsed < config.LandingEnd()) return;
    stage = Stage::Landed;
    player.Landed.Raise();
}

void PvpLeagueScreenViewModel::ShowTrophies(int trophies)
{
    const int last = static_cast<int>(table.After.size()) - 1;
    // Between two places the nearer one is shown, so the number changes while the row passes
    // others.
    const int place = std::clamp(ToInt32(RoundHalfEven(moment.Place)), 0, last);
    Player.Value()->Show(table.After[PvpLeagueRoster::PlayerIndex(table.After)], place, trophies, config);

    PvpLeaguesConfig::Progress progress = leagues.GetProgress(table.LeagueIndex, trophies);
    Progress.Set(progress.Share);
    ProgressText.Set(std::move(progress.Text));
}

void PvpLeagueScreenViewModel::Arrange(const PvpLeagueTableGeometry& geometry, float offset)
{
    // The pool only grows. Rows are handed out anew on each call.
    while (static_cast<int>(Rows.Count()) < geometry.PoolSize())
    {
        const auto row = std::make_shared<PvpLeagueRowViewModel>();
        // Captures a plain pointer: a shared one would be held by the row's own command and keep
        // the row alive for ever.
        rowActions.push_back(row->OpenActions.Subscribe(
            [this, row = row.get()](const ScreenAnchor& anchor) { OpenActionsOf(*row, anchor); }));
        Rows.Add(row);
    }
    const int own = PvpLeagueRoster::PlayerIndex(table.After), count = static_cast<int>(table.After.size());
    // The place nearest to the travelling row is left empty for it, and the others are arranged
    // around that gap.
    const int gap = std::clamp(ToInt32(RoundHalfEven(moment.Place)), 0, count - 1);
    int place = geometry.FirstPlace(offset);
    for (const auto& row : Rows)
    {
        row->IsVisible.Set(place < count && place != gap);
        if (row->IsVisible.Value())
        {
            const PvpLeagueParticipant& who = table.After[PvpLeagueTableGeometry::ParticipantAt(place, gap, own)];
            row->Show(who, place, who.Trophies, config);
            row->CanOpenActions.Set(!table.IsAutomatic);
            // Upwards is positive, so places further down have lower values.
            row->Position.Set({0, -geometry.TopOf(static_cast<float>(place))});
        }
        // Counts hidden rows as well, so that the gap uses up a place.
        place++;
    }
    ArrangePlayer(geometry, offset);
}

void PvpLeagueScreenViewModel::ArrangePlayer(const PvpLeagueTableGeometry& geometry, float offset)
{
    PvpLeaguePlayerRowViewModel& player = *Player.Value();
    // Measured from the view's upper edge, not within the scrolled list: scrolled by 300, a row
    // whose top is at 500 stands at -200.
    float height = offset - geometry.TopOf(moment.Place) + moment.Motion.OffsetY;
    if (moment.Exit > 0)
    {
        // A promoted row leaves over the top, a demoted one past the lower edge: with a view 800
        // high it goes to -1800.
        const float outside = table.LeagueChange > 0 ? ExitDistance : -geometry.ViewHeight - ExitDistance;
        height += (outside - height) * Evaluate(config.LeagueExitEase, moment.Exit);
    }
    player.Position.Set({0, height});
    // Without lift and exit, so that the change stays at the place when the row rises or leaves.
    player.ChangePosition.Set({0, offset - geometry.TopOf(moment.Place)});
    // Above means wholly beyond the upper edge, by more than a row's height; below means that its
    // top has passed the lower edge.
    const bool isAbove = height > geometry.RowHeight, isBelow = height < -geometry.ViewHeight;
    player.IsVisible.Set(table.LeavesLeague() ? moment.Exit < 1 : !isAbove && !isBelow);
    // Neither is set while the table can't be scrolled.
    IsPlayerAbove.Set(CanScroll.Value() && isAbove);
    IsPlayerBelow.Set(CanScroll.Value() && isBelow);
}

void PvpLeagueScreenViewModel::OpenActionsOf(const PvpLeagueRowViewModel& row, const ScreenAnchor& anchor)
{
    if (!row.CanOpenActions.Value()) return;
    commands.Create<OpenPvpPlayerActionsCommand>()->With(row.Participant(), anchor)->Execute();
}

} // namespace KV
