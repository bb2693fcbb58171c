#include "test/tours/translation.h"

#include "engine/device/texts.h"
#include "engine/kernel/json.h"
#include "engine/kernel/resources.h"

namespace test {
namespace {

using engine::Json;

void Pair(const Json& persian, const Json& other, std::vector<std::pair<std::string, std::string>>& texts) {
    if (!persian.IsMap()) {
        texts.emplace_back(persian.String(), other.String());
        return;
    }
    for (auto& [key, value] : persian.Members())
        if (other.Has(key)) Pair(value, other[key], texts);
}

/// "{0} joined the clan" has " joined the clan".
std::string LongestFixedPart(const std::string& text) {
    std::string longest;
    for (std::size_t from = 0; from < text.size();) {
        const std::size_t to = std::min(text.find('{', from), text.size());
        if (to - from > longest.size()) longest = text.substr(from, to - from);
        const std::size_t end = text.find('}', to);
        from = end == text.npos ? text.size() : end + 1;
    }
    return longest;
}

/// What stands for {0} where the words are this text: "8" in "8 ready" of "{0} ready".
std::optional<std::string> ArgumentOf(const std::string& text, const std::string& words) {
    const std::size_t place = text.find("{0}");
    if (place == text.npos || text.size() <= 3 || words.size() + 3 <= text.size()) return {};
    const std::string before = text.substr(0, place), after = text.substr(place + 3);
    if (!words.starts_with(before) || !words.ends_with(after)) return {};
    return words.substr(before.size(), words.size() - before.size() - after.size());
}

}  // namespace

Translation::Translation(const std::string& locale) {
    engine::Texts::SetLocale(locale);
    engine::Texts::changed.Add(this, [locale] { engine::Texts::SetLocale(locale); });
    for (const std::string& file : engine::Resources::List("texts")) {
        const std::filesystem::path path = file;
        if (path.parent_path().filename() != "fa" || path.extension() != ".json") continue;
        const std::string translated = (path.parent_path().parent_path() / locale / path.filename()).string();
        Pair(Json::Parse(engine::Resources::Text(file)), Json::Parse(engine::Resources::Text(translated)), texts_);
    }
}

std::vector<std::string> Translation::Of(const std::string& words) const {
    std::vector<std::string> found, parts;
    for (auto& [persian, other] : texts_) {
        if (persian == words)
            found.push_back(other);
        else if (persian.find(words) != std::string::npos)
            parts.push_back(LongestFixedPart(other));
        else if (words.starts_with(persian + " "))  // "Friends" of "Friends (8)"
            parts.push_back(other + words.substr(persian.size()));
        else if (const auto argument = ArgumentOf(persian, words))
            parts.push_back(engine::Texts::Fill(other, {*argument}));
    }
    std::erase(parts, "");
    found.push_back(words);
    found.insert(found.end(), parts.begin(), parts.end());
    return found;
}

}  // namespace test
