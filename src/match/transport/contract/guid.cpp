#include "match/transport/contract/guid.h"

#include <random>

namespace match {

std::optional<Guid> Guid::Parse(std::string_view text) {
    Guid id;
    if (text.size() != id.text_.size()) return std::nullopt;
    for (std::size_t i = 0; i < text.size(); ++i) {
        char c = text[i] >= 'A' && text[i] <= 'F' ? char(text[i] - 'A' + 'a') : text[i];
        bool hex = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f');
        if (id.text_[i] == '-' ? c != '-' : !hex) return std::nullopt;
        id.text_[i] = c;
    }
    return id;
}

Guid Guid::New() {
    std::random_device random;
    Guid id;
    for (char& c : id.text_)
        if (c != '-') c = "0123456789abcdef"[random() % 16];
    id.text_[14] = '4';  // made at random
    id.text_[19] = "89ab"[random() % 4];
    return id;
}

}  // namespace match

void engine::JsonForm<match::Guid>::Read(const Json& from, match::Guid& to) {
    auto id = match::Guid::Parse(from.String());
    if (!id) throw JsonError("expected a unique id in place of " + from.Text());
    to = *id;
}
