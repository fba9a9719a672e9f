#include "engine/data/JsonReader.h"

#include <algorithm>
#include <boost/json/basic_parser_impl.hpp>
#include <boost/json/value_stack.hpp>
#include <charconv>
#include <cmath>

namespace Engine
{

namespace
{

namespace json = boost::json;

/// Builds the tree from the parser's events.
class TreeBuilder
{
public:
    static constexpr std::size_t max_object_size = json::object::max_size();
    static constexpr std::size_t max_array_size = json::array::max_size();
    static constexpr std::size_t max_key_size = json::string::max_size();
    static constexpr std::size_t max_string_size = json::string::max_size();

    TreeBuilder(std::vector<const char*>* repeats, json::storage_ptr storage)
        : stack(json::storage_ptr(), buffer, sizeof buffer), repeats(repeats)
    {
        stack.reset(std::move(storage));
    }

    json::value Release() { return stack.release(); }

    bool on_document_begin(json::error_code&) { return true; }

    bool on_document_end(json::error_code&) { return true; }

    bool on_object_begin(json::error_code&)
    {
        if (repeats) objects.push_back(keys.size());
        return true;
    }

    bool on_object_end(std::size_t count, json::error_code&)
    {
        stack.push_object(count);
        if (!repeats) return true;
        keys.resize(objects.back());
        objects.pop_back();
        return true;
    }

    bool on_array_begin(json::error_code&) { return true; }

    bool on_array_end(std::size_t count, json::error_code&)
    {
        stack.push_array(count);
        return true;
    }

    bool on_key_part(json::string_view part, std::size_t, json::error_code&)
    {
        stack.push_chars(part);
        if (repeats) keyStart += part;
        return true;
    }

    bool on_key(json::string_view part, std::size_t, json::error_code&)
    {
        stack.push_key(part);
        if (repeats) NoteKey(std::exchange(keyStart, {}) + std::string(part), part.data());
        return true;
    }

    bool on_string_part(json::string_view part, std::size_t, json::error_code&)
    {
        stack.push_chars(part);
        return true;
    }

    bool on_string(json::string_view part, std::size_t, json::error_code&)
    {
        stack.push_string(part);
        return true;
    }

    bool on_number_part(json::string_view, json::error_code&) { return true; }

    bool on_int64(std::int64_t value, json::string_view, json::error_code&)
    {
        stack.push_int64(value);
        return true;
    }

    bool on_uint64(std::uint64_t value, json::string_view, json::error_code&)
    {
        stack.push_uint64(value);
        return true;
    }

    /// The parser's own value can be off by the last bits.
    bool on_double(double nearly, json::string_view token, json::error_code& error)
    {
        double exact = nearly;
        std::from_chars(token.data(), token.data() + token.size(), exact);
        if (std::isfinite(exact))
        {
            stack.push_double(exact);
            return true;
        }
        error = json::error::exponent_overflow;
        return false;
    }

    bool on_bool(bool value, json::error_code&)
    {
        stack.push_bool(value);
        return true;
    }

    bool on_null(json::error_code&)
    {
        stack.push_null();
        return true;
    }

    bool on_comment_part(json::string_view, json::error_code&) { return true; }

    bool on_comment(json::string_view, json::error_code&) { return true; }

private:
    void NoteKey(std::string key, const char* place)
    {
        const auto first = keys.begin() + static_cast<std::ptrdiff_t>(objects.back());
        if (std::find(first, keys.end(), key) != keys.end()) repeats->push_back(place);
        keys.push_back(std::move(key));
    }

    unsigned char buffer[4096];
    json::value_stack stack;
    std::vector<const char*>* repeats;
    std::string keyStart;
    std::vector<std::string> keys;    // of all objects that are open
    std::vector<std::size_t> objects; // where the keys of each begin
};

std::string Explain(json::error_code error)
{
    switch (static_cast<json::error>(error.value()))
    {
    case json::error::incomplete:
        return "The text ends too early.";
    case json::error::extra_data:
        return "Something follows after the end of the value.";
    case json::error::too_deep:
        return "The values are nested too deeply.";
    case json::error::exponent_overflow:
        return "The number is too large.";
    default:
        return "This is not valid JSON.";
    }
}

} // namespace

json::value ParseTree(std::string_view text, const ParseOptions& options, json::storage_ptr storage)
{
    json::parse_options extensions;
    extensions.max_depth = options.Depth;
    extensions.allow_comments = extensions.allow_trailing_commas = options.HasComments;
    json::basic_parser<TreeBuilder> parser(extensions, options.Repeats, std::move(storage));

    json::error_code error;
    const std::size_t end = parser.write_some(false, text.data(), text.size(), error);
    if (!error && end < text.size()) error = json::error::extra_data;
    if (error)
    {
        const TextPlace place = PlaceAt(text, end);
        throw JsonError(Explain(error), {}, place.Line, place.Column);
    }
    return parser.handler().Release();
}

json::value ParseTree(std::string_view text)
{
    return ParseTree(text, ParseOptions());
}

} // namespace Engine
