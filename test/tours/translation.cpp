/*
 * Builds a table from the game's Persian texts to those of another locale and looks up script
 * words in it. The constructor switches the locale and fills the table from the JSON files of both
 * languages; afterwards it is only read. Exactly returns the entries for a whole text, and Of adds
 * looser matches for parts of texts, filled placeholders and numbers. Callers try the results in
 * order, so the order matters.
 */
#include "test/tours/translation.h"

#include "engine/device/texts.h"
#include "engine/kernel/json.h"
#include "engine/kernel/resources.h"
#include "engine/kernel/utf8.h"

namespace test {
namespace {

using engine::Json;

// Walks both trees along the same keys and pairs the texts at their leaves. Keys that the other
// language lacks are left out.
void Pair(const Json& persian, const Json& other, std::vector<std::pair<std::string, std::string>>& texts) {
    if (!persian.IsMap()) {
        texts.emplace_back(persian.String(), other.String());
        return;
    }
    for (auto& [key, value] : persian.Members())
        if (other.Has(key)) Pair(value, other[key], texts);
}

/// Persian counts nights in words, "the first night"; others write the number.
void PairOrdinals(std::vector<std::pair<std::string, std::string>>& texts) {
    const Json table = Json::Parse(engine::Resources::Text("texts/fa/match_flow.json"));
    // The table maps numbers to words, so the pair is turned round. Of can then replace an ordinal
    // found in a placeholder by its number.
    for (auto& [number, word] : table["ordinal"].Members())
        texts.emplace_back(word.String(), number);
}

/// "{0} joined the clan" has " joined the clan".
std::string LongestFixedPart(const std::string& text) {
    std::string longest;
    for (std::size_t from = 0; from < text.size();) {
        // min turns npos into the text's end. For "{0} joined the clan" the first piece is empty,
        // the next starts after the "}" at 3 and wins with 16 characters. Of equally long pieces
        // the first stays.
        const std::size_t to = std::min(text.find('{', from), text.size());
        if (to - from > longest.size()) longest = text.substr(from, to - from);
        const std::size_t end = text.find('}', to);
        from = end == text.npos ? text.size() : end + 1;
    }
    return longest;
}

/// The longest part of a text that has no Persian digit.
std::string WithoutNumbers(const std::string& text) {
    // Each Persian digit becomes a "{0}", at which LongestFixedPart then cuts. "500 cups" in
    // Persian digits leaves " cups", with its space.
    std::string fixed;
    for (std::size_t at = 0, next = 0; at < text.size(); at = next) {
        next = engine::utf8::After(text, at);
        const std::string letter = text.substr(at, next - at);
        fixed += engine::utf8::LatinDigits(letter) == letter ? letter : "{0}";
    }
    return LongestFixedPart(fixed);
}

/// What stands for {0} or {1} where the words are this text: "8" in "8 ready" of "{0} ready".
std::optional<std::string> ArgumentOf(const std::string& text, const std::string& words) {
    const std::size_t place = std::min(text.find("{0}"), text.find("{1}"));
    // A text that is just a placeholder would match anything. The last test demands an argument of
    // at least one byte and keeps the two ends from overlapping: "8 ready" has 7 + 3 = 10 against
    // the 9 of "{0} ready", so one byte is left.
    if (place == text.npos || text.size() <= 3 || words.size() + 3 <= text.size()) return {};
    const std::string before = text.substr(0, place), after = text.substr(place + 3);
    if (!words.starts_with(before) || !words.ends_with(after)) return {};
    return words.substr(before.size(), words.size() - before.size() - after.size());
}

}  // namespace

Translation::Translation(const std::string& locale) {
    engine::Texts::SetLocale(locale);
    // When the texts change, the locale is set again. The handler outlives the constructor's
    // argument, so it holds a copy.
    engine::Texts::changed.Add(this, [locale] { engine::Texts::SetLocale(locale); });
    for (const std::string& file : engine::Resources::List("texts")) {
        const std::filesystem::path path = file;
        if (path.parent_path().filename() != "fa" || path.extension() != ".json") continue;
        // For the locale "en", texts/fa/shop.json leads to texts/en/shop.json.
        const std::string translated = (path.parent_path().parent_path() / locale / path.filename()).string();
        Pair(Json::Parse(engine::Resources::Text(file)), Json::Parse(engine::Resources::Text(translated)), texts_);
    }
    PairOrdinals(texts_);
}

std::vector<std::string> Translation::Exactly(const std::string& words) const {
    std::vector<std::string> found;
    // The same Persian text may occur under several keys with different translations, so all of
    // them are returned.
    for (auto& [persian, other] : texts_)
        if (persian == words) found.push_back(other);
    found.push_back(words);
    return found;
}

std::vector<std::string> Translation::Of(const std::string& words) const {
    const std::string fixed = WithoutNumbers(words);
    std::vector<std::string> found = Exactly(words), parts, guesses;
    for (auto& [persian, other] : texts_) {
        if (persian == words) continue;
        if (persian.find(words) != std::string::npos)
            parts.push_back(LongestFixedPart(other));
        else if (words.starts_with(persian + " "))  // "Friends" of "Friends (8)"
            parts.push_back(other + words.substr(persian.size()));
        else if (const auto argument = ArgumentOf(persian, words))
            for (const std::string& shown : Exactly(*argument))
                parts.push_back(engine::Texts::Fill(other, {shown, shown}));
        else if (fixed.size() < words.size() && persian.find(fixed) != std::string::npos)
            guesses.push_back(LongestFixedPart(other));  // "500 cups" of "You need {0} cups"
    }
    // Guesses ignore the numbers, so they count only when nothing closer matched.
    if (parts.empty()) parts = guesses;
    // An empty text is contained in every label and would make any search succeed.
    std::erase(parts, "");
    found.insert(found.end(), parts.begin(), parts.end());
    return found;
}

}  // namespace test
