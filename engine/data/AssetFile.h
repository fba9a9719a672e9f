#pragma once

#include "engine/data/Assets.h"
#include "engine/data/JsonPlaces.h"

#include <filesystem>
#include <map>
#include <set>

namespace Engine
{

/// What Assets knows of one file.
struct AssetFile
{
    std::string Path;   // "Configs/Wind"
    std::string Ending; // ".json"
    std::filesystem::path Place;
    std::string ShownName; // for people: "assets/Configs/Wind.json"

    enum class State
    {
        Unread,
        Reading,
        Ready // as far as it could be read
    } State = State::Unread;

    Assets::Made Made; // empty when it couldn't be read at all
    Task<> Decoding;   // on a worker

    // While an authored file is read:
    std::string Text;
    std::set<std::string, std::less<>> PartNames;           // all "$name"s in it
    std::map<std::string, Assets::Made, std::less<>> Parts; // those that were made

    std::optional<JsonPlaces> Places; // for the rules of a check, once one has found a fault

    /// Forgets what a file has brought, so that the next one to ask for it reads it again. False while somebody holds
    /// it. Of our own files, only those with a `type` go: documents may have changed the others in place.
    static bool Release(Assets& assets, std::string_view path, const TypeInfo& type);
};

} // namespace Engine
