/*
 * Layers a player's settings from weakest to strongest: the default display, the file in each
 * asset folder, the file in the data folder, then what was given.
 */
#include "engine/host/Folders.h"
#include "engine/host/Settings.h"

namespace Engine
{

const Setting DataSetting("data", "FOLDER", "keeps all that must last there, in place of the user's own folder");
const Setting HeadlessSetting("headless", "", "opens no window, and ends with some figures");

Settings Settings::ForPlayer(std::string_view program, const Settings& given)
{
    // Settled before any file is read, so a data line in Settings.txt can't move the folder.
    const std::filesystem::path data =
        given.Has(DataSetting) ? std::filesystem::path(given.Text(DataSetting)) : UserFolder(program);

    Settings installed{{"display", "window"}};
    for (const std::filesystem::path& assets : FindAssetFolders())
        installed.Read(assets / "Settings.txt", Unknown::IsIgnored);
    installed.Read(data / "Settings.txt", Unknown::IsLogged);
    Settings settings = given.Over(std::move(installed));
    settings.Set("data", data.string());
    // Comes last, to win over a display from any layer.
    if (settings.Flag(HeadlessSetting)) settings.Set("display", "none");
    return settings;
}

} // namespace Engine
