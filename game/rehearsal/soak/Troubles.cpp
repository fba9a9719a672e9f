/*
 * Disturbs the running application one thing at a time. Change draws one aspect and sets it anew,
 * for better or worse, so troubles pile up over several calls until End puts them right. The disk
 * is taken away by a folder that blocks the save's temporary file.
 */
#include "game/rehearsal/soak/Troubles.h"

#include "engine/data/Localization.h"
#include "engine/host/Application.h"
#include "game/common/WireboxProvider.h"
#include "partners/MoravelSdk.h"
#include "partners/StoreService.h"
#include "saves/JsonSaveHandler.h"

#include <array>
#include <filesystem>

namespace KV
{

using Partners::AdvertAnswer, Partners::MoravelSdk, Partners::StoreAnswer, Partners::StoreService;

void Troubles::Change(Random& random)
{
    // Repeated entries are weights: half of the draws watch the advert, and two purchases in five
    // are paid at once.
    constexpr std::array adverts{AdvertAnswer::Watch, AdvertAnswer::Watch, AdvertAnswer::Skip, AdvertAnswer::NeverEnd};
    constexpr std::array purchases{StoreAnswer::Pay, StoreAnswer::Pay, StoreAnswer::PayLater, StoreAnswer::Cancel,
                                   StoreAnswer::Decline};
    constexpr std::array absences{20.0, 600.0, 30'000.0, 100'000.0};
    const auto oneOf = [&random](const auto& choices) {
        return choices[random.Range(0, static_cast<int>(choices.size()))];
    };

    Application& application = Application::Current();
    application.SetFocus(true); // calls are short
    Partners::StoreBehaviour& store = StoreService::Current().Behaviour;
    // Range leaves out its upper bound, as oneOf needs for its index. So 0 to 9 are equally
    // likely, and 9 is the default: the focus stays lost until the next Change or End.
    switch (random.Range(0, 10))
    {
    case 0:
        MoravelSdk::Current().Behaviour.Adverts = oneOf(adverts);
        break;
    case 1:
        MoravelSdk::Current().Behaviour.HasAdverts = random.Value() < 0.7f;
        break;
    case 2:
        store.Purchases = oneOf(purchases);
        break;
    case 3:
        store.DelaySeconds = random.Value() < 0.5f ? 0 : random.Range(1, 60);
        break;
    case 4:
        StoreService::Current().Disconnect("Scripted");
        break;
    case 5:
        application.Device().SetHasNetwork(random.Value() < 0.5f);
        break;
    case 6:
        // Often changes nothing, as the disk is mostly there already.
        SetDisk(random.Value() < 0.7f);
        break;
    case 7:
        Localization::Find()->Select(random.Value() < 0.5f ? "en" : "de");
        break;
    case 8:
        application.SimulateAbsence(oneOf(absences));
        break;
    default:
        application.SetFocus(false);
    }
}

void Troubles::End()
{
    SetDisk(true);
    MoravelSdk::Current().Behaviour.Adverts = AdvertAnswer::Watch;
    MoravelSdk::Current().Behaviour.HasAdverts = true;
    // Replaces the whole behaviour, so a delay set by Change goes, too. The language stays as it
    // was chosen.
    StoreService::Current().Behaviour = {.Purchases = StoreAnswer::Pay};
    Application::Current().Device().SetHasNetwork(true);
    Application::Current().SetFocus(true);
}

/// A folder where the next save would be written.
void Troubles::SetDisk(bool isThere)
{
    const std::filesystem::path inTheWay = Application::Current().DataFolder() / "save.jsav.tmp";
    const bool isAway = is_directory(inTheWay); // a file is a save that is being written
    if (isThere && isAway) remove(inTheWay);
    auto* const saves = WireboxProvider::Resolve<Durabel::JsonSaveHandler>();
    // Nothing to do if the disk is back or already away. Without a save handler it can't be taken
    // away yet.
    if (isThere || isAway || !saves) return;
    // A write under way uses the same path, and its file would keep the folder from being created.
    saves->CompletePendingWrites();
    create_directory(inTheWay);
    // Stays set when the disk returns, because errors from that time may still be read later.
    wasDiskAway = true;
}

} // namespace KV
