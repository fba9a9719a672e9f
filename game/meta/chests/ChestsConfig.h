#pragma once

#include "engine/ui/Sprite.h"
#include "game/common/ConfigAsset.h"
#include "game/common/TimeValues.h"
#include "game/core/restrictions/IRestriction.h"
#include "game/meta/chests/ChestActor.h"

namespace KV
{

/// From that level of the player on a chest has so many cards.
struct ChestCardsRow
{
    int MinLevel = 1;
    int Cards = 5;

    static void Mark(Marks<ChestCardsRow>& marks) { marks.Row(); }
};
BOOST_DESCRIBE_STRUCT(ChestCardsRow, (), (MinLevel, Cards))

/// What comes out of a chest.
struct ChestSettings
{
    int Picks = 1;                           // projectiles that share the cards
    std::vector<float> RarityWeights;        // one each
    std::vector<ChestCardsRow> CardsByLevel; // ascending

    /// Why it can't be opened, or an empty text.
    std::string GetError() const;

    int GetCards(int playerLevel) const;
};
BOOST_DESCRIBE_STRUCT(ChestSettings, (), (Picks, RarityWeights, CardsByLevel))

class ChestConfig : public ConfigAsset, public ChestSettings
{
public:
    using ConfigAsset::ConfigAsset;

    std::shared_ptr<Sprite> Icon;
    std::shared_ptr<ChestActor> StagePrefab; // a template

private:
    BOOST_DESCRIBE_CLASS(ChestConfig, (ConfigAsset, ChestSettings), (Icon, StagePrefab), (), ())
};

class ChestsConfig : public ConfigsAsset<ChestConfig>
{
public:
    /// Null when there is none.
    std::shared_ptr<ChestConfig> Find(std::string_view id) const;

private:
    BOOST_DESCRIBE_CLASS(ChestsConfig, (ConfigsAsset<ChestConfig>), (), (), ())
};

/// Which chests a day has.
struct DailyChestsSettings
{
    DailyTimeData ResetTime{20, 0, 0}; // a new day begins when the player's clock shows it
    Restrictions ActivityRestrictions; // once all of them pass, victories earn chests
    std::vector<std::shared_ptr<ChestConfig>> Chests;
    std::vector<std::shared_ptr<ChestConfig>> AdChests; // of a round that an advert opens, when the others are open
    int AdRoundsPerDay = 3;

    /// Why there can't be chests, or an empty text.
    std::string GetError() const;
};
BOOST_DESCRIBE_STRUCT(DailyChestsSettings, (), (ResetTime, ActivityRestrictions, Chests, AdChests, AdRoundsPerDay))

class DailyChestsConfig : public Asset, public DailyChestsSettings
{
public:
    float WindowDelayAfterCheck = 0.3f; // seconds between the check mark and the chest's window
    float MaxCheckWait = 2;             // for a check mark that never comes

private:
    BOOST_DESCRIBE_CLASS(DailyChestsConfig, (Asset, DailyChestsSettings), (WindowDelayAfterCheck, MaxCheckWait), (), ())
};

} // namespace KV
