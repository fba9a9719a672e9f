#include "saves/XorEncryption.h"

#include "engine/core/Errors.h"
#include "engine/core/Text.h"

#include <algorithm>

namespace Durabel
{

namespace
{

bool IsPlain(char c)
{
    return static_cast<signed char>(c) >= 0;
}

} // namespace

XorEncryption::XorEncryption(std::string key) : key(std::move(key))
{
    if (!std::ranges::all_of(this->key, IsPlain))
        throw Engine::ArgumentError("The key of a save consists of plain ASCII characters.", "key");
}

std::string XorEncryption::EncryptDecrypt(std::string_view text) const
{
    if (key.empty()) return std::string(text);

    std::string result;
    result.reserve(text.size());
    std::size_t place = 0;
    const auto nextUnit = [&] {
        const char unit = key[place++];
        if (place == key.size()) place = 0;
        return unit;
    };

    while (!text.empty())
    {
        const auto plain = static_cast<std::size_t>(std::ranges::find_if_not(text, IsPlain) - text.begin());
        const std::size_t start = result.size();
        result += text.substr(0, plain);
        for (std::size_t i = start; i < result.size(); i++)
            result[i] ^= nextUnit();
        text.remove_prefix(plain);
        if (text.empty()) break;

        // An ASCII unit changes the lowest bits only: no unit becomes half of a pair, or stops being one.
        constexpr char32_t firstOfPairs = 0x10000;
        const char32_t character = Engine::TakeCharacter(text);
        if (character < firstOfPairs)
            Engine::AppendCharacter(result, character ^ static_cast<char32_t>(nextUnit()));
        else
        {
            const auto high = static_cast<char32_t>(nextUnit()), low = static_cast<char32_t>(nextUnit());
            Engine::AppendCharacter(result, ((character - firstOfPairs) ^ (high << 10 | low)) + firstOfPairs);
        }
    }
    return result;
}

} // namespace Durabel
