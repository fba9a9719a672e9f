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
    try
    {
        if (const std::optional<std::string> text = ReadFile(file)) ReadJson(*text, Json::Plain, type, state);
    }
    catch (const std::exception& error)
    {
        CopyValue(type, type.New().get(), state);
        std::filesystem::path aside = file;
        aside += ".damaged";
        std::error_code ignored;
        std::filesystem::rename(file, aside, ignored);
        Log::Error(fmt::format("{} is damaged and was set aside: {}", file.string(), error.what()));
    }
}

void WriteState(const std::filesystem::path& file, const TypeInfo& type, const void* state)
{
    WriteFile(file, WriteJson(Json::Plain, type, state));
}

} // namespace Partners
