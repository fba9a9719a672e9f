#pragma once

#include "engine/data/Asset.h"
#include "engine/data/Marks.h"
#include "game/core/inventory/ItemValue.h"
#include "game/meta/projectiles/PlayerAmmoConfig.h"

#include <vector>

namespace KV
{

constexpr int ProjectileRarityCount = 3;

struct ProjectileCardsRarityConfig
{
    float CardsScale = 1;      // of a chest that pays in this rarity
    float StarterShare = 0.5f; // of the most collected line, for one that opens
    float OverflowPerCard = 1; // items for a card that fits nowhere

    static void Mark(Marks<ProjectileCardsRarityConfig>& marks) { marks.Row(); }
};
BOOST_DESCRIBE_STRUCT(ProjectileCardsRarityConfig, (), (CardsScale, StarterShare, OverflowPerCard))

/// The figures of the cards with which projectiles are improved.
struct ProjectileCardsSettings
{
    bool Enabled = true;
    float GateOverhangMin = 0.3f, GateOverhangMax = 0.9f; // how much of a step that isn't open yet a line may collect
    float LoadoutWeight = 3;                              // of what the player has loaded, when a chest chooses
    int TopUpRevision = 0;                                // another one helps all lines that lag behind once more
    ItemType OverflowItem = ItemType::SoftCurrency;
    std::vector<ProjectileCardsRarityConfig> Rarities; // one each
    std::vector<int> RequiredLevelByStep;              // of the player, before the cards of a step drop
    std::vector<int> CardsByStep;
    std::vector<int> LevelUpCardsByLevel; // for each projectile in use

    /// Why the game can't be played with them, or an empty text.
    std::string GetError() const;
};
BOOST_DESCRIBE_STRUCT(ProjectileCardsSettings, (),
                      (Enabled, GateOverhangMin, GateOverhangMax, LoadoutWeight, TopUpRevision, OverflowItem, Rarities,
                       RequiredLevelByStep, CardsByStep, LevelUpCardsByLevel))

/// They may change after the start: by the publisher, and by developers.
class ProjectileCardsConfig : public Asset, public ProjectileCardsSettings
{
    BOOST_DESCRIBE_CLASS(ProjectileCardsConfig, (Asset, ProjectileCardsSettings), (), (), ())
};

struct ProjectileCardsLineState
{
    int Collected = 0; // with those that its steps have cost
    int Room = 0;      // for more
};

/// How many cards things cost and pay. Every projectile has a line of cards. It collects what the steps cost that are
/// open at the player's level, and a part of the first one that isn't: for each line another one, always the same.
///
/// Broken settings are logged, and switch cards off.
class ProjectileCardsRules
{
public:
    /// Cards are dealt in stacks.
    static constexpr int StackUnit = 5;

    explicit ProjectileCardsRules(std::shared_ptr<ProjectileCardsConfig> config);

    /// After the settings have changed.
    void Rebuild();

    bool IsValid() const { return isValid; }

    bool IsEnabled() const { return isValid && config->Enabled; }

    const ProjectileCardsSettings& Settings() const { return *config; }

    int StepCount() const { return static_cast<int>(cumulativeCards.size()) - 1; }

    /// 0 for a step that isn't there.
    int GetCardsForStep(int step) const;

    /// What all steps before this one cost.
    int GetCumulativeCards(int step) const;

    /// The first step that isn't open at that level.
    int GetGateStep(int level) const;

    /// The most that a line may have collected at that level.
    int GetCeiling(std::string_view projectileId, int level) const;

    ProjectileCardsLineState GetLineState(std::string_view projectileId, int step, int stock, int level) const;

    /// What a line has at least when it opens.
    int GetStarterCards(ProjectileRarity rarity, int mostCollected) const;

    int GetLevelUpCards(int level) const;
    int GetChestCards(ProjectileRarity rarity, int amount) const;

    /// For cards that fit nowhere; at least one item for any.
    int GetOverflowValue(ProjectileRarity rarity, int cards) const;

    static int RoundDownToStack(float cards);

    /// From 0 to 1: another number for each line and gate.
    static float GetSpread(std::string_view projectileId, int gate);

private:
    const ProjectileCardsRarityConfig& Of(ProjectileRarity rarity) const
    {
        return config->Rarities.at(static_cast<std::size_t>(rarity));
    }

    std::shared_ptr<ProjectileCardsConfig> config;
    std::vector<int> cumulativeCards{0};
    bool isValid = false;
};

} // namespace KV
