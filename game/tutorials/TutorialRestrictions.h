/*
 * Lets restrictions depend on tutorials. Two data types name a tutorial and may invert the answer,
 * and a processor for each asks the TutorialController anew at every check, so nothing is
 * remembered here.
 */
#pragma once

#include "game/core/restrictions/RestrictionProcessor.h"
#include "game/tutorials/TutorialController.h"

namespace KV
{

/// Passes while this tutorial runs, or any for an empty id.
class IsTutorialActiveRestriction : public IRestriction
{
public:
    std::string TutorialId;
    // With this set, it passes while the tutorial is not the active one, also when none runs.
    bool Invert = false;

    BOOST_DESCRIBE_CLASS(IsTutorialActiveRestriction, (IRestriction), (TutorialId, Invert), (), ())
};

// Passes once this tutorial is completed. An empty id is no wildcard here; it is looked up like
// any other.
class IsTutorialCompletedRestriction : public IRestriction
{
public:
    std::string TutorialId;
    bool Invert = false;

    BOOST_DESCRIBE_CLASS(IsTutorialCompletedRestriction, (IRestriction), (TutorialId, Invert), (), ())
};

class IsTutorialActiveRestrictionProcessor : public RestrictionProcessor<IsTutorialActiveRestriction>
{
public:
    explicit IsTutorialActiveRestrictionProcessor(TutorialController& tutorials) : tutorials(tutorials) {}

protected:
    bool IsPassedInternal(const IsTutorialActiveRestriction& restriction) override
    {
        // Empty between two lessons as well, even though the controller is still teaching its
        // round.
        const std::string& active = tutorials.ActiveTutorialId();
        // Comparing with Invert flips the answer when it is set. If "A" runs and "A" is asked for
        // with Invert, true != true gives false.
        return (!active.empty() && (restriction.TutorialId.empty() || active == restriction.TutorialId)) !=
               restriction.Invert;
    }

private:
    TutorialController& tutorials;
};

class IsTutorialCompletedRestrictionProcessor : public RestrictionProcessor<IsTutorialCompletedRestriction>
{
public:
    explicit IsTutorialCompletedRestrictionProcessor(TutorialController& tutorials) : tutorials(tutorials) {}

protected:
    bool IsPassedInternal(const IsTutorialCompletedRestriction& restriction) override
    {
        // An unknown id counts as not completed, so it passes only with Invert.
        return tutorials.IsTutorialCompleted(restriction.TutorialId) != restriction.Invert;
    }

private:
    TutorialController& tutorials;
};

} // namespace KV
