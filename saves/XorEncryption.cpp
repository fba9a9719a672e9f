/*
 * Combines text with a repeated key by exclusive or, so the same call scrambles and restores. Runs
 * of ASCII are done bytewise in long pieces; any other character is decoded, combined as UTF-16
 * units and encoded again. Both paths advance one place in the key.
 */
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

XorEncryption::XorEncryption(const std::string& key)
{
    if (!std::ranges::all_of(key, IsPlain))
        throw Engine::ArgumentError("The key of a save consists of plain ASCII characters.", "key");
    // Whole copies only, so wrapping round keeps the key in step: a key of 3 grows to 258, which
    // is 86 copies.
    while (!key.empty() && stretch.size() < 256)
        stretch += key;
}

std::string XorEncryption::EncryptDecrypt(std::string_view text) const
{
    if (stretch.empty()) return std::string(text);

    std::string result;
    result.reserve(text.size());
    std::size_t place = 0; // in the stretch
    while (!text.empty())
    {
        const std::string_view ahead = text.substr(0, stretch.size() - place);
        const auto plain = static_cast<std::size_t>(std::ranges::find_if_not(ahead, IsPlain) - ahead.begin());
        const std::size_t start = result.size();
        result += text.substr(0, plain);
        for (std::size_t i = 0; i < plain; i++)
            result[start + i] ^= stretch[place + i];
        text.remove_prefix(plain);
        place = (place + plain) % stretch.size();
        if (plain == ahead.size()) continue;

        // An ASCII unit changes the lowest bits only: no unit becomes half of a pair, or stops being one.
        const auto nextUnit = [&] { return static_cast<char32_t>(stretch[place++ % stretch.size()]); };
        constexpr char32_t firstOfPairs = 0x10000;
        const char32_t character = Engine::TakeCharacter(text);
        if (character < firstOfPairs)
            Engine::AppendCharacter(result, character ^ nextUnit());
        else
        {
            const char32_t high = nextUnit(), low = nextUnit();
            // With the units 0x61 and 0x62, U+1F600 leaves 0xF600, meets 0x18462 and becomes
            // U+27262. The result keeps to 20 bits, so it is a pair again and takes two units on
            // the way back.
            Engine::AppendCharacter(result, ((character - firstOfPairs) ^ (high << 10 | low)) + firstOfPairs);
        }
        place %= stretch.size();
    }
    return result;
}

} // namespace Durabel
