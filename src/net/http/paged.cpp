#include "net/http/paged.h"

#include "engine/kernel/url.h"

namespace net {

std::optional<int> PageNumberOf(const std::string& link) {
    const std::string text = engine::QueryValue(link, "page").value_or("");
    int page = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), page);
    if (error != std::errc() || end != text.data() + text.size() || page < 1) return std::nullopt;
    return page;
}

}  // namespace net
