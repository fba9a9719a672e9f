/*
 * Applies a remote document to the registered bot difficulties and styles, and writes such a
 * document from their present values. Loading has two stages: Change copies the settings of each
 * named configuration, lays the entry over the copy and checks it, and only when all three lists
 * have passed are the copies written into the shared configurations. A fault in the first stage
 * throws through Refuse and so leaves the registry as it was. Plain values are paired by
 * EachNamesake, while nested lists and style references are translated by hand in both directions.
 */
#include "game/levels/bots/RemoteBotDifficultyConfigLoader.h"

#include "engine/core/Text.h"
#include "game/core/remote/Namesakes.h"

#include <fmt/format.h>
#include <set>

namespace KV
{

namespace
{

// Does not return, so callers can dereference what they looked up right after the check that calls
// this.
[[noreturn]] void Refuse(std::string_view fault)
{
    throw InvalidOperationError(fmt::format("Bot difficulty remote config: {}", fault));
}

template <class... Members>
void MarkRequired(const auto& marks, Members... members)
{
    (marks[members].Required(), ...);
}

// An absent member leaves the field at its present value. The test is for presence and not for the
// value, so a given 0 does overwrite the field.
template <class Settings, class Entry>
void LayPlainValues(Settings& settings, const Entry& entry)
{
    EachNamesake<Entry, Settings>([&]<class T>(std::optional<T> Entry::* member, T Settings::* field) {
        if (entry.*member) settings.*field = *(entry.*member);
    });
}

// The reverse of LayPlainValues. The lambda wants the same T on both sides, so lists whose element
// types differ, such as ShotPhases, are left for the caller to fill.
template <class Entry, class Settings>
Entry Describe(const std::string& key, const Settings& settings)
{
    Entry entry{.Key = key};
    EachNamesake<Entry, Settings>(
        [&]<class T>(std::optional<T> Entry::* member, T Settings::* field) { entry.*member = settings.*field; });
    return entry;
}

/// What the entries make of the configurations that they name.
template <class Settings, class T, class Entry, class Lay, class Check>
std::vector<std::pair<std::shared_ptr<T>, Settings>> Change(std::string_view list, std::string_view kind,
                                                            const std::vector<RemoteReference<T>>& references,
                                                            const std::vector<Entry>& entries, Lay lay, Check getFault)
{
    // Each entry starts from the unchanged configuration, so a second entry with the same key
    // would undo the first one when the changes are applied.
    std::set<std::string> keys;
    std::vector<std::pair<std::shared_ptr<T>, Settings>> changes;
    for (std::size_t i = 0; i < entries.size(); i++)
    {
        const std::string& key = entries[i].Key;
        const std::string path = fmt::format("{}[{}]", list, i);
        // Trimming serves only the test for blankness. The key is compared and looked up exactly
        // as it was written.
        if (Trim(key).empty() || !keys.insert(key).second) Refuse(path + " requires a unique nonempty Key.");
        const std::shared_ptr<T> config = FindByKey(references, key);
        if (!config) Refuse(fmt::format("{}.Key: unknown {} key '{}'.", path, kind, key));
        // A copy, so that neither the laying nor a failed check touches the configuration that
        // others share.
        Settings settings = *config;
        lay(settings, entries[i], path);
        // The check gets the configuration as well, because a difficulty judges the settings
        // through its own method, while a style's settings judge themselves.
        if (const std::string fault = getFault(*config, settings); !fault.empty())
            Refuse(fmt::format("{} ('{}'): {}", path, key, fault));
        changes.emplace_back(config, std::move(settings));
    }
    return changes;
}

// Replaces the list as a whole and merges nothing: an absent list keeps the old styles, an empty
// one leaves none.
template <class T>
void LayStyles(std::vector<Weighted<T>>& styles, const std::optional<std::vector<RemoteBotWeightedKey>>& keys,
               const std::vector<RemoteReference<T>>& references, const std::string& path)
{
    if (!keys) return;
    styles.clear();
    for (const RemoteBotWeightedKey& item : *keys)
    {
        const std::shared_ptr<T> style = FindByKey(references, item.Key);
        // The list was cleared and grows by one with each accepted item, so its size is the index
        // of the present one. After two good items a bad one is reported as [2].
        if (!style) Refuse(fmt::format("{}[{}] requires a known style Key.", path, styles.size()));
        styles.push_back({style, item.Weight});
    }
}

// A style without a key cannot be expressed in the document, so the export stops here instead of
// writing a list that lacks it.
template <class T>
std::vector<RemoteBotWeightedKey> KeysOf(const std::vector<Weighted<T>>& styles,
                                         const std::vector<RemoteReference<T>>& references, const std::string& owner)
{
    std::vector<RemoteBotWeightedKey> keys;
    for (const Weighted<T>& style : styles)
    {
        const std::string* key = FindKeyOf(references, style.Style);
        if (!key) Refuse(fmt::format("'{}' references a style that is missing from RemoteConfig.", owner));
        keys.push_back({*key, style.Weight});
    }
    return keys;
}

// Styles consist of plain values only, so the path that Change hands over is not needed.
constexpr auto LayStyle = [](auto& settings, const auto& entry, const std::string&) {
    LayPlainValues(settings, entry);
};
constexpr auto GetStyleFault = [](const auto&, const auto& settings) { return settings.GetFault(); };

Json Dialect()
{
    Json dialect = Json::Strict;
    dialect.LeavesOut = Json::Leaves::Absent;
    return dialect;
}

} // namespace

void RemoteBotWeightedKey::Mark(Marks<RemoteBotWeightedKey>& marks)
{
    MarkRequired(marks, &RemoteBotWeightedKey::Key, &RemoteBotWeightedKey::Weight);
}

void RemoteBotArsenalSizeOption::Mark(Marks<RemoteBotArsenalSizeOption>& marks)
{
    MarkRequired(marks, &RemoteBotArsenalSizeOption::WeaponTypesCount, &RemoteBotArsenalSizeOption::Weight);
}

void RemoteBotShotVariant::Mark(Marks<RemoteBotShotVariant>& marks)
{
    MarkRequired(marks, &RemoteBotShotVariant::Weight, &RemoteBotShotVariant::LongitudinalSpread,
                 &RemoteBotShotVariant::LateralSpread);
}

void RemoteBotShotPhase::Mark(Marks<RemoteBotShotPhase>& marks)
{
    MarkRequired(marks, &RemoteBotShotPhase::FromShot, &RemoteBotShotPhase::ShotConfigs);
}

void RemoteBotDifficultyEntry::Mark(Marks<RemoteBotDifficultyEntry>& marks)
{
    using Entry = RemoteBotDifficultyEntry;
    MarkRequired(marks, &Entry::Key);
    const auto markNotNull = [&](auto... members) { (marks[members].NotNull(), ...); };
    // DirectFireDistance is the one optional member that is not listed here. Without a value it
    // leaves the setting alone.
    markNotNull(&Entry::ArsenalSizeOptions, &Entry::ShotPhases, &Entry::AngularSpeed, &Entry::AngularEpsilon,
                &Entry::WindCorrection, &Entry::ShotDelay, &Entry::BotLandingWaitTimeout, &Entry::OwnTurnMovementChance,
                &Entry::PlayerShotMovementChance, &Entry::MovementDistance, &Entry::SpreadDistanceRange,
                &Entry::AimStyleWeights, &Entry::DrivingStyleWeights);
}

void RemoteBotAimStyleEntry::Mark(Marks<RemoteBotAimStyleEntry>& marks)
{
    marks.NotNull();
    MarkRequired(marks, &RemoteBotAimStyleEntry::Key);
}

void RemoteBotDrivingStyleEntry::Mark(Marks<RemoteBotDrivingStyleEntry>& marks)
{
    marks.NotNull();
    MarkRequired(marks, &RemoteBotDrivingStyleEntry::Key);
}

void RemoteBotDifficultyConfigData::Mark(Marks<RemoteBotDifficultyConfigData>& marks)
{
    marks.NotNull();
    // The two lists of styles may be missing; LoadRemoteData then takes them as empty.
    MarkRequired(marks, &RemoteBotDifficultyConfigData::Entries);
}

RemoteBotDifficultyConfigLoader::RemoteBotDifficultyConfigLoader(const RemoteConfig& registry)
    : RemoteConfigLoader(Dialect()), registry(registry)
{}

// Loading and export both begin with this, since both translate between keys and the registry's
// configurations. The first fault ends the work, difficulties before styles.
void RemoteBotDifficultyConfigLoader::CheckRegistry() const
{
    if (const auto fault = registry.GetBotDifficultiesValidationError()) Refuse(*fault);
    if (const auto fault = registry.GetBotStylesValidationError()) Refuse(*fault);
}

void RemoteBotDifficultyConfigLoader::LoadRemoteData(const RemoteBotDifficultyConfigData& data)
{
    CheckRegistry();
    const auto aimStyles = Change<BotAimStyleSettings>("AimStyles", "style", registry.BotAimStyles,
                                                       data.AimStyles.value_or(std::vector<RemoteBotAimStyleEntry>()),
                                                       LayStyle, GetStyleFault);
    const auto drivingStyles = Change<BotDrivingStyleSettings>(
        "DrivingStyles", "style", registry.BotDrivingStyles,
        data.DrivingStyles.value_or(std::vector<RemoteBotDrivingStyleEntry>()), LayStyle, GetStyleFault);
    // Style keys are resolved to the registry's own pointers and not to the copies made above. A
    // difficulty therefore gets the new values of its styles although they are written later.
    const auto difficulties = Change<BotDifficultySettings>(
        "Entries", "bot difficulty", registry.BotDifficulties, data.Entries,
        [this](auto& settings, const auto& entry, const std::string& path) { LayOver(settings, entry, path); },
        [](const BotDifficultyConfig& config, const auto& settings) { return config.GetSettingsFault(settings); });

    // The shared configurations change only from here on, so whatever can refuse the document has
    // to stand above. The assignment replaces just the settings part of each object, and everyone
    // who holds the style sees the new values.
    for (const auto& [style, settings] : aimStyles)
        static_cast<BotAimStyleSettings&>(*style) = settings;
    for (const auto& [style, settings] : drivingStyles)
        static_cast<BotDrivingStyleSettings&>(*style) = settings;
    for (const auto& [difficulty, settings] : difficulties)
        difficulty->ApplySettings(settings);
}

void RemoteBotDifficultyConfigLoader::LayOver(BotDifficultySettings& settings, const RemoteBotDifficultyEntry& entry,
                                              const std::string& path) const
{
    LayStyles(settings.AimStyles, entry.AimStyleWeights, registry.BotAimStyles, path + ".AimStyleWeights");
    LayStyles(settings.DrivingStyles, entry.DrivingStyleWeights, registry.BotDrivingStyles,
              path + ".DrivingStyleWeights");
    if (entry.ArsenalSizeOptions)
    {
        // As with the styles, a given list takes the place of the old one.
        settings.ArsenalSizeOptions.clear();
        for (const RemoteBotArsenalSizeOption& option : *entry.ArsenalSizeOptions)
            settings.ArsenalSizeOptions.push_back({option.WeaponTypesCount, option.Weight});
    }
    if (entry.ShotPhases)
    {
        settings.ShotPhases.clear();
        for (const RemoteBotShotPhase& phase : *entry.ShotPhases)
        {
            BotShotPhaseConfig& changed = settings.ShotPhases.emplace_back(phase.FromShot);
            // Makes sure that only the document's variants remain, whatever a newly made phase
            // starts with.
            changed.ShotConfigs.clear();
            for (const RemoteBotShotVariant& shot : phase.ShotConfigs)
                changed.ShotConfigs.push_back({shot.Weight, shot.LongitudinalSpread, shot.LateralSpread});
        }
    }
    LayPlainValues(settings, entry);
}

RemoteBotDifficultyConfigData RemoteBotDifficultyConfigLoader::GetDefaultConfig() const
{
    CheckRegistry();
    RemoteBotDifficultyConfigData data;
    for (const auto& [key, difficulty] : registry.BotDifficulties)
    {
        const BotDifficultySettings& settings = *difficulty;
        // Present settings are held to the same check as loaded ones, so no document is written
        // from settings that loading would refuse.
        if (const std::string fault = difficulty->GetSettingsFault(settings); !fault.empty())
            Refuse(fmt::format("{}: {}", key, fault));
        auto entry = Describe<RemoteBotDifficultyEntry>(key, settings);
        // Describe has just filled this in. A distance of zero or less is taken out again, so the
        // entry says nothing about it.
        if (settings.DirectFireDistance <= 0) entry.DirectFireDistance.reset();
        // Makes the list present even when there is nothing to put into it.
        entry.ArsenalSizeOptions.emplace();
        for (const BotProjectileCountConfig& option : settings.ArsenalSizeOptions)
            entry.ArsenalSizeOptions->push_back({option.Count, option.Weight});
        entry.ShotPhases.emplace();
        for (const BotShotPhaseConfig& phase : settings.ShotPhases)
        {
            RemoteBotShotPhase& described = entry.ShotPhases->emplace_back(phase.FromShot);
            for (const BotShotConfig& shot : phase.ShotConfigs)
                described.ShotConfigs.push_back({shot.Weight, shot.LongitudinalSpread, shot.LateralSpread});
        }
        entry.AimStyleWeights = KeysOf(settings.AimStyles, registry.BotAimStyles, key);
        entry.DrivingStyleWeights = KeysOf(settings.DrivingStyles, registry.BotDrivingStyles, key);
        data.Entries.push_back(std::move(entry));
    }
    data.AimStyles.emplace();
    // The settings type is named outright because the registry holds the configurations derived
    // from it, whose own type would not fit the member pointers.
    for (const auto& [key, style] : registry.BotAimStyles)
        data.AimStyles->push_back(Describe<RemoteBotAimStyleEntry, BotAimStyleSettings>(key, *style));
    data.DrivingStyles.emplace();
    for (const auto& [key, style] : registry.BotDrivingStyles)
        data.DrivingStyles->push_back(Describe<RemoteBotDrivingStyleEntry, BotDrivingStyleSettings>(key, *style));
    return data;
}

} // namespace KV
