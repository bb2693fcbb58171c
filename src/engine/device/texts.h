#pragma once
#include "engine/kernel/callback.h"
#include "engine/kernel/json.h"

namespace engine {

/// The localized texts: tables of keys in texts/LOCALE/TABLE.json. Persian, with English where a text is missing.
/// A table holds texts by key; keys may be nested: {"leave": {"title": "..."}} is "table.leave.title".
class Texts {
public:
    /// Starts to read the tables; `ready` follows, also when some are broken. Whoever asks for a text earlier still
    /// gets it.
    static void Load();
    static bool Ready();
    static Event<> ready, changed;       // changed: another locale was chosen
    static const std::string& Locale();  // "fa"
    static std::vector<std::string> Locales();
    static void SetLocale(const std::string& locale);  // one that has no tables is refused and logged

    /// "table.key" or a key of any table; {0}, {1} take the arguments. A missing text shows its key, and is logged
    /// once.
    static std::string Get(std::string_view key, const std::vector<std::string>& arguments = {});
    static bool Has(std::string_view key);
    static std::string Fill(std::string text, const std::vector<std::string>& arguments);
};

}  // namespace engine
