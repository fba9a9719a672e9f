/*
 * Turns the text of a recipe into a SoundRecipe and sets the bounds within which the synthesis can
 * compute. Notes stay text in their layer; ReadNotes turns them into factors of the layer's
 * frequency, once to check them and again when the layer is rendered.
 */
#include "engine/audio/recipes/SoundRecipe.h"

#include "engine/core/Text.h"
#include "engine/data/JsonReader.h"

#include <algorithm>
#include <boost/json/value.hpp>
#include <cmath>

namespace Engine
{

// Moves by equal ratios in equal times, so [110, 35] is at about 62 halfway, not at 72.5. Needs at
// least one value; a share outside 0 to 1 gives the first or the last.
float Glide::At(float share) const
{
    const float place = std::clamp(share, 0.f, 1.f) * static_cast<float>(Values.size() - 1);
    const auto from = std::min(static_cast<std::size_t>(place), Values.size() - 1);
    const auto to = std::min(from + 1, Values.size() - 1);
    return Values[from] * std::pow(Values[to] / Values[from], place - static_cast<float>(from));
}

void Glide::Mark(Marks<Glide>& marks)
{
    marks.Short([](const JsonValue& from, Glide& to) {
        if (from.is_number())
            to.Values = {from.to_number<float>()};
        else if (from.is_array())
            to.Values = ReadTree<std::vector<float>>(from, Json::Plain);
        else
            return false;
        // Glide::At divides by these values and raises their ratio to a power. The negated
        // comparison turns NaN away too.
        if (to.Values.empty() || std::ranges::any_of(to.Values, [](float value) { return !(value > 0); }))
            throw JsonError("Expected numbers above 0");
        return true;
    });
}

namespace
{

/// The factor between the concert pitch and "F#3"; nothing for what is no note.
std::optional<float> ReadNote(std::string_view text)
{
    // The place of a letter is its number of half tones above C; the gaps are the sharps, so a
    // space must not be looked up.
    constexpr std::string_view names = "C D EF G A B";
    const std::size_t place = text[0] == ' ' ? names.npos : names.find(text[0]);
    text.remove_prefix(1);
    const bool isSharp = text.starts_with('#');
    if (isSharp) text.remove_prefix(1);
    const std::optional<int> octave = ParseNumber<int>(text);
    if (place == names.npos || !octave) return std::nullopt;
    // A4 gives 9 + 0 - 9 = 0 and so the factor 1; F#3 gives 5 + 1 - 12 - 9 = -15, a factor of
    // about 0.42.
    const int halfTones = static_cast<int>(place) + isSharp + 12 * (*octave - 4) - 9;
    return std::exp2(static_cast<float>(halfTones) / 12);
}

} // namespace

std::vector<float> ReadNotes(std::string_view notes)
{
    std::vector<float> pitches;
    while (!(notes = Trim(notes)).empty())
    {
        const std::string_view word = notes.substr(0, notes.find(' '));
        notes.remove_prefix(word.size());
        // Bar lines are for the eye and take no beat.
        if (word == "|") continue;
        const std::optional<float> pitch = word == "."   ? Lasting
                                           : word == "-" ? Rest
                                           : word == "x" ? 1
                                                         : ReadNote(word);
        if (!pitch) throw InvalidDataError("\"" + std::string(word) + "\" is no note.");
        pitches.push_back(*pitch);
    }
    return pitches;
}

void SoundLayer::OnRead() const
{
    // A text of nothing but bar lines gives an empty list, and FindNotes takes remainders by its
    // size.
    if (ReadNotes(Notes).empty() && !Notes.empty()) throw InvalidDataError("\"" + Notes + "\" has no note.");
}

void SoundLayer::Mark(Marks<SoundLayer>& marks)
{
    for (const auto time : {&SoundLayer::Start, &SoundLayer::Attack, &SoundLayer::Decay})
        marks[time].AtLeast(0);
    // With beats of no length FindNotes would never get to the end of the sound.
    marks[&SoundLayer::Beats].AtLeast(0.01);
    marks[&SoundLayer::Side].Range(-1, 1);
}

SoundRecipe SoundRecipe::Parse(std::string_view text, std::vector<JsonError>& faults)
{
    SoundRecipe recipe;
    Json dialect = Json::Authored;
    dialect.KeepsGoing = true;
    try
    {
        JsonReader(dialect, text, &faults).Read(ParseTree(text, {.HasComments = true}), TypeOf<SoundRecipe>(), &recipe);
    }
    catch (const JsonError& fault)
    {
        // The recipe then comes back only as far as it was filled, so look at the faults before
        // using it.
        faults.push_back(fault);
    }
    return recipe;
}

void SoundRecipe::Mark(Marks<SoundRecipe>& marks)
{
    marks[&SoundRecipe::Seconds].Range(0.01, 300);
    marks[&SoundRecipe::Variations].Range(1, 16);
    marks[&SoundRecipe::Tempo].Range(20, 400);
    marks[&SoundRecipe::FadeOut].AtLeast(0.001);
    marks[&SoundRecipe::Layers].Required();
}

} // namespace Engine
