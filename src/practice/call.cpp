/*
 * Takes typed values out of a request's path, query and body for the handlers. What a handler
 * requires throws a Refusal when it is missing or malformed, while query values have a fallback.
 * Refusal::Body then gives the JSON that the client receives.
 */
#include "practice/call.h"

#include <charconv>

#include "foundation/util/date_time.h"

namespace practice {
namespace {
// The whole text must be one number within 64 bits. "12" gives 12, while "12a", " 12", an empty
// text and an overflow give nothing.
std::optional<std::int64_t> ParseInteger(const std::string& text) {
    std::int64_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}
}  // namespace

std::string Timestamp(std::int64_t millis) {
    return foundation::FormatDateTime(foundation::DateTime(foundation::TimeSpan(millis)));
}

std::int64_t IdOf(const Json& value) {
    return value.IsInt() ? value.Int() : ParseInteger(value.Or(std::string())).value_or(0);
}

Json Refusal::Body() const {
    Json body = Json::Object();
    if (!code.empty()) body.Set("code", code);
    body.Set("detail", what());
    // Only this code also gets a list of messages, which repeats the detail as its token type.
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
    // A number is accepted as its text; other types become empty and are refused like a missing
    // member.
    std::string text = value.IsString() ? value.String() : value.IsNumber() ? value.Text() : "";
    if (text.empty()) throw Refusal(400, "invalid", member + " is required");
    return text;
}

std::vector<std::int64_t> Call::Ids(const std::string& member) const {
    const Json& list = body[member];
    std::vector<std::int64_t> ids;
    // A missing list is an empty one and no error.
    if (list.IsNull()) return ids;
    if (list.IsList()) std::ranges::transform(list.Items(), std::back_inserter(ids), IdOf);
    // IdOf gives 0 for what it can't read, so one bad entry refuses the whole list, and so does a
    // literal 0.
    if (!list.IsList() || std::ranges::count(ids, 0)) throw Refusal(400, "invalid", member + " is no list of ids");
    return ids;
}

std::string Call::Query(const std::string& name, std::string fallback) const {
    auto found = request.query.find(name);
    return found == request.query.end() ? std::move(fallback) : found->second;
}

int Call::Number(const std::string& name, int fallback) const {
    // A missing parameter reads as an empty text, which is no number, and so takes the fallback
    // like any malformed one.
    return int(ParseInteger(Query(name)).value_or(fallback));
}

}  // namespace practice
