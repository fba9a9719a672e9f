/*
 * Parses the saved text, lets Change() edit the tree and writes it out again only if something
 * changed; otherwise the caller gets the very same text back.
 */
#include "game/core/save/migrations/TreeMigration.h"

#include "engine/core/Errors.h"
#include "engine/data/Json.h"

#include <boost/json/object.hpp>
#include <boost/json/value.hpp>

using namespace Engine;

namespace KV
{

std::string TreeMigration::Migrate(const std::string& data) const
{
    JsonValue tree = ParseTree(data);
    if (!tree.is_object()) throw InvalidDataError("The saved record isn't an object.");
    return Change(tree.get_object()) ? WriteTree(tree) : data;
}

} // namespace KV
