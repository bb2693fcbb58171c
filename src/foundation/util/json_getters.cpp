/*
 * Takes single members out of a JSON node and turns them into the type asked for. Numbers and
 * switches go through Read; texts, lists and nodes look for the key themselves, because each has
 * its own answer when it is missing. A time is fetched as a text and then parsed.
 */
#include "foundation/util/json_getters.h"

#include "engine/kernel/clock.h"
#include "foundation/util/log.h"

namespace foundation::NodeJsonExtention {
namespace {

// `value` comes in as the default and is overwritten only by a member that isn't null; its type
// decides the conversion.
template <class T> T Read(const Json& node, std::string_view key, T value) {
    try {
        if (!node[key].IsNull()) engine::ReadValue(node[key], value, /*lenient=*/true);
    } catch (const engine::JsonError& e) {
        // Puts the key in front, so that the message tells which member was wrong.
        throw engine::JsonError(std::string(key) + ": " + e.what());
    }
    return value;
}

}  // namespace

Json Get(const Json& node, std::string_view key) { return node.Has(key) ? node[key] : Json("-1"); }

std::string GetString(const Json& node, std::string_view key, std::string missing) {
    if (!node.Has(key)) return missing;
    const Json& value = node[key];
    return value.IsString() ? value.String() : value.IsNull() ? "" : value.Text();
}

int GetInt(const Json& node, std::string_view key, int missing) { return Read(node, key, missing); }
std::int64_t GetLong(const Json& node, std::string_view key, std::int64_t missing) { return Read(node, key, missing); }
double GetDouble(const Json& node, std::string_view key, double missing) { return Read(node, key, missing); }

bool GetBoolean(const Json& node, std::string_view key, bool missing) { return Read(node, key, missing); }

const Json& GetJsonArray(const Json& node, std::string_view key) {
    // Static, since a reference to it is returned and has to outlive the call.
    static const Json none = Json::Array();
    if (!node.Has(key)) return none;
    node[key].Items();  // throws for anything else
    return node[key];
}

const Json& GetJsonNode(const Json& node, std::string_view key) {
    static const Json none = "";
    return node.Has(key) ? node[key] : none;
}

DateTime GetDateTime(const Json& node, std::string_view key) {
    if (node.Has(key)) {
        if (auto time = ParseDateTime(GetString(node, key))) return *time;
        LogWarning("{} it is not date format!", std::string(key));
    }
    // This is the device's clock, without the correction that Utility makes for the server's.
    return DateTime(TimeSpan(engine::UnixMillis()));
}

}  // namespace foundation::NodeJsonExtention
