#include "practice/call.h"

#include <charconv>

namespace practice {
namespace {
std::optional<std::int64_t> ParseInteger(const std::string& text) {
    std::int64_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}
}  // namespace

Json Refusal::Body() const {
    Json body = Json::Object();
    if (!code.empty()) body.Set("code", code);
    body.Set("detail", what());
    if (code == "token_not_valid") body.Set("messages", Json::Array({Json{{"token_type", what()}}}));
    return body;
}

std::int64_t Call::Id(const std::string& parameter) const {
    auto found = path.find(parameter);
    auto id = found == path.end() ? std::nullopt : ParseInteger(found->second);
    if (!id) throw Refusal(404, "not_found", "there is no such " + parameter);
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

int Call::Number(const std::string& name, int fallback) const {
    return int(ParseInteger(Query(name)).value_or(fallback));
}

}  // namespace practice
