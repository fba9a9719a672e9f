/*
 * Reads the text asset BuildInfo as JSON into an object shared through the application, to which
 * Data() hands out a reference.
 */
#include "game/core/version/BuildInfo.h"

#include "engine/data/Assets.h"
#include "engine/data/Json.h"
#include "engine/data/TextAsset.h"
#include "engine/host/Application.h"
#include "game/common/UsingEngine.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

struct LoadedBuildInfo
{
    LoadedBuildInfo()
    {
        // Without assets, or without the text among them, Data keeps its empty strings.
        Assets* const assets = Assets::FindCurrent();
        const auto text = assets ? assets->Find<TextAsset>("BuildInfo") : nullptr;
        if (text) Data = Read(text->Text);
    }

    static BuildInfo Read(const std::string& text)
    {
        try
        {
            return ReadJson<BuildInfo>(text, Json::Plain);
        }
        catch (const Error&)
        {
            // Text that can't be read counts as no build info: the Error ends here, so asking for
            // the version can't fail on it.
            return {};
        }
    }

    BuildInfo Data;
};

} // namespace

const BuildInfo& BuildInfo::Data()
{
    return Application::Current().Shared<LoadedBuildInfo>().Data;
}

std::string BuildInfo::ToString() const
{
    return fmt::format("Build info: {}, {}, {}, {}", BuildNumber, MachineInfo, IP, Date);
}

} // namespace KV
