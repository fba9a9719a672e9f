#include "engine/data/Json.h"

#include "engine/data/JsonReader.h"

#include <boost/json/monotonic_resource.hpp>
#include <fmt/format.h>

namespace Engine
{

namespace
{

std::string Sentence(const std::string& message, const std::string& path, std::string_view meant)
{
    if (message.ends_with('.')) return message;
    std::string sentence = path.empty() ? message + "." : fmt::format("{} at {}.", message, path);
    if (!meant.empty()) sentence += fmt::format(" Did you mean \"{}\"?", meant);
    return sentence;
}

} // namespace

JsonError::JsonError(std::string message, std::string path, int line, int column, std::string_view meant)
    : InvalidDataError(Engine::Sentence(message, path, meant)), message(std::move(message)), path(std::move(path)),
      meant(meant), line(line), column(column)
{}

// Constants of other files begin as copies of these, whichever file comes first.
constinit const Json Json::Save = [] {
    Json json;
    json.KeepsGoing = true;
    json.NumbersForEnums = true;
    json.LeavesOut = Leaves::Initial;
    return json;
}();

constinit const Json Json::Plain = [] {
    Json json;
    json.NumbersForEnums = true;
    return json;
}();

constinit const Json Json::Tagged = [] {
    Json json;
    json.HasTags = true;
    json.LeavesOut = Leaves::Absent;
    return json;
}();

constinit const Json Json::Strict = [] {
    Json json;
    json.FailsOnUnknown = true;
    json.LeavesOut = Leaves::Absent;
    return json;
}();

constinit const Json Json::Report = [] {
    Json json;
    json.HasSnakeNames = true;
    json.LeavesOut = Leaves::Absent;
    return json;
}();

constinit const Json Json::Authored = [] {
    Json json;
    json.FailsOnUnknown = true;
    json.HasTags = true;
    json.HasCapitals = true;
    json.HasShortForms = true;
    json.LeavesOut = Leaves::Initial;
    return json;
}();

void ReadJson(std::string_view text, const Json& dialect, const TypeInfo& type, void* value,
              std::vector<JsonError>* faults)
{
    unsigned char buffer[16 * 1024];
    boost::json::monotonic_resource memory(buffer);
    const JsonValue tree = ParseTree(text, ParseOptions(), &memory);
    JsonReader(dialect, text, faults).Read(tree, type, value);
}

void ReadTree(const JsonValue& tree, const Json& dialect, const TypeInfo& type, void* value)
{
    JsonReader(dialect, {}).Read(tree, type, value);
}

void JsonText::Mark(Marks<JsonText>& marks)
{
    marks.Shape([](const JsonValue& from, JsonText& to) { to.Text = WriteTree(from); }, nullptr);
}

} // namespace Engine
