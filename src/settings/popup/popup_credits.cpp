/*
 * Builds the credits from the credits configuration as one text for one label: each group gives a
 * coloured title line, a line for each participant and an empty line.
 */
#include "settings/popup/popup_credits.h"

#include "foundation/services/configuration_manager.h"

using namespace engine;

namespace settings {

const TypeOf<Popup_Credits> Popup_Credits::type{
    "Features.Settings.Popup_Credits", {Base<ui::BasePopup>(), Field("detailText", &Popup_Credits::detailText)}};

namespace {

struct CreditsData {
    std::string title;
    std::vector<std::string> participants;
    FIELDS(title, participants)
};

/// configuration/credits.json
struct CreditsConfig {
    std::vector<CreditsData> aboutData;
    FIELDS(aboutData)
};

}  // namespace

Popup_Credits& Popup_Credits::Setup() {
    const auto credits = FromJson<CreditsConfig>(foundation::ConfigurationFile("credits"));
    std::string text;
    // The binding follows the order of the members in CreditsData, so a member added or moved
    // there must be matched here.
    for (auto& [title, participants] : credits.aboutData) {
        text += "<color=#6BF0B6>" + title + "</color>\n";
        for (auto& name : participants)
            text += name + "\n";
        text += "\n";
    }
    detailText->SetText(text);
    return *this;
}

}  // namespace settings
