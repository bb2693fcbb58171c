#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// A text as a value in a URL: everything but letters, digits and -._~ is escaped.
std::string Escaped(std::string_view text);
/// Decodes "%20" and "+". A text with a broken escape comes back as it is.
std::string Unescaped(std::string_view text);

/// The decoded parameters of "a=1&b=2". Of a name that comes twice the last value holds.
std::map<std::string, std::string> ParseQuery(std::string_view query);
/// The decoded value of a parameter in a URL or a path.
std::optional<std::string> QueryValue(std::string_view url, const std::string& name);

/// An absolute URL with a host.
struct Url {
    std::string scheme;       // in lower case
    std::string host;         // an IPv6 address without its brackets
    std::optional<int> port;  // when the URL names one
    std::string path, query;  // still escaped; without the "?"

    static std::optional<Url> Parse(std::string_view text);
    bool IsSecure() const { return scheme == "https" || scheme == "wss"; }
    int PortOrDefault() const { return port.value_or(IsSecure() ? 443 : 80); }
    /// The path and the query, as a request line names them.
    std::string Target() const { return (path.empty() ? "/" : path) + (query.empty() ? "" : "?" + query); }
};

}  // namespace engine
