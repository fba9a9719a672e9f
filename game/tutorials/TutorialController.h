#pragma once

#include "engine/core/OrderedSet.h"
#include "engine/inject/Lazy.h"
#include "game/core/analytics/AnalyticsService.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/core/save/PersistenceManager.h"
#include "game/tutorials/TutorialsConfig.h"

#include <functional>
#include <optional>

namespace KV
{

/// Where lessons are taught, and for how long.
struct Classroom
{
    TutorialContext Context;
    Scope& Services;
    std::function<bool()> MayBegin;  // asked before each lesson; may be empty
    OrderedSet<std::string> Resting; // lessons that have failed here: not again in this level
};

/// Teaches one lesson after another, and remembers which are completed.
class TutorialController : public Living, public ISavable
{
public:
    TutorialController(std::shared_ptr<TutorialsConfig> config, AnalyticsService& analytics,
                       Lazy<RestrictionsProcessor> restrictions, Lazy<PersistenceManager> persistence)
        : config(std::move(config)), analytics(analytics), restrictions(std::move(restrictions)),
          persistence(std::move(persistence))
    {}

    /// Until nothing more can be taught there now. Does nothing while others learn. Whoever calls it cancels the token
    /// before the classroom goes.
    Task<> TeachAsync(std::shared_ptr<Classroom> room, Token token);

    /// The lesson that is being taught; empty when there is none.
    const std::string& ActiveTutorialId() const { return activeId; }

    /// Where that is.
    std::optional<TutorialContext> ActiveContext() const { return activeContext; }

    bool IsActive() const { return isTeaching; }

    /// For analytics: how far the player has come in the present lesson.
    void TrackTutorialStep(std::string_view step);

    bool IsTutorialCompleted(std::string_view id) const { return completed.Contains(std::string(id)); }

    /// Forgets what was completed.
    void Reset() { completed.Clear(); }

    void Load(const SaveData& data) override { completed = data.Tutorial.Completed; }

    void Save(SaveData& data) override { data.Tutorial.Completed = completed; }

private:
    using Ids = OrderedSet<std::string>;

    Task<> TeachAllAsync(std::shared_ptr<Classroom> room, Token token);
    const TutorialData* FindNext(const Classroom& room, const Ids& declined) const;
    Task<LessonEnd> TeachOneAsync(ResourceReference<TutorialFlow> model, std::shared_ptr<Classroom> room, Token token);
    void Complete(const std::string& id);

    std::shared_ptr<TutorialsConfig> config;
    AnalyticsService& analytics;
    Lazy<RestrictionsProcessor> restrictions;
    Lazy<PersistenceManager> persistence;
    Ids completed;
    std::string activeId;
    std::optional<TutorialContext> activeContext;
    bool isTeaching = false;
};

} // namespace KV
