/*
 * Adds a page of cheats for projectile cards: switching the feature, filling and clearing lines,
 * upgrading, and reporting their state. The page edits selected and amount, and the actions read
 * them when pressed. Additions go through the cards service, while clearing writes to the data
 * manager directly.
 */
#include "game/meta/cards/ProjectileCardsDebugOptions.h"

#include "engine/core/Log.h"
#include "game/core/save/SavedChange.h"
#include "game/meta/cards/ProjectileCardsService.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/upgrades/ProjectileUpgradeService.h"

#include <fmt/format.h>

namespace KV
{

constexpr std::string_view SavingFailed = "A cheat was applied, but saving failed: {0}";

void ProjectileCardsDebugOptions::AddOptions(DebugPage& page)
{
    // The choice hands back an index, and Selected looks it up in Data(). The ids must therefore
    // be listed in the same order as there, with none left out.
    std::vector<std::string> ids;
    for (const auto& projectile : projectiles.Data())
        ids.push_back(projectile->Id());
    page.Value(
        "Cards", "CardsEnabled", [this] { return config.Enabled; },
        [this](bool value) {
            config.Enabled = value;
            // Follows the assignment, so that the service syncs with the new value of the switch.
            cards.SyncFeatureState();
        });
    page.Choice("Cards", "CardsLine", ids, [this] { return selected; }, [this](int index) { selected = index; });
    page.Value("Cards", "CardsAmount", [this] { return amount; }, [this](int value) { amount = value; });
    page.Value("Cards", "CardsLineState", [this] { return Describe(Selected()); });
    page.Action("Cards", "AddCardsToLine", [this] { AddTo(false); });
    page.Action("Cards", "AddCardsToOwnedLines", [this] { AddTo(true); });
    page.Action("Cards", "ClearCardsOnLine", [this] { Clear(false); });
    page.Action("Cards", "ClearCardsOnAllLines", [this] { Clear(true); });
    page.Action("Cards", "UpgradeLineWhileAllowed", [this] {
        // One press climbs as many steps as the service permits: the loop ends at the first result
        // other than Succeeded, whatever the reason. The body is empty because the condition does
        // the work.
        while (upgrades.Upgrade(Selected().Id()) == MetaOperationResult::Succeeded)
        {
        }
    });
    page.Action("Cards", "LogCardLines", [this] { LogLines(); });
}

const PlayerProjectileData& ProjectileCardsDebugOptions::Selected() const
{
    // Counts from 0, so 2 picks the third projectile. The index isn't checked here; it has to come
    // from the list of ids offered on the page.
    return *projectiles.Data()[static_cast<std::size_t>(selected)];
}

void ProjectileCardsDebugOptions::AddTo(bool all)
{
    // Must stand before the first card is added and lives to the end of the method, so that one
    // press counts as one change, however many lines it touches. The projectiles are included
    // here, unlike in Clear, which touches card data alone.
    const SavedChange change(persistence, SavingFailed, data, projectiles);
    // The selected line gets cards even if its projectile isn't owned; the loop below passes over
    // those that aren't.
    if (!all) return cards.AddCards(Selected().Id(), amount, ProjectileCardsSource::Cheats);
    for (const auto& projectile : projectiles.Data())
        if (projectile->IsOwned().Value()) cards.AddCards(projectile->Id(), amount, ProjectileCardsSource::Cheats);
}

void ProjectileCardsDebugOptions::Clear(bool all)
{
    const SavedChange change(persistence, SavingFailed, data);
    if (!all) return data.SetStock(Selected().Id(), 0);
    // Clears lines of projectiles not owned too, as they may hold cards as well.
    for (const auto& projectile : projectiles.Data())
        data.SetStock(projectile->Id(), 0);
}

std::string ProjectileCardsDebugOptions::Describe(const PlayerProjectileData& projectile) const
{
    const ProjectileCardsLineState line = cards.GetLineState(projectile);
    // Stock is what is left to spend, and collected comes from the service's own count. The
    // ceiling is taken at the player's present level, so the same line may read differently after
    // a level-up.
    return fmt::format("{}: owned {}, step {}, stock {}, collected {}, ceiling {}, room {}", projectile.Id(),
                       projectile.IsOwned().Value() ? "True" : "False", projectile.UpgradeStep().Value(),
                       data.GetStock(projectile.Id()), line.Collected,
                       rules.GetCeiling(projectile.Id(), progression.Level()), line.Room);
}

void ProjectileCardsDebugOptions::LogLines() const
{
    const int level = progression.Level();
    // Gathers everything in one string, so that the report reaches the log as a single entry with
    // one row for each projectile.
    std::string lines = fmt::format("Cards: enabled {}, level {}, gate {}", rules.IsEnabled() ? "True" : "False", level,
                                    rules.GetGateStep(level));
    for (const auto& projectile : projectiles.Data())
        lines += "\n" + Describe(*projectile);
    Log::Info(lines);
}

} // namespace KV
