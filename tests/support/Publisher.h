#pragma once

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/host/Folders.h"
#include "game/core/CoreTypes.h"
#include "partners/MoravelSdk.h"

/// Starts the publisher's SDK with one document.
struct Publisher
{
    Publisher(const std::string& key, const std::string& document) : Application({{"remote-folder", Folder.Path()}})
    {
        KV::RegisterCoreTypes(Types);
        Engine::WriteFile(Folder.Path() / (key + ".json"), document);
        Partners::MoravelSdk::Current().Start({.AppKey = "key", .DisableAutoBanner = true});
        Application.Step(1);
    }

    Engine::TemporaryFolder Folder;
    Engine::Application Application;
    Engine::TypeRegistry Types;
};

/// The sentence about a document that was refused, empty when none was.
inline std::string FirstError(const Engine::LogCapture& log)
{
    for (const Engine::LogEntry& entry : log.Entries())
        if (entry.Level == Engine::LogLevel::Error) return entry.Text;
    return {};
}
