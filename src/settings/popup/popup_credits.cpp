#include "settings/popup/popup_credits.h"

#include "foundation/services/configuration_manager.h"

using namespace engine;

namespace settings {

const TypeOf<Popup_Credits> Popup_Credits::type{
    "Features.Settings.Popup_Credits", {Base<ui::BasePopup>(), Field("detailText", &Popup_Credits::detailText)}};

Popup_Credits& Popup_Credits::Setup() {
    const Json credits = foundation::ConfigurationFile("credits");
    std::string text;
    for (auto& [title, participants] : credits.Members()) {
        text += "<color=#6BF0B6>" + title + "</color>\n";
        for (auto& name : participants.Items())
            text += name.String() + "\n";
        text += "\n";
    }
    detailText->SetText(text);
    return *this;
}

}  // namespace settings
