#pragma once

#include "engine/ui/text/Font.h"
#include "game/common/UsingEngine.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace KV
{

/// The font that is asked first for what a text's own lacks, while its language is selected.
struct LocalizationFontFallback
{
    std::string LocaleCode;
    std::shared_ptr<Font> FontAsset;
};
BOOST_DESCRIBE_STRUCT(LocalizationFontFallback, (), (LocaleCode, FontAsset))

/// Which fonts follow the language in that way.
class LocalizationFontFallbacksConfig : public Asset
{
public:
    using Asset::Asset;

    std::vector<std::shared_ptr<Font>> PrimaryFonts;
    std::vector<LocalizationFontFallback> LocaleFallbacks;

    /// Null when the language has none.
    std::shared_ptr<Font> GetPreferredFallback(std::string_view localeCode) const;

private:
    BOOST_DESCRIBE_CLASS(LocalizationFontFallbacksConfig, (Asset), (PrimaryFonts, LocaleFallbacks), (), ())
};

} // namespace KV
