#include "practice/call.h"

#include <charconv>

namespace practice {
namespace {
std::optional<std::int64_t> Whole(const std::string& text) {
    std::int64_t number = 0;
    auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
    return fault == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}
}  // namespace

Json Refusal::Body() const {
    Json body = Json::Object();
    if (!code.empty()) body.Set("code", code);
    body.Set("detail", what());
    if (code == "token_not_valid") body.Set("messages", Json::Array({Json{{"token_type", what()}}}));
    return body;
}

std::int64_t Call::Id(const std::string& place) const {
    auto found = path.find(place);
    auto id = found == path.end() ? std::nullopt : Whole(found->second);
    if (!id) throw Refusal(404, "not_found", "there is no such " + place);
    return *id;
}

std::string Call::Text(const std::string& member) const {
    const Json& value = body[member];
    std::string text = value.IsString() ? value.String() : value.IsNumber() ? value.Text() : "";
    if (text.empty()) throw Refusal(400, "invalid", member + " is required");
    return text;
}

std::string Call::Query(const std::string& name, std::string fallback) const {
    auto found = request.query.find(name);
    return found == request.query.end() ? std::move(fallback) : found->second;
}

int Call::Number(const std::string& name, int fallback) const { return int(Whole(Query(name)).value_or(fallback)); }

}  // namespace practice
