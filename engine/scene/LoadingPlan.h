#pragma once

#include "engine/data/Assets.h"

#include <set>
#include <string>
#include <vector>

namespace Engine
{

/// Which files must be read before an asset can be used, told from their texts alone: so that they can be read one by
/// one, and a bar can show how many are left. Those without a text, such as sounds, need no others: workers begin to
/// decode them at once.
class LoadingPlan
{
public:
    LoadingPlan(Assets& assets, std::string path);

    /// Looks into one more file; false when none is left.
    bool Step();

    /// In an order in which each file needs only those before it, circles aside.
    std::vector<std::string> TakeFiles();

private:
    struct Visit
    {
        std::string Path;
        std::vector<std::string> Needs; // not looked at yet
    };

    void Open(std::string path);
    void Look(const JsonValue& value, const TypeInfo& type);
    void LookAtMembers(const JsonValue& value, const TypeInfo& type);
    void LookAtTree(const JsonValue& value);
    const TypeInfo& ClassOf(const JsonValue& value, const TypeInfo& declared) const;

    Assets& assets;
    std::set<std::string> known;
    std::vector<Visit> open; // each is needed by the one before
    std::vector<std::string> files;
};

} // namespace Engine
