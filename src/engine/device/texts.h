#pragma once
#include "engine/kernel/callback.h"
#include "engine/kernel/json.h"

namespace engine {

/// The localized texts: tables of keys in texts/LOCALE/TABLE.json. Persian, with English where a text is missing.
/// A table holds texts by key; keys may be nested: {"leave": {"title": "..."}} is "table.leave.title".
class Texts {
public:
    /// Reads the tables in the background, then raises `ready`, even if some are broken. An earlier Get reads them
    /// synchronously.
    static void Load();
    static bool Ready();
    static Event<> ready, changed;       // changed: another locale was chosen
    static const std::string& Locale();  // "fa"
    static std::vector<std::string> Locales();
    static void SetLocale(const std::string& locale);  // one that has no tables is refused and logged

    /// The text of "table.key", with {0}, {1} replaced by the arguments. The table may be left out if it is a shared
    /// one ("global_...") or the only one with that key. A missing or ambiguous key is returned as it is, and logged
    /// once.
    static std::string Get(std::string_view key, const std::vector<std::string>& arguments = {});
    static bool Has(std::string_view key);
    static std::string Fill(std::string text, const std::vector<std::string>& arguments);
};

}  // namespace engine
