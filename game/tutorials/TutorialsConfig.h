#pragma once

#include "engine/async/Task.h"
#include "engine/data/ResourceReference.h"
#include "engine/scene/Component.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

enum class TutorialContext
{
    Gameplay, // in a battle
    Meta      // in the menus before it
};
BOOST_DESCRIBE_ENUM(TutorialContext, Gameplay, Meta)

enum class LessonEnd
{
    Completed,
    Declined, // it can't be taught now, and has shown nothing
    Failed
};

/// One lesson, on the top object of a template. Each time that it is taught, a copy gets the services of the battle or
/// level in which that happens.
class TutorialFlow : public Component
{
public:
    /// What it holds back is free again when this ends, also by a cancellation.
    virtual Task<LessonEnd> TeachAsync(Token token) = 0;

private:
    BOOST_DESCRIBE_CLASS(TutorialFlow, (Component), (), (), ())
};

struct TutorialData
{
    std::string Id; // in saves, documents and analytics
    TutorialContext Context = TutorialContext::Gameplay;
    ResourceReference<TutorialFlow> Flow;
    KV::Restrictions Restrictions;

    BOOST_DESCRIBE_CLASS(TutorialData, (), (Id, Context, Flow, Restrictions), (), ())
};

/// All lessons. The first one that is open and not yet completed comes next.
class TutorialsConfig : public Asset
{
public:
    std::vector<TutorialData> Tutorials;

    /// Empty when all is well: each has an id of its own.
    std::string GetFault() const;

private:
    BOOST_DESCRIBE_CLASS(TutorialsConfig, (Asset), (Tutorials), (), ())
};

} // namespace KV
