/*
 * Turns the names of code into words, and those words into captions or art names. Split does the
 * cutting, and its result is what Caption and Picture take. Both look words up in one JSON book
 * that is read at the first lookup and kept from then on.
 */
#include "engine/view/names.h"

#include "engine/device/texts.h"
#include "engine/kernel/resources.h"

namespace engine {
namespace {

const Json& Dictionary() {
    static const Json book = [] {
        try {
            return Json::Parse(Resources::Text("look/words.json"));
        } catch (const std::exception&) {
            LogException("look/words.json");
            // The empty object stays for the rest of the run, so the failure is logged once and
            // the file isn't tried again.
            return Json::Object();
        }
    }();
    return book;
}

std::string LookUp(const char* table, const std::string& word) { return Dictionary()[table].Get(word, ""); }

}  // namespace

Names::Words Names::Split(std::string_view name) {
    static const std::set<std::string, std::less<>> kinds = {
        "button", "btn",    "text",  "label",     "txt",       "image",      "img",       "icon",  "toggle",
        "slider", "input",  "field", "container", "holder",    "parent",     "object",    "popup", "panel",
        "view",   "dialog", "ui",    "my",        "component", "controller", "presenter", "item",  "row",
        "cell",   "entry",  "group", "root",      "content",   "section",    "vorn",      "the",   "of",
        "to",     "and",    "with",  "on",        "in",        "for"};
    Words all;
    for (std::size_t i = 0; i < name.size(); ++i) {
        char c = name[i];
        bool upper = c >= 'A' && c <= 'Z', letter = upper || (c >= 'a' && c <= 'z');
        // In a run of capitals the last one starts a word if a small letter follows: "HTTPServer"
        // gives "http" and "server".
        bool starts = upper && (i == 0 || !(name[i - 1] >= 'A' && name[i - 1] <= 'Z') ||
                                (i + 1 < name.size() && name[i + 1] >= 'a' && name[i + 1] <= 'z'));
        // Digits and underscores are dropped but still separate: "send_2gift" gives "send" and
        // "gift".
        if (starts || all.empty() || (letter && i > 0 && !std::isalpha(static_cast<unsigned char>(name[i - 1]))))
            all.emplace_back();
        if (letter) all.back() += char(c | 32);
    }
    // A name that begins with a non-letter, as "_name", has left an empty word in front.
    std::erase(all, "");
    Words meaningful = all;
    std::erase_if(meaningful, [](auto& word) { return kinds.contains(word); });
    // A name made of kinds alone, as "itemView", keeps them all rather than ending up with no
    // words.
    return meaningful.empty() ? all : meaningful;
}

std::string Names::Caption(const Words& words) {
    std::string verb, rest, english;
    for (auto& word : words) {
        english += (english.empty() ? "" : " ") + word;
        std::string meaning = LookUp("words", word);
        if (meaning.empty())
            meaning = LookUp("verbs", word);
        else {
            // Persian puts the noun, which is the last word in English, before its modifiers.
            rest = meaning + (rest.empty() ? "" : " " + rest);
            continue;
        }
        // Only the first verb counts; later ones, and words in neither table, show up in the
        // English text alone.
        if (!meaning.empty() && verb.empty()) verb = meaning;
    }
    std::string caption = verb + (verb.empty() || rest.empty() ? "" : " ") + rest;
    if (caption.empty() || Texts::Locale() != "fa") {
        if (!english.empty()) english[0] = char(english[0] & ~32);
        return english;
    }
    return caption;
}

std::string Names::Picture(const Words& words, const std::string& prefix) {
    // The last word is tried first. For each word a file in art/ wins over the "pictures" table,
    // which is used only without a prefix.
    for (auto word = words.rbegin(); word != words.rend(); ++word) {
        if (!Resources::Find("art/" + prefix + *word + ".png").empty()) return prefix + *word;
        if (std::string art = LookUp("pictures", *word); prefix.empty() && !art.empty()) return art;
    }
    return "";
}

}  // namespace engine
