#pragma once

#include "game/combat/entities/GameEntityConfig.h"
#include "game/levels/opponents/AdaptiveDifficulty.h"

namespace KV
{

/// Who drives the opponents of a pool.
class IOpponentBotSelector
{
public:
    virtual ~IOpponentBotSelector() = default;

    /// All that it can ever pick.
    virtual std::vector<std::shared_ptr<BotDifficultyConfig>> Configs() const = 0;

    /// `difficulty` is what was stored after the last battle against this pool.
    virtual std::shared_ptr<BotDifficultyConfig> Pick(std::optional<float> difficulty) const = 0;

    /// What to store after a battle, if anything.
    virtual std::optional<float> Advance(std::optional<float> difficulty, bool won) const = 0;

    /// The first fault, in a sentence, or an empty text.
    virtual std::string GetFault() const = 0;

    BOOST_DESCRIBE_CLASS(IOpponentBotSelector, (), (), (), ())
};

/// By chance, however well the player plays.
class WeightedOpponentBotSelector : public IOpponentBotSelector
{
public:
    std::vector<WeightedBotDifficultyConfig> Difficulties;

    std::vector<std::shared_ptr<BotDifficultyConfig>> Configs() const override;
    std::shared_ptr<BotDifficultyConfig> Pick(std::optional<float> difficulty) const override;

    std::optional<float> Advance(std::optional<float>, bool) const override { return {}; }

    std::string GetFault() const override;

    BOOST_DESCRIBE_CLASS(WeightedOpponentBotSelector, (IOpponentBotSelector), (Difficulties), (), ())
};

/// Better ones after each win, weaker ones after a loss.
class AdaptiveOpponentBotSelector : public IOpponentBotSelector
{
public:
    std::vector<BotDifficultyTier> Tiers; // the easiest first
    float TargetWinRate = 0.8f;           // of the player
    float DifficultyStepDown = 0.1f;      // after a loss
    float StartDifficulty = 0.5f;

    std::vector<std::shared_ptr<BotDifficultyConfig>> Configs() const override;
    std::shared_ptr<BotDifficultyConfig> Pick(std::optional<float> difficulty) const override;
    std::optional<float> Advance(std::optional<float> difficulty, bool won) const override;
    std::string GetFault() const override;

    static void Mark(Marks<AdaptiveOpponentBotSelector>& marks);

    BOOST_DESCRIBE_CLASS(AdaptiveOpponentBotSelector, (IOpponentBotSelector),
                         (Tiers, TargetWinRate, DifficultyStepDown, StartDifficulty), (), ())
};

/// What opponents may be called: all different, none blank.
class OpponentNamesPoolConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    std::vector<std::string> Names;

    std::string GetFault() const;

private:
    BOOST_DESCRIBE_CLASS(OpponentNamesPoolConfig, (ConfigAsset), (Names), (), ())
};

enum class OpponentSelectionMode
{
    Progression, // a vehicle that suits the level
    Manual       // what the pool names
};
BOOST_DESCRIBE_ENUM(OpponentSelectionMode, Progression, Manual)

/// Who may stand in one of a level's places for opponents.
class OpponentPoolConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    OpponentSelectionMode SelectionMode = OpponentSelectionMode::Progression;
    std::shared_ptr<GameEntityConfig> ManualEntity;
    int ManualHealth = 25;
    std::shared_ptr<IOpponentBotSelector> BotSelector; // none: the opponent just stands there
    std::shared_ptr<OpponentNamesPoolConfig> NamesPool;

    bool IsManual() const { return SelectionMode == OpponentSelectionMode::Manual; }

    /// The first fault, in a sentence, or an empty text.
    std::string GetFault() const;

private:
    BOOST_DESCRIBE_CLASS(OpponentPoolConfig, (ConfigAsset),
                         (SelectionMode, ManualEntity, ManualHealth, BotSelector, NamesPool), (), ())
};

} // namespace KV
