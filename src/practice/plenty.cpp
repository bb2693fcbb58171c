#include "practice/plenty.h"

#include <algorithm>

#include "engine/kernel/resources.h"

namespace practice {
namespace {

using engine::Json;

bool AreSameItem(const Json& one, const Json& other) {
    const char* key = one.Has("id") ? "id" : "name";
    return one.Has(key) && one[key] == other[key];
}

void LayOver(Json& data, const Json& more) {
    if (data.IsMap() && more.IsMap()) {
        for (auto& [key, member] : more.Members())
            LayOver(data.Set(key, data[key]), member);
    } else if (data.IsList() && more.IsList()) {
        for (const Json& item : more.Items()) {
            auto same = std::ranges::find_if(data.MutableItems(), [&](auto& old) { return AreSameItem(item, old); });
            if (same == data.Items().end())
                data.Add(item);
            else
                LayOver(*same, item);
        }
    } else {
        data = more;
    }
}

}  // namespace

Json WithPlenty(const std::string& file, Json ordinary) {
    const std::string path = "practice/plenty/" + file;
    if (!engine::Resources::Find(path).empty()) LayOver(ordinary, Json::Parse(engine::Resources::Text(path)));
    return ordinary;
}

}  // namespace practice
