#include "engine/device/texts.h"

#include <thread>

#include "engine/kernel/loop.h"
#include "engine/kernel/resources.h"

namespace engine {
namespace {

/// All texts of one locale, by "table.key" and by the key alone (of the first table that has it).
using Table = std::map<std::string, std::string, std::less<>>;
struct Tables {
    std::map<std::string, Table> locales;
    std::vector<std::string> faults;
};

std::string locale = "fa";
const std::string kFallback = "en";
std::shared_ptr<const Tables> tables;
std::set<std::string, std::less<>> reported;
bool is_ready = false;

void Add(Table& to, const std::string& table, const std::string& key, const Json& value) {
    if (!value.IsMap()) {
        to[table + "." + key] = value.String();
        to.try_emplace(key, value.String());
        return;
    }
    for (auto& [name, inner] : value.Members())
        Add(to, table, key.empty() ? name : key + "." + name, inner);
}

std::shared_ptr<const Tables> Read() {
    auto read = std::make_shared<Tables>();
    for (auto& file : Resources::List("texts")) {  // texts/fa/table.json
        std::filesystem::path path = file;
        if (path.extension() != ".json") continue;
        auto& texts = read->locales[path.parent_path().filename().string()];
        try {
            Add(texts, path.stem().string(), "", Json::Parse(Resources::Text(file)));
        } catch (const std::exception& e) {
            read->faults.push_back(file + ": " + e.what());
        }
    }
    return read;
}

void Use(std::shared_ptr<const Tables> read) {
    tables = std::move(read);
    for (auto& fault : tables->faults)
        error_log(fault);
}

const std::string* Find(std::string_view key) {
    if (!tables) Use(Read());
    for (auto& name : {locale, kFallback}) {
        auto texts = tables->locales.find(name);
        if (texts == tables->locales.end()) continue;
        if (auto text = texts->second.find(key); text != texts->second.end()) return &text->second;
    }
    return nullptr;
}

}  // namespace

Event<> Texts::ready, Texts::changed;

void Texts::Load() {
    static std::jthread reader;
    is_ready = false;
    reader = std::jthread([] {
        auto read = Read();
        Loop::Post([read] {
            Use(read);
            is_ready = true;
            ready.Raise();
        });
    });
}

bool Texts::Ready() { return is_ready; }
const std::string& Texts::Locale() { return locale; }

std::vector<std::string> Texts::Locales() {
    if (!tables) Use(Read());
    std::vector<std::string> names;
    for (auto& [name, texts] : tables->locales)
        names.push_back(name);
    return names;
}

void Texts::SetLocale(const std::string& wanted) {
    if (wanted == locale) return;
    auto known = Locales();
    if (std::find(known.begin(), known.end(), wanted) == known.end())
        return error_log("there are no texts for the locale '" + wanted + "'");
    locale = wanted;
    changed.Raise();
}

std::string Texts::Get(std::string_view key, const std::vector<std::string>& arguments) {
    if (const std::string* text = Find(key)) return arguments.empty() ? *text : Fill(*text, arguments);
    if (reported.emplace(key).second) error_log("the text '" + std::string(key) + "' is missing");
    return std::string(key);
}

bool Texts::Has(std::string_view key) { return Find(key); }

std::string Texts::Fill(std::string text, const std::vector<std::string>& arguments) {
    // One pass: a player's name that reads "{1}" stays as it is.
    std::string filled;
    for (std::size_t at = 0; at < text.size();) {
        std::size_t end = text[at] == '{' ? text.find_first_not_of("0123456789", at + 1) : std::string::npos;
        if (end != std::string::npos && text[end] == '}' && end > at + 1 && end < at + 4) {
            if (std::size_t index = std::stoul(text.substr(at + 1)); index < arguments.size()) {
                filled += arguments[index];
                at = end + 1;
                continue;
            }
        }
        filled += text[at++];
    }
    return filled;
}

}  // namespace engine
