#include "net/http/request_log.h"

#include <regex>

#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace net {

namespace {

const char* const kHidden = "<hidden>";
const std::vector<std::string> kSecretEndings = {"password", "token", "otp",         "access",
                                                 "refresh",  "jwt",   "credentials", "authorization",
                                                 "cookie",   "_key",  "device_id",   "transaction_id"};
const std::string kSecretEnding = "(" + engine::Join(kSecretEndings, "|") + ")";

/// Long responses have thousands of names, which a regular expression would search for longer than a frame lasts.
bool IsSecretName(std::string_view name) {
    return std::ranges::any_of(kSecretEndings, [&](const std::string& ending) {
        return name.size() >= ending.size() &&
               engine::EqualsIgnoringCase(name.substr(name.size() - ending.size()), ending);
    });
}

std::string OrNull(const std::string& text) { return text.empty() ? "<null>" : text; }

template <class Map> std::string MaskedMap(const Map& map, bool hidden = false) {
    if (hidden) return kHidden;
    if (map.empty()) return "<empty>";
    std::string text;
    for (auto& [name, value] : map)
        text += (text.empty() ? "{ " : ", ") + name + " = " + (IsSecretName(name) ? kHidden : OrNull(value));
    return text + " }";
}

/// Whether there is a credential in it, however deep.
bool CarriesSecret(const engine::Json& json) {
    if (json.IsList()) return std::ranges::any_of(json.Items(), CarriesSecret);
    return json.IsMap() && std::ranges::any_of(json.Members(), [](auto& m) {
               return (IsSecretName(m.first) && !m.second.IsNull()) || CarriesSecret(m.second);
           });
}

/// For a truncated body: whether such a name stands before a quotation mark.
bool NamesSecret(std::string_view text) {
    for (auto quote = text.find('"'); quote != text.npos; quote = text.find('"', quote + 1))
        if (IsSecretName(text.substr(0, quote))) return true;
    return false;
}

bool IsSecret(const std::string& text) {
    auto json = engine::Json::TryParse(text);
    return json ? CarriesSecret(*json) : NamesSecret(text);
}
bool IsSecret(const HTTPRequest& request) {
    return IsSecret(request.body) ||
           std::ranges::any_of(request.bodies, [](auto& field) { return IsSecretName(field.first); });
}

}  // namespace

std::string MaskedUrl(const std::string& url) {
    static const std::regex secret("([?&][^=&]*" + kSecretEnding + "=|/token/(?!refresh/))[^&]*", std::regex::icase);
    return std::regex_replace(url, secret, "$1" + std::string(kHidden));
}

std::string MaskedBody(const std::string& body, const std::string& requestBody) {
    return IsSecret(body) || IsSecret(requestBody) ? kHidden : body;
}

void LogRequest(const HTTPRequest& request) {
    if (!foundation::logReader) return;
    bool secret = IsSecret(request);
    std::string url = MaskedUrl(request.url);
    foundation::LogInfo(
        "[VornServerConnectionManager] Outgoing request - Url:{}\n  Type: {}\n  Url: {}\n  Body: {}\n  Files: {}\n  MultiFiles: {}\n  Headers: {}\n  Parameters: {}\n  Bodies: {}\n",
        url, engine::EnumName(request.requestType), url, secret ? kHidden : OrNull(request.body),
        request.files.empty() ? "<null>" : std::to_string(request.files.size()) + " bytes",
        request.multiFiles.empty() ? "<null>" : std::to_string(request.multiFiles.size()), MaskedMap(request.headers),
        MaskedMap(request.parameters), MaskedMap(request.bodies, secret));
}

void LogResponse(const HTTPRequest& request, const engine::HttpResponse& response) {
    if (!foundation::logReader) return;
    const bool serverFailed = response.status >= 500 && response.status < 600;
    using foundation::LogLevel;
    const auto level = response.Ok() ? LogLevel::Info : serverFailed ? LogLevel::Error : LogLevel::Warning;
    foundation::logReader(
        level,
        fmt::format(
            "[VornServerConnectionManager] Incoming response - Url:{}\n  StatusCode: {}{}\n  Body: {}\n  Headers: {}\n",
            MaskedUrl(request.url), response.status, response.message.empty() ? "" : "\n  Error: " + response.message,
            IsSecret(request) || IsSecret(response.body) ? kHidden : OrNull(response.body),
            MaskedMap(response.headers)));
}

std::string Elapsed(double seconds) { return fmt::format("{:.0f} ms ({:.2f} s)", seconds * 1000, seconds); }

}  // namespace net
