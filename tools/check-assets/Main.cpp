/*
 * A command-line tool that loads the authored files with the types of the game and reports on
 * them. Run picks one of three jobs from the settings: the check of whole folders, the manual of a
 * type, or the printout of a single file. The check ends with code 1 if it found faults, while
 * wrong arguments, such as an unknown type, are thrown as errors for RunProgram to deal with.
 */
#include "engine/core/Errors.h"
#include "engine/data/Assets.h"
#include "engine/data/Json.h"
#include "engine/data/Manual.h"
#include "engine/data/Suggest.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "game/app/GameTypes.h"

#include <cstdio>
#include <fmt/format.h>
#include <map>

using namespace Engine;

namespace
{

constexpr const char* Usage = R"(Reads all authored files and prints what is wrong with them.
    check-assets                     files of the game
    check-assets FOLDER…             of these folders
    check-assets --describe TYPE     the manual for authors
    check-assets --tree PATH         a file as it was understood
)";

const Setting DescribeSetting("describe", "TYPE", "tells what a class takes");
const Setting TreeSetting("tree", "PATH",
                          "prints what a file has become, with all that differs from its initial value");

int CheckAll(const TypeRegistry& types, const std::vector<std::filesystem::path>& folders)
{
    // All folders are tested before any is read, so a mistyped one stops the run instead of
    // passing as empty.
    for (const std::filesystem::path& folder : folders)
        if (!is_directory(folder)) throw InvalidOperationError(fmt::format("There is no folder {}.", folder.string()));
    Assets assets(types, folders);
    KV::AddGameDecoders(assets);
    int faults = 0;
    // Must be set before CheckAll, which reports through it.
    assets.OnFault = [&](const AssetFault& fault) {
        faults++;
        std::puts(fault.ToText().c_str());
    };
    assets.CheckAll();
    // The sum goes to stderr, so that stdout holds nothing but the faults.
    std::fprintf(stderr, "%zu files, %d faults\n", assets.Paths().size(), faults);
    return faults > 0 ? 1 : 0;
}

int Describe(const TypeRegistry& types, std::string_view name)
{
    // The names are kept for the error, which can then suggest similar ones. The loop doesn't stop
    // at a match, since a short name may belong to several types, and all of them are described.
    std::vector<std::string> names;
    bool isFound = false;
    for (const TypeInfo* type : DescribedTypes(types))
    {
        names.emplace_back(type->Name());
        if (name != type->Name() && name != type->FullName()) continue;
        std::fputs(DescribeType(*type).c_str(), stdout);
        isFound = true;
    }
    if (!isFound) throw KeyNotFoundError(DescribeMissing("type", name, names));
    return 0;
}

int PrintTree(const TypeRegistry& types, std::string_view path)
{
    Assets assets(types, FindAssetFolders());
    KV::AddGameDecoders(assets);
    const auto asset = assets.Load<Asset>(path);
    // Maps the address of each part to its place in the file, so that a reference to it can be
    // printed as a path such as "/" and the place. Objects that aren't parts of this file are
    // named by the path of their own asset.
    std::map<const void*, std::string> parts;
    asset->EachPart([&](const TypeInfo&, void* part, const std::string& where) { parts[part] = where; });
    const auto nameOf = [&](const Living& object) {
        // The cast gives the address of the whole object, whichever base the reference has, and
        // only that can be looked up.
        const auto part = parts.find(dynamic_cast<const void*>(&object));
        return part == parts.end() ? assets.PathOf(object) : "/" + part->second;
    };
    const auto print = [&](const TypeInfo& type, const void* part, const std::string& where) {
        std::printf("%s%s%s\n", where.c_str(), where.empty() ? "" : ": ", WriteAuthored(type, part, nameOf).c_str());
    };
    print(types.TypeOf(*asset), dynamic_cast<void*>(asset.get()), {});
    asset->EachPart(print);
    return 0;
}

int Run(const Settings& given)
{
    Application application(given);
    const KV::GameTypes types;
    // If both settings are given, the manual wins.
    if (given.Has(DescribeSetting)) return Describe(types, given.Text(DescribeSetting));
    if (given.Has(TreeSetting)) return PrintTree(types, given.Text(TreeSetting));
    if (given.Words().empty()) return CheckAll(types, FindAssetFolders());
    return CheckAll(types, {given.Words().begin(), given.Words().end()});
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
