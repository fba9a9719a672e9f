#include "engine/render/shader/ShaderText.h"

#include "engine/core/Errors.h"
#include "engine/core/Text.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>
#include <sstream>

namespace Engine
{

namespace
{

template <class T>
using Names = std::vector<std::pair<std::string_view, T>>;

const Names<DrawState::Blending> blendings{{"none", DrawState::Blending::None},
                                           {"alpha", DrawState::Blending::Alpha},
                                           {"add", DrawState::Blending::Add},
                                           {"premultiplied", DrawState::Blending::Premultiplied}};
const Names<DrawState::Culling> cullings{
    {"back", DrawState::Culling::Back}, {"front", DrawState::Culling::Front}, {"none", DrawState::Culling::None}};
const Names<NeutralTexture> neutrals{{"white", NeutralTexture::White},
                                     {"black", NeutralTexture::Black},
                                     {"gray", NeutralTexture::Gray},
                                     {"clear", NeutralTexture::Clear}};
const Names<ShaderText::Property::Kind> kinds{{"color", ShaderText::Property::Kind::Color},
                                              {"number", ShaderText::Property::Kind::Number},
                                              {"vector", ShaderText::Property::Kind::Vector},
                                              {"texture", ShaderText::Property::Kind::Texture},
                                              {"volume", ShaderText::Property::Kind::Volume}};

/// Reads the `#pragma` lines one by one and sorts the rest of the text into passes.
class Parser
{
public:
    explicit Parser(std::string_view text) : lines(std::string(text)) { result.Passes.emplace_back(); }

    ShaderText Parse()
    {
        for (std::string line; std::getline(lines, line);)
        {
            lineNumber++;
            // A new stream also drops the end-of-input state that reading the last line left
            // behind.
            words = std::istringstream(line);
            std::string first;
            words >> first;
            if (first == "#pragma")
            {
                ReadPragma();
                line.clear();
            }
            // Each pass sees what stands before the first one, and keeps the line numbers of the file.
            result.Passes.back().Code += line + '\n';
        }
        // result is a member, so it would be copied without the move; the parser is spent
        // afterwards.
        return std::move(result);
    }

private:
    void ReadPragma()
    {
        const std::string word = Word("a word");
        // BeginPass may free or move the pass behind this reference, so nothing may use it after
        // that call.
        ShaderText::Pass& pass = result.Passes.back();
        if (word == "blend")
        {
            pass.State.Blend = Choice(blendings);
            // A later "depth write" in the same pass turns writing on again; in the other order,
            // blend has the last word.
            if (pass.State.Blend != DrawState::Blending::None) pass.State.WritesDepth = false;
        }
        else if (word == "cull")
            pass.State.Cull = Choice(cullings);
        else if (word == "depth")
            ReadDepth(pass.State);
        else if (word == "lit")
            result.IsLit = true;
        else if (word == "light")
        {
            result.IsLit = true;
            result.LightFile = Word("a file");
        }
        else if (word == "pass")
            BeginPass();
        else if (word == "vertices")
            pass.HasVertices = true;
        else if (const auto kind =
                     std::ranges::find(kinds, word, &std::pair<std::string_view, ShaderText::Property::Kind>::first);
                 kind != kinds.end())
            ReadProperty(kind->second);
        else
            Fail(fmt::format("\"{}\" is not known here", word));
    }

    void ReadDepth(DrawState& state)
    {
        const std::string word = Word("read, write or none");
        if (word != "read" && word != "write" && word != "none") Fail("the depth is for read, write or none");
        // "read" tests without writing, "write" does both and "none" neither.
        state.TestsDepth = word != "none";
        state.WritesDepth = word == "write";
    }

