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
bool IsSecretName(const std::string& name) {
    return std::ranges::any_of(kSecretEndings, [&](const std::string& ending) {
        return name.size() >= ending.size() &&
               engine::EqualsIgnoringCase(std::string_view(name).substr(name.size() - ending.size()), ending);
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

bool IsSecret(const std::string& text) {
    static const std::regex member(kSecretEnding + "\"", std::regex::icase);  // for a truncated body
    auto json = engine::Json::TryParse(text);
    return json ? CarriesSecret(*json) : std::regex_search(text, member);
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
    if (!foundation::log_reader) return;
    bool secret = IsSecret(request);
    std::string url = MaskedUrl(request.url);
    foundation::LogInfo(
        "[VornServerConnectionManager] Outgoing request - Url:" + url +
        "\n  Type: " + engine::EnumName(request.requestType) + "\n  Url: " + url +
        "\n  Body: " + (secret ? kHidden : OrNull(request.body)) +
        "\n  Files: " + (request.files.empty() ? "<null>" : std::to_string(request.files.size()) + " bytes") +
        "\n  MultiFiles: " + (request.multiFiles.empty() ? "<null>" : std::to_string(request.multiFiles.size())) +
        "\n  Headers: " + MaskedMap(request.headers) + "\n  Parameters: " + MaskedMap(request.parameters) +
        "\n  Bodies: " + MaskedMap(request.bodies, secret) + "\n");
}

void LogResponse(const HTTPRequest& request, const engine::HttpResponse& response) {
    if (!foundation::log_reader) return;
    const bool serverFailed = response.status >= 500 && response.status < 600;
    auto log = response.Ok() ? foundation::LogInfo : serverFailed ? foundation::LogError : foundation::LogWarning;
    log("[VornServerConnectionManager] Incoming response - Url:" + MaskedUrl(request.url) + "\n  StatusCode: " +
        std::to_string(response.status) + (response.message.empty() ? "" : "\n  Error: " + response.message) +
        "\n  Body: " + (IsSecret(request) || IsSecret(response.body) ? kHidden : OrNull(response.body)) +
        "\n  Headers: " + MaskedMap(response.headers) + "\n");
}

std::string Elapsed(double seconds) {
    char text[64];
    std::snprintf(text, sizeof text, "%.0f ms (%.2f s)", seconds * 1000, seconds);
    return text;
}

}  // namespace net
