#pragma once
#include "engine/kernel/json.h"
#include "foundation/util/date_time.h"

/// Single members of a response; a whole record is read with FIELDS (engine/kernel/record.h). A missing member, or one
/// that is null, gives the caller's default; one that can't be turned into what is wanted throws engine::JsonError.
/// Numbers and switches may come as texts.
namespace foundation::NodeJsonExtention {

using engine::Json;

/// The member as it is; the text "-1" when there is none.
Json Get(const Json& node, std::string_view key);
std::string GetString(const Json& node, std::string_view key,
                      std::string missing = "");  // a number gives its digits, null an empty text
int GetInt(const Json& node, std::string_view key, int missing = 0);
std::int64_t GetLong(const Json& node, std::string_view key, std::int64_t missing = 0);
double GetDouble(const Json& node, std::string_view key, double missing = 0);
inline float GetFloat(const Json& node, std::string_view key, float missing = 0) {
    return float(GetDouble(node, key, missing));
}
bool GetBoolean(const Json& node, std::string_view key, bool missing = false);
/// An empty list when there is none.
const Json& GetJsonArray(const Json& node, std::string_view key);
/// An empty text when there is none, so that further members can be asked for.
const Json& GetJsonNode(const Json& node, std::string_view key);
/// Now when there is none, or when it is no date, which is logged.
DateTime GetDateTime(const Json& node, std::string_view key);

}  // namespace foundation::NodeJsonExtention
