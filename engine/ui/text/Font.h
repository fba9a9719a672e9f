#pragma once

#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"

#include <memory>
#include <vector>

namespace Engine
{

/// Letters for texts: a font file, and fonts that have the characters it lacks, asked in their order.
class Font : public Asset
{
public:
    Font() = default;

    /// See File.
    explicit Font(std::string file, std::vector<std::shared_ptr<Font>> fallbacks = {})
        : Asset(file), file(std::move(file)), fallbacks(std::move(fallbacks))
    {}

    /// For texts that name no other. The engine's own has Latin, Greek, Cyrillic, Chinese, Japanese and Korean.
    static const std::shared_ptr<Font>& Default();
    static void SetDefault(std::shared_ptr<Font> font);

    /// Among the system's fonts: "truetype/noto/NotoSans-Bold.ttf".
    const std::string& File() const { return file; }

    /// Which one, in a file that holds several.
    int Index() const { return index; }

    const std::vector<std::shared_ptr<Font>>& Fallbacks() const { return fallbacks; }

    /// All texts follow.
    void SetFallbacks(std::vector<std::shared_ptr<Font>> value);

    static void Mark(Marks<Font>& marks)
    {
        marks[&Font::file].Required();
        marks[&Font::index].AtLeast(0);
    }

private:
    std::string file;
    int index = 0;
    std::vector<std::shared_ptr<Font>> fallbacks;

    BOOST_DESCRIBE_CLASS(Font, (Asset), (), (), (file, index, fallbacks))
};

} // namespace Engine
