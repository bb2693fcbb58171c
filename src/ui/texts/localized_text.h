#pragma once
#include "engine/device/texts.h"

namespace ui {

/// A text of the string tables, read anew in the player's language each time it is used as a text:
///
///     popup.Setup({.Title = GeneralStaticTexts::Gift});
struct LocalizedText {
    const char* group;  // "Global.General.Texts."
    const char* name;
    std::string Key() const { return std::string(group) + name; }
    operator std::string() const { return engine::Texts::Get(Key()); }
};

/// Words that many screens share.
struct GeneralStaticTexts {
    static constexpr const char* kGroup = "Global.General.Texts.";
    static constexpr LocalizedText Day{kGroup, "Day"}, Night{kGroup, "Night"}, And{kGroup, "And"},
        Second{kGroup, "Second"}, Minute{kGroup, "Minute"}, Hour{kGroup, "Hour"}, Confirm{kGroup, "Confirm"},
        Close{kGroup, "Close"}, RetryingConnection{kGroup, "RetryingConnection"}, Watch{kGroup, "Watch"},
        Gift{kGroup, "Gift"}, ReadyCount{kGroup, "ReadyCount"};
};

}  // namespace ui
