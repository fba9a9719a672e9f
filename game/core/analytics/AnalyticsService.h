#pragma once

#include "engine/core/Living.h"
#include "engine/data/Json.h"
#include "game/core/analytics/AnalyticsConfig.h"
#include "game/core/startup/IGameEntryPointLoadable.h"

#include <string_view>

namespace KV
{

/// Why a level was lost.
enum class GameFailReason : std::uint8_t
{
    ApplicationQuit,
    Defeat
};
BOOST_DESCRIBE_ENUM(GameFailReason, ApplicationQuit, Defeat)

inline void Mark(Marks<GameFailReason>& marks)
{
    marks[GameFailReason::ApplicationQuit].Text("app_quit");
    marks[GameFailReason::Defeat].Text("defeat");
}

/// An event of which the publisher keeps five values and no more.
struct TagEvent
{
    std::string Tag;
    int EventParam1 = 0, EventParam2 = 0;
    std::string EventExtra1, EventExtra2;
};
BOOST_DESCRIBE_STRUCT(TagEvent, (), (Tag, EventParam1, EventParam2, EventExtra1, EventExtra2))

/// All that the game reports about itself goes through here to the publisher, and into the log. A feature's own event
/// is a name and a described record; members without a value are left out:
///
///     struct TankOffer { std::string VehicleId; };
///     BOOST_DESCRIBE_STRUCT(TankOffer, (), (VehicleId))
///
///     analytics.TrackEvent("tank_offer", TankOffer{"Gecko"}); // {"vehicle_id":"Gecko"}
///
/// Some reports are also milestones of the funnel, see AnalyticsConfig: each is told once, and one that comes after a
/// later one isn't told any more.
class AnalyticsService : public Living, public IGameEntryPointLoadable
{
public:
    explicit AnalyticsService(const AnalyticsConfig& config) : config(config) {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    /// Until then there are no milestones.
    Task<> OnEntryPointLoading() override;

    /// The game has started, and the player sees it.
    void TrackApplicationLoad();

    template <class Event>
    void TrackEvent(std::string_view id, const Event& event)
    {
        TrackCustomEvent(id, WriteJson(event, Json::Report));
    }

    void TrackEvent(std::string_view id, const TagEvent& event);

    /// The player sees an offer to watch an advert.
    void TrackRewardedOffer(std::string_view placement, std::string_view extra);

    void TrackTutorialStep(std::string_view tutorial, std::string_view step);
    void TrackTutorialCompleted(std::string_view tutorial);

    void TrackClick(std::string_view screen, std::string_view element);
    void TrackScreen(std::string_view screen);
    void TrackFeatureUsage(std::string_view feature);

    // By how much a currency has changed, how much there was before, and what it was for: "battle_reward".

    void TrackSoftChange(int delta, int before, std::string_view place);
    void TrackHardChange(int delta, int before, std::string_view place);
    void TrackCustomCurrencyChange(std::string_view currency, int delta, int before, std::string_view place);

    // Levels. What was done there, how the player stands, and of which mode the level is, are JSON objects.

    /// Comes before all other reports of a battle: milestones count by its number.
    void TrackLevelInit(int levelNumber);

    void TrackLevelStart(std::string_view name, int levelNumber, std::string_view meta, std::string_view context);
    void TrackLevelCompletion(std::string_view name, int levelNumber, float seconds, std::string_view data,
                              std::string_view meta, std::string_view context);
    void TrackLevelFail(std::string_view name, int levelNumber, float seconds, GameFailReason reason,
                        std::string_view data, std::string_view meta, std::string_view context);

    // Levels beside the campaign, such as duels: the tag names the place, and the number counts battles.

    void TrackLevelExtraStart(std::string_view tag, int number, std::string_view meta, std::string_view context);
    void TrackLevelExtraCompletion(std::string_view tag, int number, std::string_view data, std::string_view meta,
                                   std::string_view context);
    void TrackLevelExtraFail(std::string_view tag, int number, GameFailReason reason, std::string_view data,
                             std::string_view meta, std::string_view context);

private:
    void TrackCustomEvent(std::string_view id, const std::string& data);
    void TrackFunnel(std::string_view report);

    const AnalyticsConfig& config;
    bool hasFunnel = false;
    int levelNumber = 0;
    int lastStep = 0; // of the funnel; counted from 1
};

} // namespace KV
