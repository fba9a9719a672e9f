/*
 * Builds the catalogues of tank and projectile settings from the authored configs and lets the
 * publisher's documents replace the figures later. Both ways pass through Accept, which checks a
 * record and freezes it behind a pointer to const. The constructor refuses a broken catalogue by
 * throwing. An override works on a copy of its catalogue and puts it in place only when the whole
 * document has passed; the revision goes up after that.
 */
#include "game/meta/MetaProgressionConfigProvider.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "game/meta/acquisition/MetaAcquisition.h"

namespace KV
{

namespace
{

// An empty fault means that nothing is wrong, so callers hand over the result of GetFault as it
// comes.
void ThrowFault(const std::string& fault)
{
    if (!fault.empty()) throw ArgumentError(fault);
}

// Takes the settings by value, so the acquisition can be replaced here without touching the
// authored config or the publisher's document. Each call makes a new object, and holders of an
// earlier one keep their figures.
template <class Settings>
std::shared_ptr<const Settings> Accept(Settings settings)
{
    ThrowFault(settings.GetFault());
    settings.Acquisition = ValidAcquisition(settings.Acquisition);
    return std::make_shared<const Settings>(std::move(settings));
}

template <class Config>
void RequireId(const Config& config)
{
    // An id of spaces alone counts as missing. Trim serves this check only: the catalogue's key is
    // the id as authored.
    if (Trim(config.Id()).empty()) throw ArgumentError("Meta content requires a stable id.");
}

/// Fills a catalogue of the provider from the authored one.
template <class Config, class Catalog>
void Fill(const std::vector<std::shared_ptr<Config>>& configs, std::string_view missing, Catalog& catalog)
{
    using Settings = std::remove_const_t<typename decltype(catalog.begin()->second.Settings)::element_type>;
    for (const auto& config : configs)
    {
        if (!config) throw ArgumentError(std::string(missing));
        ThrowFault(config->GetFault());
        RequireId(*config);
        if (!catalog.Add(config->Id(), {config, Accept(static_cast<const Settings&>(*config))}))
            throw ArgumentError("An item with the same key has already been added. Key: " + config->Id());
    }
}

bool HasSameSteps(const VehicleProgressionSettings& a, const VehicleProgressionSettings& b)
{
    // Compares the step counts group by group, in order: 3 and 2 match 3 and 2, but neither 2 and
    // 3 nor 3 alone. Other contents of the groups don't count here.
    return std::ranges::equal(
        a.UpgradeGroups, b.UpgradeGroups, {}, [](const auto& group) { return group.Steps.size(); },
        [](const auto& group) { return group.Steps.size(); });
}

/// What the publisher must leave as it is, because saves and other players' tanks count by it.
void RequireSameShape(const VehicleProgressionSettings& next, const VehicleProgressionSettings& present)
{
    if (next.Rank != present.Rank || next.ProjectileSlots.size() != present.ProjectileSlots.size())
        throw ArgumentError("Remote settings cannot change tank rank or slot topology.");
    if (!HasSameSteps(next, present)) throw ArgumentError("Remote settings cannot change tank upgrade topology.");
    if (next.ProjectileSlots != present.ProjectileSlots)
        throw ArgumentError("Remote settings cannot change slot unlocks or default loadouts.");
}

void RequireSameShape(const ProjectileProgressionSettings& next, const ProjectileProgressionSettings& present)
{
    if (next.MaxStep() != present.MaxStep())
        throw ArgumentError("Remote settings cannot change projectile upgrade topology.");
}

/// False, with `refusal` in the log, when something in the document can't be acquired in its way.
template <class Catalog, class Settings>
bool Override(Catalog& catalog, const OrderedMap<std::string, Settings>& given, std::string_view catalogId,
              std::string_view refusal)
{
    // Changes go into a copy, so a refusal or an exception at the second record also drops the
    // first. An empty document passes and still raises the revision.
    Catalog next = catalog;
    for (const auto& [id, settings] : given)
    {
        // Asked before Accept, so that an unworkable acquisition ends in the log and false, while
        // the checks further down throw.
        if (!IsValidAcquisition(settings.Acquisition) ||
            !GrantsOwnership({std::string(catalogId), id}, settings.Acquisition.Method.get()))
        {
            Log::Error(refusal);
            return false;
        }
        auto& entry = next.At(id);
        const auto accepted = Accept(settings);
        // The comparison is with the settings now in force. As every override has to keep their
        // shape, it stays the authored one however many follow.
        RequireSameShape(*accepted, *entry.Settings);
        entry.Settings = accepted;
    }
    catalog = std::move(next);
    return true;
}

} // namespace

MetaProgressionConfigProvider::MetaProgressionConfigProvider(std::shared_ptr<PlayerVehiclesConfig> vehicles,
                                                             std::shared_ptr<PlayerAmmoConfig> ammo,
                                                             std::shared_ptr<PlayerProgressionConfig> progression)
    : vehiclesConfig(std::move(vehicles)), ammoConfig(std::move(ammo))
{
    ApplyPlayer(progression->Settings);
    // The bare name would mean the constructor's parameter, which has already been moved from, so
    // the member needs this->.
    Fill(vehiclesConfig->Configs, "Player vehicles require a shared vehicle config.", this->vehicles);
    Fill(ammoConfig->Configs, "Player projectiles require a shared projectile config.", projectiles);
    if (const std::string fault = vehiclesConfig->GetFault(); !fault.empty()) throw InvalidOperationError(fault);
    // Fill has already refused null configs, so the vehicles can be read without a check. A slot
    // without a default projectile passes.
    for (const auto& vehicle : Vehicles())
        for (const PlayerVehicleProjectileSlot& slot : vehicle->ProjectileSlots)
            if (slot.DefaultProjectile && !std::ranges::count(Projectiles(), slot.DefaultProjectile))
                throw InvalidOperationError("Default loadout refers to a non-player projectile.");
}

void MetaProgressionConfigProvider::ApplyPlayer(PlayerProgressionSettings settings)
{
    // The check comes before the assignment, so a fault leaves the present player settings and the
    // revision alone.
    ThrowFault(settings.GetFault());
    player = std::move(settings);
    revision++;
}

void MetaProgressionConfigProvider::ApplyVehicles(const OrderedMap<std::string, VehicleProgressionSettings>& settings)
{
    if (Override(vehicles, settings, ContentKey::Vehicles,
                 "Invalid tank acquisition override. Existing progression settings are retained."))
        revision++;
}

void MetaProgressionConfigProvider::ApplyProjectiles(
    const OrderedMap<std::string, ProjectileProgressionSettings>& settings)
{
    if (Override(projectiles, settings, ContentKey::Projectiles,
                 "Invalid projectile acquisition override. Existing progression settings are retained."))
        revision++;
}

} // namespace KV
