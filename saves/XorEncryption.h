#pragma once

#include <string>
#include <string_view>

namespace Durabel
{

/// Scrambles texts with a short key. This keeps the curious from editing numbers and nothing more: whoever wants to
/// read a save can. A default one leaves texts as they are.
class XorEncryption
{
public:
    XorEncryption() = default;

    /// Throws ArgumentError for a key that isn't plain ASCII: some results couldn't be written as UTF-8.
    explicit XorEncryption(const std::string& key);

    /// Each UTF-16 unit of the text is combined with the next one of the key, round and round. A second time gives the
    /// first text back.
    std::string EncryptDecrypt(std::string_view text) const;

private:
    std::string stretch; // the key, again and again: long texts are combined in long pieces
};

} // namespace Durabel
