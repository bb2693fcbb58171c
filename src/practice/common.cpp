#include "engine/kernel/resources.h"
#include "practice/addresses.h"
#include "practice/features.h"
#include "practice/server.h"

namespace practice {
namespace {

/// Replaces the placeholders "{http}", "{ws}" and "{match}" with this server's URLs, and "{voice_port}" with a number.
void FillAddresses(Json& value, const Server& server) {
    if (value.IsMap())
        for (auto& member : value.MutableMembers())
            FillAddresses(member.second, server);
    if (value.IsList())
        for (auto& item : value.MutableItems())
            FillAddresses(item, server);
    if (!value.IsString()) return;
    std::string text = value.String();
    if (text == "{voice_port}") {
        value = server.VoicePort();
        return;
    }
    std::pair<std::string, std::string> placeholders[] = {
        {"{http}", server.Address()},
        {"{ws}", "ws" + server.Address().substr(4)},
        {"{match}", "http://127.0.0.1:" + std::to_string(server.MatchPort())}};
    for (auto& [placeholder, address] : placeholders)
        for (auto at = text.find(placeholder); at != text.npos; at = text.find(placeholder, at))
            value = text.replace(at, placeholder.size(), address);
}

Json Configuration(const Server& server) { return WithAddresses(server.Data("configuration.json"), server); }

/// Clients cache a document until its version changes, so the version is a hash of its content.
int Version(const Json& document) {
    std::uint32_t sum = 2166136261;
    for (unsigned char c : document.Text())
        sum = (sum ^ c) * 16777619;
    return int(sum >> 1);
}

/// The deep link that is the query of a share link. Only plain characters pass, so it is safe inside a page.
std::string SharedLink(const WebRequest& request) {
    constexpr std::string_view kPunctuation = ":/?!=_-.";
    auto isPlain = [&](unsigned char c) { return std::isalnum(c) || kPunctuation.find(c) != kPunctuation.npos; };
    for (auto& [name, value] : request.query) {
        const std::string link = value.empty() ? name : name + "=" + value;
        if (link.starts_with("gloamtide://") && std::ranges::all_of(link, isPlain)) return link;
    }
    throw Refusal(404, "not_found", "این پیوند درست نیست");
}

/// What a browser shows for a share link: it hands the deep link to the game.
Answer SharePage(Call& call) {
    constexpr std::string_view kPlaceholder = "{link}";
    const std::string link = SharedLink(call.request);
    std::string page = engine::Resources::Text("practice/share_page.html");
    for (auto at = page.find(kPlaceholder); at != page.npos; at = page.find(kPlaceholder, at))
        page.replace(at, kPlaceholder.size(), link);
    return {page, "text/html; charset=utf-8"};
}

}  // namespace

Json WithAddresses(Json document, const Server& server) {
    FillAddresses(document, server);
    return document;
}

void Common(Server& on) {
    on.Get(
        "/api/common/configuration/time", [](Call& call) { return Json{{"time", call.server.Now() / 1000}}; },
        Access::Anyone);

    on.Get(
        "/api/common/feature-version/",
        [](Call& call) {
            Json versions = Json::Array();
            for (auto& feature : call.server.Data("versions.json").Items()) {
                std::string file = feature["file"].String();
                int version = Version(WithAddresses(call.server.Data(file), call.server));
                versions.Add({{"feature_slug", feature["feature_slug"]},
                              {"feature_name", feature["feature_name"]},
                              {"version", version}});
            }
            return versions;
        },
        Access::Anyone);

    on.Get(
        "/api/common/configuration/", [](Call& call) { return Json::Array({Configuration(call.server)}); },
        Access::Anyone);

    // What wears a "new" badge. Raise a version in the file, and the badge comes back.
    on.Get("/api/notification/live/", [](Call& call) { return call.server.Data("live_notifications.json"); });

    on.Get("/api/dl/", SharePage, Access::Anyone);
    on.Get(
        "/tutorial/",
        [](Call&) {
            return Answer{engine::Resources::Text("practice/tutorial_video.html"), "text/html; charset=utf-8"};
        },
        Access::Anyone);

    // The fallback document, which clients fetch when the main host can't be resolved.
    on.Get("/fallback.json", [](Call& call) { return Json{{"service", call.server.Address()}}; }, Access::Anyone);
}

}  // namespace practice
