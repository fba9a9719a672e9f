/*
 * Moves cards between rewards, stocks and upgrades, and keeps the saved switch and revision in
 * step with the settings. Chests and level-ups first work out a whole reward from the lines'
 * present state, then Apply books it: grants go through AddCards, which also opens projectiles,
 * and the converted overflow goes to the inventory. SyncFeatureState runs at loading and on each
 * change of the projectiles, and gives owned lines their one-time catch-up. Grants, spending,
 * overflow and missing cards are reported through Track.
 */
#include "game/meta/cards/ProjectileCardsService.h"

#include "game/core/inventory/InventoryStorage.h"
#include "game/core/save/SavedChange.h"
#include "game/meta/acquisition/PlayerLevelRestriction.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"

#include <algorithm>

namespace KV
{

namespace
{

constexpr int Most = std::numeric_limits<int>::max();

} // namespace

Task<> ProjectileCardsService::OnEntryPointLoading()
{
    // The callback holds a bare pointer to this service, so the subscription must end before the
    // service does; Dispose sees to that.
    following = projectiles.Changed.Subscribe([this] { SyncFeatureState(); });
    SyncFeatureState();
    return {};
}

void ProjectileCardsService::SyncFeatureState()
{
    const bool isWanted = rules.IsEnabled();
    const bool isSwitched = isWanted != data.IsActivated();
    const int revision = rules.Settings().TopUpRevision;
    // A new revision isn't taken over while cards are off. The difference remains, and is acted on
    // once they are switched on.
    const bool isRevised = isWanted && data.TopUpRevision() != revision;

    SavedChange change(persistence, "Projectile cards were brought up to date, but saving failed: {0}", data,
                       projectiles);
    // The switch and the revision are stored before the top-up, which reads the catch-up marks
    // from the same data.
    if (isSwitched) data.SetActivated(isWanted);
    if (isRevised) data.SetTopUpRevision(revision);
    const bool hasHelped = isWanted && TopUpOwnedLines();
    // This runs on every change of the projectiles, so a pass that altered nothing must not cause
    // a save.
    if (!isSwitched && !isRevised && !hasHelped) change.LeaveUnsaved();
}

/// The player's projectiles that have fewer cards than they would open with.
bool ProjectileCardsService::TopUpOwnedLines()
{
    const int mostCollected = GetMostCollected();
    bool hasMarked = false;
    for (const auto& projectile : projectiles.Data())
    {
        if (!projectile->IsOwned().Value() || data.IsCatchUpGranted(projectile->Id())) continue;
        // Marked even if the line turns out to need nothing or to have no room: it has had its one
        // turn, and later passes skip it.
        data.MarkCatchUpGranted(projectile->Id());
        hasMarked = true;
        const ProjectileCardsLineState line = GetLineState(*projectile);
        const int starter = rules.GetStarterCards(settings.GetProjectile(projectile->Id())->Rarity, mostCollected);
        // If lines open with 40, one that has collected 25 lacks 15, but gets only 10 if its room
        // is 10; the rest isn't converted. For a line that is ahead the difference is negative,
        // and AddCards ignores it.
        AddCards(projectile->Id(), std::min(starter - line.Collected, line.Room), ProjectileCardsSource::CatchUp);
    }
    return hasMarked;
}

int ProjectileCardsService::GetMostCollected() const
{
    int most = 0;
    for (const auto& projectile : projectiles.Data())
        if (projectile->IsOwned().Value()) most = std::max(most, GetLineState(*projectile).Collected);
    return most;
}

ProjectileCardsLineState ProjectileCardsService::GetLineState(const PlayerProjectileData& projectile) const
{
    // Collected counts the cost of finished steps plus the stock, so an upgrade paid at its full
    // cost moves cards from one to the other and leaves the sum as it was.
    return rules.GetLineState(projectile.Id(), projectile.UpgradeStep().Value(), data.GetStock(projectile.Id()),
                              progression.Level());
}

/// What opens earliest comes first. What can't be had yet at this level has no line.
std::vector<ProjectileCardsRollLine> ProjectileCardsService::BuildLines(Loadout loadout) const
{
    const int mostCollected = GetMostCollected();
    std::vector<std::pair<int, ProjectileCardsRollLine>> lines;
    for (const auto& projectile : projectiles.Data())
    {
        const ProjectileSettings& figures = settings.GetProjectile(projectile->Id());
        const int level = PlayerLevelRestriction::GetRequiredLevel(figures->Acquisition.Gates);
        const bool isOwned = projectile->IsOwned().Value();
        // Only lines that aren't owned are held back by level. An owned one stays, even if its
        // required level is above the player's.
        if (!isOwned && level > progression.Level()) continue;
        const ProjectileCardsLineState state = GetLineState(*projectile);
        lines.emplace_back(level,
                           ProjectileCardsRollLine{projectile->Id(), figures->Rarity, isOwned,
                                                   std::ranges::count(loadout, projectile->Id()) > 0, state.Collected,
                                                   state.Room, rules.GetStarterCards(figures->Rarity, mostCollected)});
    }
    // The roller opens the first line that isn't owned and has room, so this order decides which
    // projectile comes next. Being stable, the sort keeps lines of equal level in the order of the
    // player's data.
    std::ranges::stable_sort(lines, {}, &std::pair<int, ProjectileCardsRollLine>::first);
    std::vector<ProjectileCardsRollLine> sorted;
    for (auto& [level, line] : lines)
        sorted.push_back(std::move(line));
    return sorted;
}

ProjectileCardsReward ProjectileCardsService::GrantChest(Loadout loadout, int amount, int picks,
                                                         std::span<const float> rarityWeights, std::string_view source)
{
    if (!rules.IsEnabled()) return {};
    // The lines are a snapshot: the roll is finished before Apply changes the stocks and ownership
    // they were built from.
    const auto rolled = roller.Roll(BuildLines(loadout), amount, picks, rarityWeights, random);
    const ProjectileCardsReward reward{rolled.Grants, Convert(rolled.OverflowByRarity)};
    Apply(reward, source);
    return reward;
}

ProjectileCardsReward ProjectileCardsService::GetLevelUpReward(const PlayerLevelUpSnapshot& levels,
                                                               Loadout loadout) const
{
    // A damaged save may span billions of levels; the table has few.
    const int end = std::min(levels.Level, static_cast<int>(rules.Settings().LevelUpCardsByLevel.size()));
    std::int64_t sum = 0;
    // Going from level 3 to 5 adds the entries for levels 4 and 5. The previous level itself is
    // not paid again.
    for (int level = std::max(levels.PreviousLevel, 0); level < end; level++)
        sum += rules.GetLevelUpCards(level + 1);
    const int cards = static_cast<int>(std::min<std::int64_t>(sum, Most));
    if (!rules.IsEnabled() || cards < 1) return {};

    ProjectileCardsReward reward;
    std::array<int, ProjectileRarityCount> overflow{};
    // Each loaded projectile gets the full number of cards, not a share of it. Room is measured at
    // the player's current level and not at levels.Level, so a preview matches the later grant
    // only if nothing has changed in between.
    for (const ProjectileCardsRollLine& line : BuildLines(loadout))
    {
        if (!line.IsOwned || !line.InLoadout) continue;
        const int granted = std::min(cards, line.Room);
        if (granted > 0) reward.Grants.push_back({line.Id, granted});
        int& lost = overflow[static_cast<std::size_t>(line.Rarity)];
        // Adds no more than still fits into an int, as several lines of one rarity may each lose a
        // very large number.
        lost += std::min(cards - granted, Most - lost);
    }
    reward.Converted = Convert(overflow);
    return reward;
}

void ProjectileCardsService::GrantLevelUp(const PlayerLevelUpSnapshot& levels, Loadout loadout)
{
    Apply(GetLevelUpReward(levels, loadout), ProjectileCardsSource::LevelUp);
}

ItemValue ProjectileCardsService::Convert(std::span<const int> overflowByRarity) const
{
    std::int64_t value = 0;
    // Rounding is done for each rarity by itself, so even a few lost cards of one rarity bring at
    // least one item. Overflow of 5, 0 and 3 at rates of 1, 1 and 2 gives 11.
    for (std::size_t rarity = 0; rarity < overflowByRarity.size(); rarity++)
        value += rules.GetOverflowValue(static_cast<ProjectileRarity>(rarity), overflowByRarity[rarity]);
    if (value < 1) return {};
    return {rules.Settings().OverflowItem, static_cast<int>(std::min<std::int64_t>(value, Most))};
}

void ProjectileCardsService::Apply(const ProjectileCardsReward& reward, std::string_view source)
{
    // Both need names: an unnamed object would be destroyed at once, whereas these last until all
    // grants and the payout are done. They are destroyed in reverse order, the one for projectiles
    // first.
    const NotificationDeferral cards = data.DeferNotifications(), owned = projectiles.DeferNotifications();
    for (const ProjectileCardsGrant& grant : reward.Grants)
        AddCards(grant.ProjectileId, grant.Amount, source);
    if (reward.Converted.Value < 1) return;
    inventory.AddWhatFits(std::span(&reward.Converted, 1), "card_overflow");
    Track("card_overflow", source, reward.Converted.Value, 0, EnumText(reward.Converted.Item), progression.Level());
}

void ProjectileCardsService::AddCards(std::string_view projectileId, int amount, std::string_view source)
{
    if (amount < 1) return;
    const int before = data.GetStock(projectileId);
    // The stock stops at the largest int instead of overflowing. The report below still gives the
    // amount that was asked for.
    data.SetStock(projectileId, before + std::min(amount, Most - before));
    Track("card_grant", source, amount, before, projectileId, progression.Level());
    if (const PlayerProjectileData* projectile = projectiles.TryGet(projectileId);
        projectile && !projectile->IsOwned().Value())
    {
        // The mark must come before the ownership: a change of the projectiles leads to
        // SyncFeatureState, which would otherwise find an owned line without a mark and top it up
        // as well.
        data.MarkCatchUpGranted(projectileId);
        projectiles.GrantOwnership(projectileId);
    }
}

void ProjectileCardsService::SpendForUpgrade(std::string_view projectileId, int amount, int newStep)
{
    // The full amount is taken off below, so the stock must cover it. The step itself is not
    // raised here.
    if (amount < 1) return;
    const int before = data.GetStock(projectileId);
    data.SetStock(projectileId, before - amount);
    Track("card_spend", "projectile_upgrade", amount, before, projectileId, newStep);
}

void ProjectileCardsService::ReportMissing(const PlayerProjectileData& projectile,
                                           const ProjectileUpgradeStatus& status)
{
    const int step = projectile.UpgradeStep().Value();
    // Only the last reported step of each projectile is remembered, and only in memory, so a new
    // service instance may report the same step again.
    if (const int* reported = reportedMissingSteps.Find(projectile.Id()); reported && *reported == step) return;
    reportedMissingSteps[projectile.Id()] = step;
    Track("card_missing", "projectile_upgrade", status.CardsRequired - status.CardsOwned, step, projectile.Id(),
          progression.Level());
}

// The meaning of the numbers depends on the event. The second is the stock before a grant or a
// spend, the step for missing cards, and 0 for overflow. The last is the player's level, except
// for a spend, where it is the new step.
void ProjectileCardsService::Track(std::string_view event, std::string_view tag, int first, int second,
                                   std::string_view what, int number)
{
    analytics.TrackEvent(event, TagEvent{std::string(tag), first, second, std::string(what), std::to_string(number)});
}

} // namespace KV
