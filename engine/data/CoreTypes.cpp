#include "engine/core/DateTime.h"
#include "engine/data/Json.h"

#include <array>
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>
#include <boost/json/string.hpp>
#include <boost/json/value.hpp>
#include <charconv>
#include <fmt/format.h>
#include <limits>

namespace Engine
{

namespace
{

bool ReadDegrees(const JsonValue& from, Quaternion& to)
{
    const auto* angles = from.if_array();
    if (!angles || angles->size() != 3) return false;
    to = FromEuler(ReadTree<Vec3>(from, Json::Authored));
    return true;
}

/// "#rrggbb" or "#rrggbbaa".
bool ReadHexColor(const JsonValue& from, Color32& to)
{
    const auto* text = from.if_string();
    if (!text) return false;
    const JsonError fault("Expected a colour such as \"#ff8800\"");
    if (!text->starts_with('#') || (text->size() != 7 && text->size() != 9)) throw fault;
    std::array<std::uint8_t, 4> parts{0, 0, 0, 255};
    for (std::size_t i = 1; i < text->size(); i += 2)
    {
        const char* const start = text->data() + i;
        if (std::from_chars(start, start + 2, parts[i / 2], 16).ptr != start + 2) throw fault;
    }
    to = {parts[0], parts[1], parts[2], parts[3]};
    return true;
}

void WriteHexColor(const Color32& from, JsonValue& to)
{
    to = from.a == 255 ? fmt::format("#{:02x}{:02x}{:02x}", from.r, from.g, from.b)
                       : fmt::format("#{:02x}{:02x}{:02x}{:02x}", from.r, from.g, from.b, from.a);
}

constexpr float Step = std::numeric_limits<float>::infinity();

float ReadSlope(const JsonValue& from)
{
    const auto* text = from.if_string();
    return text && *text == "step" ? Step : ReadTree<float>(from, Json::Strict);
}

void ReadCurveKey(const JsonValue& from, CurveKey& to)
{
    if (!from.is_object()) throw JsonError("Expected an object");
    for (const auto& [key, value] : from.get_object())
        if (key == "Time")
            to.Time = ReadTree<float>(value, Json::Strict);
        else if (key == "Value")
            to.Value = ReadTree<float>(value, Json::Strict);
        else if (key == "InTangent")
            to.InTangent = ReadSlope(value);
        else if (key == "OutTangent")
            to.OutTangent = ReadSlope(value);
        else
            throw JsonError("A key has Time, Value, InTangent and OutTangent");
}

void WriteCurveKey(const CurveKey& from, JsonValue& to)
{
    const auto slope = [](float value) { return std::isinf(value) ? JsonValue("step") : JsonValue(value); };
    to = {{"Time", from.Time},
          {"Value", from.Value},
          {"InTangent", slope(from.InTangent)},
          {"OutTangent", slope(from.OutTangent)}};
}

template <class T>
JsonForm FormOfTime(std::optional<T> (*parse)(std::string_view))
{
    return JsonForm::Of<T>(
        [parse](const JsonValue& from, T& to) {
            const auto* text = from.if_string();
            const std::optional<T> time = text ? parse(*text) : std::nullopt;
            if (!time) throw JsonError("Expected a date such as \"2026-03-29T01:00:00Z\"");
            to = *time;
        },
        [](const T& from, JsonValue& to) { to = ToIso(from); });
}

bool ReadShortCurve(const JsonValue& from, AnimationCurve& to)
{
    if (from.is_number())
    {
        to = AnimationCurve::Constant(ReadTree<float>(from, Json::Authored));
        return true;
    }
    const auto* points = from.if_array();
    if (!points || points->empty() || !points->front().is_array()) return false;
    to = AnimationCurve::Straight(ReadTree<std::vector<Vec2>>(from, Json::Authored));
    return true;
}

bool ReadShortGradient(const JsonValue& from, Gradient& to)
{
    if (from.is_object()) return false;
    std::vector<Color> colors;
    if (from.is_array())
        colors = ReadTree<std::vector<Color>>(from, Json::Authored);
    else
        colors.push_back(ReadTree<Color>(from, Json::Authored));
    to = {};
    for (std::size_t i = 0; i < colors.size(); i++)
    {
        const float time = i == 0 ? 0 : static_cast<float>(i) / static_cast<float>(colors.size() - 1);
        to.ColorKeys.push_back({time, colors[i]});
        to.AlphaKeys.push_back({time, colors[i].a});
    }
    return true;
}

} // namespace

void Mark(Marks<Vec2>& marks)
{
    marks.Row();
}

void Mark(Marks<Vec3>& marks)
{
    marks.Row();
}

void Mark(Marks<Vec4>& marks)
{
    marks.Row();
}

void Mark(Marks<IVec2>& marks)
{
    marks.Row();
}

void Mark(Marks<IVec3>& marks)
{
    marks.Row();
}

void Mark(Marks<Quaternion>& marks)
{
    marks.Short(&ReadDegrees, [](const Quaternion& from, JsonValue& to) {
        const Vec3 angles = ToEuler(from);
        to = {angles.x, angles.y, angles.z};
    });
}

void Mark(Marks<Color32>& marks)
{
    marks.Short(&ReadHexColor, &WriteHexColor);
}

void Mark(Marks<Color>& marks)
{
    for (const auto part : {&Color::r, &Color::g, &Color::b, &Color::a})
        marks[part].Required();
    marks.Short(
        [](const JsonValue& from, Color& to) {
            Color32 bytes;
            if (!ReadHexColor(from, bytes)) return false;
            to = ToColor(bytes);
            return true;
        },
        [](const Color& from, JsonValue& to) { WriteHexColor(ToColor32(from), to); });
}

JsonForm FormOfMoment(const UtcCalendar*)
{
    return FormOfTime(&ParseUtc);
}

JsonForm FormOfMoment(const LocalCalendar*)
{
    return FormOfTime(&ParseLocal);
}

void Mark(Marks<Gradient>& marks)
{
    marks.Short(&ReadShortGradient);
}

void Mark(Marks<CurveKey>& marks)
{
    marks.Shape(&ReadCurveKey, &WriteCurveKey);
}

void Mark(Marks<AnimationCurve>& marks)
{
    marks[&AnimationCurve::Keys].Main();
    marks.Short(&ReadShortCurve);
}

} // namespace Engine
