/*
 * Two conditions on the campaign that can be written down as data, each with a processor that
 * decides it. The processors keep no state of their own: each question is answered from what
 * LevelLoader or LevelsDataManager holds at that moment, so the answer may change between two
 * calls.
 */
#pragma once

#include "engine/inject/Lazy.h"
#include "game/core/restrictions/RestrictionProcessor.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelsDataManager.h"

namespace KV
{

/// Passes while such a battle is there or being loaded.
class LevelModeRestriction : public IRestriction
{
public:
    LevelModeType Mode = LevelModeType::Mission;

    BOOST_DESCRIBE_CLASS(LevelModeRestriction, (IRestriction), (Mode), (), ())
};

/// Opens something once so many levels are won, or closes it from then on.
class LevelPassedRestriction : public IRestriction
{
public:
    int LevelNumber = 0;
    bool Invert = false;

    BOOST_DESCRIBE_CLASS(LevelPassedRestriction, (IRestriction), (LevelNumber, Invert), (), ())
};

class LevelModeRestrictionProcessor : public RestrictionProcessor<LevelModeRestriction>
{
public:
    explicit LevelModeRestrictionProcessor(Lazy<LevelLoader> loader) : loader(std::move(loader)) {}

protected:
    bool IsPassedInternal(const LevelModeRestriction& restriction) override
    {
        // An empty ModeType equals no Mode, so the restriction fails while the loader has none.
        return loader->ModeType() == restriction.Mode;
    }

private:
    Lazy<LevelLoader> loader;
};

class LevelPassedRestrictionProcessor : public RestrictionProcessor<LevelPassedRestriction>
{
public:
    explicit LevelPassedRestrictionProcessor(const LevelsDataManager& levels) : levels(levels) {}

protected:
    bool IsPassedInternal(const LevelPassedRestriction& restriction) override
    {
        // Invert turns the result round: with LevelNumber 3, three wins pass without it and fail
        // with it, while two wins do the opposite.
        return (levels.CompletedCount().Value() >= restriction.LevelNumber) != restriction.Invert;
    }

private:
    const LevelsDataManager& levels;
};

} // namespace KV
