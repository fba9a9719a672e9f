/*
 * Loads and saves the partners' state as JSON through run-time type information, so the templates
 * in the header stay thin. Reading reports damage in the log instead of throwing it at the caller.
 */
#include "partners/internal/StateFile.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/data/Values.h"
#include "engine/host/Application.h"

#include <fmt/format.h>

using namespace Engine;

namespace Partners
{

std::filesystem::path PartnersFile(std::string_view name)
{
    return Application::Current().DataFolder() / "partners" / name;
}

void ReadState(const std::filesystem::path& file, const TypeInfo& type, void* state)
{
    Json dialect = Json::Plain;
    dialect.KeepsGoing = true;
    std::vector<JsonError> faults;
    try
    {
        // Without a file, `state` keeps the values it came with, and no fault is noted.
        if (const std::optional<std::string> text = ReadFile(file)) ReadJson(*text, dialect, type, state, &faults);
    }
    catch (const std::exception& error)
    {
        // The exception may have left `state` half filled, so it starts afresh.
        CopyValue(type, type.New().get(), state);
        faults.emplace_back(error.what());
    }
    if (faults.empty()) return;
    std::filesystem::path aside = file;
    aside += ".damaged";
    std::error_code ignored;
    // Copied now because the next WriteState replaces the file. The error code keeps a failed copy
    // from throwing.
    copy_file(file, aside, std::filesystem::copy_options::overwrite_existing, ignored);
    Log::Error(fmt::format("{} is damaged, and a copy was set aside: {}", file.string(), faults.front().Sentence()));
}

void WriteState(const std::filesystem::path& file, const TypeInfo& type, const void* state)
{
    WriteFile(file, WriteJson(Json::Plain, type, state));
}

} // namespace Partners
