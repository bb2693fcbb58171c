#include "net/http/path.h"

#include "engine/kernel/url.h"

namespace net {
namespace {

std::string EscapedValue(const engine::Json& value) {
    return engine::Escaped(value.IsString() ? value.String() : value.Text());
}

}  // namespace

std::string FillPath(std::string_view pattern, const engine::Json::List& values) {
    std::string path;
    for (auto& value : values) {
        const auto gap = pattern.find("{}");
        path += pattern.substr(0, gap);
        pattern.remove_prefix(gap + 2);
        const std::string text = EscapedValue(value);
        // As they stand, these two would lead to another path.
        path += text == "." ? "%2E" : text == ".." ? "%2E%2E" : text;
    }
    return path.append(pattern);
}

std::string WithQuery(std::string path, const engine::Json::Map& parameters) {
    for (auto& [name, value] : parameters) {
        if (value.IsNull() || value == engine::Json("")) continue;
        path += path.find('?') == path.npos ? '?' : '&';
        path += engine::Escaped(name) + "=" + EscapedValue(value);
    }
    return path;
}

}  // namespace net
