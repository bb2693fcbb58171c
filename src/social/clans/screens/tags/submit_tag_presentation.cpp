/*
 * Runs the form for a new tag: the player picks a length, types the letters and submits them. The
 * chosen toggle sets the input's limit, and the dash display and the final length check both read
 * that limit. Submitting goes through SubmitTagBehindOverlay, which the popup for released tags
 * shares.
 */
#include "social/clans/screens/tags/submit_tag_presentation.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "social/clans/actions/tag_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/screen_flows.h"
#include "ui/util/number_text.h"
#include "ui/widgets/tab_selection_motion.h"

using namespace engine;

namespace social::clans {

void SubmitTagBehindOverlay(const std::string& tagName) {
    ShowOverlay();
    Actor<ClanTagSubmitter>().SubmitTag(tagName);
}

const TypeOf<SubmitTagCharacterDashVisualizer> SubmitTagCharacterDashVisualizer::type{
    "Features.Clan.SubmitTagCharacterDashVisualizer",
    {Field("inputField", &SubmitTagCharacterDashVisualizer::inputField),
     Field("dashDisplay", &SubmitTagCharacterDashVisualizer::dashDisplay)}};

void SubmitTagCharacterDashVisualizer::OnCreate() {
    inputField->changed.Add(this, [this](const std::string& text) {
        // Text that is already in capitals skips the rewrite, so a change reported by Set itself
        // would not lead to another one.
        if (const std::string tag = Upper(text); tag != text) {
            // The caret is saved and put back after Set, so typing in the middle of the tag goes
            // on in place. Giving the selection the same position leaves nothing selected.
            const std::size_t caret = inputField->caret;
            inputField->Set(tag);
            inputField->caret = inputField->selection = caret;
        }
        ForceUpdateDisplay();
    });
    // Draws the dashes of the empty input before the first key is pressed.
    ForceUpdateDisplay();
}

void SubmitTagCharacterDashVisualizer::ForceUpdateDisplay() {
    // With a limit of 3 and the text "A", two letters are missing and the display shows "A--". The
    // lower bound of 0 matters when the text is longer than the limit, as a negative count would
    // become a huge size in the cast.
    const int missing = std::max(0, inputField->limit - LetterCount(inputField->Text()));
    dashDisplay->SetText(inputField->Text() + std::string(std::size_t(missing), '-'));
}

const TypeOf<SubmitTagTogglePresentation> SubmitTagTogglePresentation::type{
    "Features.Clan.SubmitTagTogglePresentation", {Field("labels", &SubmitTagTogglePresentation::labels)}};

void SubmitTagTogglePresentation::Setup(const SubmitTagButtonPresentationDTO& length) {
    for (const auto& label : labels)
        label->SetKey("clans.tag.letters", {ui::NumberText(length.characterLimit)});
}

void SubmitTagTogglePresentation::RefreshVisualState(bool isSelected) {
    ui::TabSelectionMotion::Show(this, isSelected, ui::TabGrowth::FromCentre);
}

const TypeOf<SubmitTagTogglePresenter> SubmitTagTogglePresenter::type{
    "Features.Clan.SubmitTagTogglePresenter",
    {Field("submitTagToggleGroup", &SubmitTagTogglePresenter::submitTagToggleGroup),
     Field("targetInputField", &SubmitTagTogglePresenter::targetInputField),
     Field("dashVisualizer", &SubmitTagTogglePresenter::dashVisualizer),
     Field("submitTagButtonPresentation", &SubmitTagTogglePresenter::submitTagButtonPresentation)}};

void SubmitTagTogglePresenter::Setup(const SubmitTagData& submitTagData) {
    // Costs of other kinds are skipped, so the data may list prices that are not for tag lengths.
    // Of the kinds that pass, twoLetters gives 2 and the rest give 3.
    for (const Cost& cost : submitTagData.costs)
        if (SubmitTagCost.Has(cost.kind)) AddToggle({cost.kind == SubmitTagCost.twoLetters ? 2 : 3, cost});
}

void SubmitTagTogglePresenter::AddToggle(const SubmitTagButtonPresentationDTO& length) {
    constexpr int kFirstChoice = 3;
    auto& presentation = Templates::Build<SubmitTagTogglePresentation>(submitTagToggleGroup->GetNode());
    presentation.Setup(length);
    presentation.RefreshVisualState(false);
    presentation.Choice().group = submitTagToggleGroup;
    // The length is copied into the handler, because the argument is a temporary of Setup's loop.
    // A toggle that goes off only redraws itself; the one that goes on applies its length.
    presentation.Choice().changed.Add(this, [this, &presentation, length](bool isOn) {
        presentation.RefreshVisualState(isOn);
        if (isOn) Choose(length);
    });
    // Comes last, so that the handler is in place and applies limit and price for the first
    // choice.
    if (length.characterLimit == kFirstChoice) presentation.Choice().Set(true);
}

void SubmitTagTogglePresenter::Choose(const SubmitTagButtonPresentationDTO& length) {
    const auto limit = std::size_t(length.characterLimit);
    // The new limit is set before the text is cut: going from 3 to 2 turns "ABC" into "AB".
    targetInputField->limit = length.characterLimit;
    targetInputField->Set(targetInputField->Text().substr(0, limit));  // the input takes only ASCII
    submitTagButtonPresentation->ShowPrice(length.cost);
    // Needed even when the text stays the same: "A" has to change from "A--" to "A-" with the
    // limit.
    dashVisualizer->ForceUpdateDisplay();
}

const TypeOf<SubmitTagPresentation> SubmitTagPresentation::type{
    "Features.Clan.SubmitTagPresentation",
    {Field("tagInputField", &SubmitTagPresentation::tagInputField),
     Field("submitTagTogglePresenter", &SubmitTagPresentation::submitTagTogglePresenter),
     Operation("SubmitTag", &SubmitTagPresentation::SubmitTag),
     Operation("OnClickInfo", &SubmitTagPresentation::OnClickInfo)}};

// The tag must fill the limit exactly, so "AB" is refused while three letters are chosen, though
// two-letter tags may be on sale.
void SubmitTagPresentation::SubmitTag() {
    if (LetterCount(tagInputField->Text()) == tagInputField->limit)
        SubmitTagBehindOverlay(tagInputField->Text());
    else
        ClanMessages().Present(FailureKind::IncorrectTagCharacterCountError);
}

void SubmitTagPresentation::OnClickInfo() { OpenGuide(UIData<SubmitTagUIDataContainer>().GetUIData()); }

}  // namespace social::clans