    void BeginPass()
    {
        const std::string word = Word("a number");
        const std::optional<int> number = ParseNumber<int>(word);
        if (!number) Fail(fmt::format("\"{}\" is no whole number", word));
        if (result.IsSurface)
        {
            // The first numbered pass ends the surface. The code so far becomes the common start
            // of all passes, while the draw state and HasVertices set so far are dropped. IsLit,
            // the light file and the properties stay, since they belong to the whole text.
            result.IsSurface = false;
            common = result.Passes.back().Code;
            result.Passes.clear();
        }
        ShaderText::Pass& pass = result.Passes.emplace_back();
        pass.Number = *number;
        // A surface keeps the defaults of DrawState instead.
        pass.State = {.Cull = DrawState::Culling::None, .TestsDepth = false, .WritesDepth = false};
        pass.Code = common;
        while (std::ranges::count(pass.Code, '\n') < lineNumber - 1)
            pass.Code += '\n';
    }

    void ReadProperty(ShaderText::Property::Kind kind)
    {
        using Kind = ShaderText::Property::Kind;
        ShaderText::Property property{ShaderId(Word("a name")), kind, {}};
        switch (kind)
        {
        case Kind::Color:
            property.Default = HexColor(Word("a colour such as #ff8800"));
            break;
        case Kind::Number:
            property.Default.x = Number();
            break;
        case Kind::Vector:
            for (int i = 0; i < 4; i++)
                property.Default[i] = Number();
            break;
        case Kind::Texture:
        case Kind::Volume:
            property.Neutral = Choice(neutrals);
            break;
        }
        // Names aren't checked for repeats; Find returns the first of them.
        result.Properties.push_back(property);
    }

    std::string Word(std::string_view what)
    {
        std::string word;
        if (!(words >> word)) Fail(fmt::format("{} is missing", what));
        return word;
    }

    float Number()
    {
        const std::string word = Word("a number");
        float number = 0;
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        // The whole word must be a number: "1.5x" stops at the x and fails.
        if (error != std::errc() || end != word.data() + word.size()) Fail(fmt::format("\"{}\" is no number", word));
        return number;
    }

    // "#ff8800" has no alpha, so 0xff8800 becomes 0xff8800ff: red 1, green 136/255 or about 0.246
    // once linear, blue 0, alpha 1. Alpha is no amount of light and stays as written.
    Vec4 HexColor(const std::string& word)
    {
        unsigned value = 0;
        const auto [end, error] = std::from_chars(word.data() + 1, word.data() + word.size(), value, 16);
        // Eight digits after the # carry alpha and six don't; any other length fails, even with
        // valid digits.
        const bool hasAlpha = word.size() == 9;
        if (word[0] != '#' || (!hasAlpha && word.size() != 7) || error != std::errc() ||
            end != word.data() + word.size())
            Fail(fmt::format("\"{}\" is no colour such as #ff8800", word));
        if (!hasAlpha) value = value << 8 | 0xff;
        const auto channel = [value](int shift) { return static_cast<float>(value >> shift & 0xff) / 255; };
        return {ToLinear(channel(24)), ToLinear(channel(16)), ToLinear(channel(8)), channel(0)};
    }

    template <class T>
    T Choice(const Names<T>& names)
    {
        const std::string word = Word("a choice");
        std::string all;
        for (const auto& [name, value] : names)
        {
            if (name == word) return value;
            all += all.empty() ? "" : ", ";
            all += name;
        }
        Fail(fmt::format("\"{}\" must be one of {}", word, all));
    }

    // Never returns, which lets Choice end without a value.
    [[noreturn]] void Fail(std::string_view what) const
    {
        throw InvalidDataError(fmt::format("Line {}: {}.", lineNumber, what));
    }

    std::istringstream lines, words;
    ShaderText result;
    std::string common;
    int lineNumber = 0;
};

} // namespace

ShaderText ShaderText::Parse(std::string_view text)
{
    return Parser(text).Parse();
}

const ShaderText::Pass* ShaderText::FindPass(int number) const
{
    const auto found = std::ranges::find(Passes, number, &Pass::Number);
    return found == Passes.end() ? nullptr : &*found;
}

const ShaderText::Property* ShaderText::Find(ShaderId id) const
{
    const auto found = std::ranges::find(Properties, id, &Property::Id);
    return found == Properties.end() ? nullptr : &*found;
}

} // namespace Engine
