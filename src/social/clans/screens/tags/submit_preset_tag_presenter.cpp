/*
 * Shows a chosen released tag with its price, and submits it from the popup's button. Setup keeps
 * the name and asks for the submit data; PropagateData then finds the cost for the length of that
 * name and fills the popup.
 */
#include "social/clans/screens/tags/submit_preset_tag_presenter.h"

#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/tags/submit_tag_presentation.h"
#include "ui/popups/base_popup.h"

using namespace engine;

namespace social::clans {

/// Shows a released tag with its price before it is bought.
class Popup_ClanSubmitPresetTag final : public ui::BasePopup {
public:
    static const TypeOf<Popup_ClanSubmitPresetTag> type;
    void Setup(const std::string& tagName, const std::optional<Cost>& cost) {
        tagText->SetText(tagName);
        // The lambda copies the name, because the button is pressed after this call has returned
        // and the reference may be gone. The cost is optional, so the button is also presented
        // when no price was found.
        submitTagButton->Present(cost, "clans.tag.submit", {this, [tagName] { SubmitTagBehindOverlay(tagName); }});
    }

private:
    Ref<Label> tagText;
    Ref<SubmitTagButtonPresentation> submitTagButton;
};
const TypeOf<Popup_ClanSubmitPresetTag> Popup_ClanSubmitPresetTag::type{
    "Features.Clan.Popup_ClanSubmitPresetTag",
    {Base<ui::BasePopup>(), Field("tagText", &Popup_ClanSubmitPresetTag::tagText),
     Field("submitTagButton", &Popup_ClanSubmitPresetTag::submitTagButton)}};

const TypeOf<SubmitPresetTagPresenter> SubmitPresetTagPresenter::type{"Features.Clan.SubmitPresetTagPresenter", {}};

void SubmitPresetTagPresenter::OnCreate() {
    Propagator<ClanSubmitReleasedTagDataPropagator>().Register(this, &SubmitPresetTagPresenter::PropagateData);
}

void SubmitPresetTagPresenter::Setup(const std::string& tagName) {
    // Stored before the setuper is called, since PropagateData reads it and may run within that
    // call.
    tagName_ = tagName;
    Setuper<ClanSubmitReleasedTagClanDataSetupper>().Setup();
}

void SubmitPresetTagPresenter::PropagateData(const SubmitTagData& data) {
    // The price depends on the number of letters alone: "ABC" is looked up as a tag of three
    // letters.
    const auto cost = FindCost(data.costs, SubmitTagCost.ForLetters(LetterCount(tagName_)));
    if (auto* popup = OpenOfClan<Popup_ClanSubmitPresetTag>()) popup->Setup(tagName_, cost);
}

}  // namespace social::clans
