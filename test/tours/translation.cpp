#include "test/tours/translation.h"

#include "engine/kernel/json.h"
#include "engine/kernel/resources.h"

namespace test {
namespace {

using engine::Json;

void Pair(const Json& persian, const Json& other, std::map<std::string, std::string>& texts) {
    if (!persian.IsMap()) {
        texts.emplace(persian.String(), other.String());
        return;
    }
    for (auto& [key, value] : persian.Members())
        if (other.Has(key)) Pair(value, other[key], texts);
}

}  // namespace

Translation::Translation(const std::string& locale) {
    for (const std::string& file : engine::Resources::List("texts")) {
        const std::filesystem::path path = file;
        if (path.parent_path().filename() != "fa" || path.extension() != ".json") continue;
        const std::string translated = (path.parent_path().parent_path() / locale / path.filename()).string();
        Pair(Json::Parse(engine::Resources::Text(file)), Json::Parse(engine::Resources::Text(translated)), texts_);
    }
}

std::string Translation::Of(const std::string& words) const {
    if (std::ranges::all_of(words, [](unsigned char letter) { return letter < 0x80; })) return words;
    if (auto whole = texts_.find(words); whole != texts_.end()) return whole->second;
    const auto part = std::ranges::find_if(texts_, [&](auto& entry) {
        return entry.first.find(words) != std::string::npos && entry.second.find('{') == std::string::npos;
    });
    return part == texts_.end() ? words : part->second;
}

}  // namespace test
