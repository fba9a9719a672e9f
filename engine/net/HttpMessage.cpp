/*
 * Finds headers by name and takes web addresses apart with libcurl's own parser, so that callers
 * can judge scheme and host before anything is sent.
 */
#include "engine/net/HttpMessage.h"

#include "engine/core/Text.h"

#include <curl/curl.h>
#include <memory>

namespace Engine
{

const std::string* FindHeader(const HttpHeaders& headers, std::string_view name)
{
    for (const auto& [known, value] : headers)
        if (EqualsIgnoringCase(known, name)) return &value;
    return nullptr;
}

std::optional<Url> Url::Parse(std::string_view address)
{
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parsed(curl_url(), &curl_url_cleanup);
    // Schemes that libcurl doesn't speak pass here, so the caller can refuse them with a reason of
    // its own.
    if (curl_url_set(parsed.get(), CURLUPART_URL, std::string(address).c_str(), CURLU_NON_SUPPORT_SCHEME)) return {};
    const auto part = [&](CURLUPart which, unsigned flags = 0) {
        // Stays null when the address lacks the part, which then becomes an empty string.
        char* text = nullptr;
        curl_url_get(parsed.get(), which, &text, flags);
        const std::unique_ptr<char, decltype(&curl_free)> owned(text, &curl_free);
        return std::string(text ? text : "");
    };
    // An https address without a port gives 443 here. Where the scheme has no known port, the text
    // is empty and the port 0.
    return Url{.Scheme = ToLower(part(CURLUPART_SCHEME)),
               .Host = ToLower(part(CURLUPART_HOST)),
               .Port = ParseNumber<int>(part(CURLUPART_PORT, CURLU_DEFAULT_PORT)).value_or(0),
               .Path = part(CURLUPART_PATH),
               .Query = part(CURLUPART_QUERY)};
}

bool Url::IsLoopback() const
{
    // A name such as 127.evil.org is no address.
    const bool isNumeric = Host.find_first_not_of("0123456789.") == std::string::npos;
    return Host == "localhost" || Host == "[::1]" || (isNumeric && Host.starts_with("127."));
}

} // namespace Engine
