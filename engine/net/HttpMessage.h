#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine
{

/// Names and values, in the order in which they travel.
using HttpHeaders = std::vector<std::pair<std::string, std::string>>;

/// The first value of that name, in whatever letter case; null when there is none.
const std::string* FindHeader(const HttpHeaders& headers, std::string_view name);

/// The parts of a web address. The path and the query are as they travel, still encoded.
struct Url
{
    std::string Scheme, Host; // in small letters
    int Port = 0;             // that of the scheme when the address names none
    std::string Path, Query;  // "/v1/sign-in", "create=true"

    /// Nothing for what is no complete address.
    static std::optional<Url> Parse(std::string_view address);

    /// The machine on which the program runs: "localhost", 127.x.x.x or [::1].
    bool IsLoopback() const;
};

struct HttpRequest
{
    std::string Url;
    std::string Method = "GET";
    HttpHeaders Headers = {};
    std::optional<std::string> Body = {};
    double TimeoutSeconds = 30;
    std::size_t SizeLimit = 4 << 20; // of the reply's body, unpacked
};

enum class HttpOutcome
{
    Success,
    ConnectionError, // no answer, or none in time
    ProtocolError,   // a status of 400 and above
    DataError        // a request that can't be sent, or an answer that can't be used
};

/// Whatever came back, or why nothing did. A reply with an error status has its body and headers too.
struct HttpReply
{
    HttpOutcome Outcome = HttpOutcome::Success;
    int Status = 0; // 0 when nobody answered
    HttpHeaders Headers = {};
    std::string Body = {};
    std::string Error = {}; // names host and path, nothing else of the request

    const std::string* FindHeader(std::string_view name) const { return Engine::FindHeader(Headers, name); }
};

} // namespace Engine
