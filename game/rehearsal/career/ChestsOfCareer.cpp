/*
 * Earns, opens and takes chests at random, and checks that cards and converted rewards come from
 * opened chests. Judge first walks through the pending chests of both saves to learn what was
 * opened between them. From that it fills the books and a count of cards by projectile, which it
 * then compares with what the player has gathered.
 */
#include "game/meta/chests/DailyChestsService.h"
#include "game/rehearsal/career/CareerSubject.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

class Chests : public CareerSubject
{
public:
    std::string Act(CareerGame& game, Random& random) override
    {
        auto& chests = game.Get<DailyChestsService>();
        auto& clock = game.Get<TrustedClock>();
        switch (random.Range(0, 8))
        {
        case 0:
        case 1:
        case 2:
            chests.DebugEarn();
            return "earn a chest";
        case 3:
        case 4:
            if (const auto next = chests.TryGetNextPending())
            {
                const bool isFull = chests.OpenPending(*next);
                // Three in ten full chests stay pending although they are open, so Judge meets
                // open ones in both saves.
                if (isFull && random.Value() < 0.7f) chests.ConsumePending(*next);
                return "open a chest";
            }
            return "look for a chest";
        case 5:
            return chests.TryOpenAdRound() ? "watch an advert for chests" : "want chests for an advert";
        case 6:
            // Up to 1999 minutes, a little over 33 hours, so one sleep can pass a whole day. The
            // refresh comes after it to work with the new time.
            clock.DebugOffset += std::chrono::minutes(random.Range(0, 2000));
            chests.Refresh();
            return "sleep";
        default:
            chests.SetAdOfferMuted(random.Value() < 0.5f);
            return "mute the offer";
        }
    }

    void Judge(const CareerGame& game, const SaveData& before, const SaveData& after, CareerBooks& books,
               std::vector<std::string>& faults) const override
    {
        // Opened and holding something must go together: an open chest without cards or converted
        // value is as wrong as a closed one that has them.
        for (const DailyChestPendingEntry& chest : after.DailyChests.Pending)
            if (chest.Opened != (!chest.Grants.empty() || chest.Converted.Value > 0))
                faults.push_back("A chest is neither closed and unpaid nor open and paid.");

        // Those that were there are still in the same order, but for some that were taken.
        OrderedMap<std::string, int> granted;
        std::size_t next = 0;
        for (const DailyChestPendingEntry& old : before.DailyChests.Pending)
        {
            if (next >= after.DailyChests.Pending.size()) break;
            const DailyChestPendingEntry& now = after.DailyChests.Pending[next];
            // No match means that the old chest was taken, so `next` stays where it is. With
            // chests 1, 2, 3 before and 2, 3 after, 1 is passed over and the others find their
            // partners. An open chest doesn't close again, so a closed one with the same number is
            // another chest.
            if (std::tie(old.ChestIndex, old.IsAdRound) != std::tie(now.ChestIndex, now.IsAdRound) ||
                (old.Opened && !now.Opened))
                continue;
            next++;
            // Opening is what pays, not taking, so a chest is booked just in the step between
            // closed and open.
            if (!old.Opened && now.Opened)
            {
                books[now.Converted.Item] += now.Converted.Value;
                for (const ProjectileCardsGrant& grant : now.Grants)
                    granted[grant.ProjectileId] += grant.Amount;
            }
            if (old.Opened && old.Grants != now.Grants) faults.push_back("An open chest holds something else now.");
        }
        for (const auto& [id, line] : after.ProjectileCards.Lines)
        {
            const ProjectileProgressSaveData* projectile = after.PlayerProjectiles.Projectiles.Find(id);
            if (line.Stock > 0 && (!projectile || !projectile->Owned))
                faults.push_back(fmt::format("There are cards of {}, which isn't the player's.", id));

            // Upgrades only turn cards into steps, and who has got his help needs a chest for more.
            const ProjectileCardsLineSaveData* old = before.ProjectileCards.Lines.Find(id);
            // The help brings cards that no chest gave, so the save in which it arrives is left
            // out of the comparison.
            const bool isHelped = line.CatchUpGranted && !(old && old->CatchUpGranted);
            const int gained = Collected(game, after, id) - Collected(game, before, id);
            const bool hasCards = before.ProjectileCards.Activated && after.ProjectileCards.Activated;
            // A projectile without a grant reads as 0 here, so its cards mustn't have changed at
            // all.
            if (hasCards && !isHelped && gained != granted[id])
                faults.push_back(fmt::format("{} has {} more cards, and chests gave {}.", id, gained, granted[id]));
        }
    }

private:
    static int Collected(const CareerGame& game, const SaveData& state, const std::string& id)
    {
        const ProjectileProgressSaveData* projectile = state.PlayerProjectiles.Projectiles.Find(id);
        const ProjectileCardsLineSaveData* line = state.ProjectileCards.Lines.Find(id);
        // Cards in stock plus those already spent on steps, so that an upgrade changes nothing: 10
        // in stock and 20 spent are 30, as are 2 in stock and 28 spent. A missing line or
        // projectile counts as no stock or step 0.
        return (line ? line->Stock : 0) +
               game.Get<ProjectileCardsRules>().GetCumulativeCards(projectile ? projectile->Step : 0);
    }
};

} // namespace

std::unique_ptr<CareerSubject> ChestsOfCareer()
{
    return std::make_unique<Chests>();
}

} // namespace KV
