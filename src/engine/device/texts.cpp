/*
 * Reads the text tables of all locales together and finds texts by full or bare key, in the chosen
 * locale first and then in English. Load reads on a thread and posts the result to the loop, which
 * puts it in use; a lookup that comes earlier reads the tables itself. Tables in use are constant
 * and are replaced as a whole. Get and Has share Find, but only Get logs a failed lookup.
 */
#include "engine/device/texts.h"

#include <thread>

#include "engine/kernel/background_work.h"
#include "engine/kernel/loop.h"
#include "engine/kernel/placeholders.h"
#include "engine/kernel/resources.h"

namespace engine {
namespace {

/// All texts of one locale.
struct LocaleTexts {
    std::map<std::string, std::string, std::less<>> byFullKey;                 // "table.key"
    std::map<std::string, std::vector<std::string>, std::less<>> tablesOfKey;  // who has a bare key
};
struct Tables {
    std::map<std::string, LocaleTexts> locales;
    // Gathered while reading, which may happen off the main thread, and logged by UseTables.
    std::vector<std::string> faults;
};

std::string locale = "fa";
const std::string kFallbackLocale = "en";
constexpr std::string_view kSharedTablePrefix = "global_";
std::shared_ptr<const Tables> tables;
std::set<std::string, std::less<>> reported;
bool isReady = false;

// Walks nested maps and joins their names with dots. "title" inside "leave" in the table "shop" is
// stored as "shop.leave.title", and "shop" is noted as an owner of the bare key "leave.title".
void AddTexts(LocaleTexts& to, const std::string& table, const std::string& key, const Json& value) {
    if (!value.IsMap()) {
        to.byFullKey[table + "." + key] = value.String();
        to.tablesOfKey[key].push_back(table);
        return;
    }
    for (auto& [name, inner] : value.Members())
        AddTexts(to, table, key.empty() ? name : key + "." + name, inner);
}

std::shared_ptr<const Tables> ReadTables() {
    auto read = std::make_shared<Tables>();
    for (auto& file : Resources::List("texts")) {  // texts/fa/table.json
        std::filesystem::path path = file;
        if (path.extension() != ".json") continue;
        // Made before the file is parsed, so a locale whose files are all broken still counts as
        // known.
        auto& texts = read->locales[path.parent_path().filename().string()];
        try {
            AddTexts(texts, path.stem().string(), "", Json::Parse(Resources::Text(file)));
        } catch (const std::exception& e) {
            read->faults.push_back(file + ": " + e.what());
        }
    }
    return read;
}

void UseTables(std::shared_ptr<const Tables> read) {
    tables = std::move(read);
    for (auto& fault : tables->faults)
        errorLog(fault);
}

/// The tables that a bare key may refer to. Shared tables hide the others, so a feature can't take a common word away.
std::vector<std::string> TablesOf(std::string_view key, const LocaleTexts& texts) {
    auto found = texts.tablesOfKey.find(key);
    if (found == texts.tablesOfKey.end()) return {};
    std::vector<std::string> shared = found->second;
    // With "ok" in "global_menu" and "shop" only "global_menu" stays. With "ok" in "shop" and
    // "inbox" none is shared, so both are returned and Find calls the key ambiguous.
    std::erase_if(shared, [](auto& table) { return !table.starts_with(kSharedTablePrefix); });
    return shared.empty() ? found->second : shared;
}

struct Lookup {
    // Points into the tables, so it must be used before they are replaced.
    const std::string* text = nullptr;
    std::string problem;  // why there is no text
};

Lookup Find(std::string_view key) {
    if (!tables) UseTables(ReadTables());
    for (auto& name : {locale, kFallbackLocale}) {
        auto found = tables->locales.find(name);
        if (found == tables->locales.end()) continue;
        const LocaleTexts& texts = found->second;
        // The full key goes first: "shop.title" means the table "shop", even if another table
        // nests "title" under "shop".
        if (auto text = texts.byFullKey.find(key); text != texts.byFullKey.end()) return {.text = &text->second};
        const auto owners = TablesOf(key, texts);
        if (owners.size() == 1) return {.text = &texts.byFullKey.at(owners[0] + "." + std::string(key))};
        // This ends the search; an ambiguous key doesn't fall back to English.
        if (owners.size() > 1)
            return {.problem = "is ambiguous: name its table, such as " + owners[0] + " or " + owners[1]};
    }
    return {.problem = "is missing"};
}

}  // namespace

Event<> Texts::ready, Texts::changed;

void Texts::Load() {
    static std::jthread reader;
    isReady = false;
    // The assignment joins an earlier reader, so a second Load blocks until the first has read its
    // files.
    reader = std::jthread([work = BackgroundWork()] {
        auto read = ReadTables();
        Loop::Post([read] {
            UseTables(read);
            // Set before the event, so that its listeners find Ready true and the new tables in
            // use.
            isReady = true;
            ready.Raise();
        });
    });
}

bool Texts::Ready() { return isReady; }
const std::string& Texts::Locale() { return locale; }

std::vector<std::string> Texts::Locales() {
    if (!tables) UseTables(ReadTables());
    std::vector<std::string> names;
    for (auto& [name, texts] : tables->locales)
        names.push_back(name);
    return names;
}

void Texts::SetLocale(const std::string& wanted) {
    if (wanted == locale) return;
    auto known = Locales();
    if (std::find(known.begin(), known.end(), wanted) == known.end())
        return errorLog("there are no texts for the locale '" + wanted + "'");
    locale = wanted;
    changed.Raise();
}

std::string Texts::Get(std::string_view key, const std::vector<std::string>& arguments) {
    const Lookup found = Find(key);
    // Without arguments the placeholders stay in the text as they are.
    if (found.text) return arguments.empty() ? *found.text : Fill(*found.text, arguments);
    // The set outlives a change of locale, so a key reported once stays quiet afterwards.
    if (reported.emplace(key).second) errorLog("the text '" + std::string(key) + "' " + found.problem);
    return std::string(key);
}

bool Texts::Has(std::string_view key) { return Find(key).text != nullptr; }

std::string Texts::Fill(std::string text, const std::vector<std::string>& arguments) { return Filled(text, arguments); }

}  // namespace engine
