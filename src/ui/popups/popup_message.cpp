/*
 * Fills one popup template with a dialog's texts and buttons and, on request, a box of details and
 * a tick box. Show and Ask open the popup and run Setup, which hides both extras, so WithDetails
 * and WithOption have to come after Setup. Ask also wraps the two button actions, so that a press
 * gives the awaited answer before the caller's own action runs.
 */
#include "ui/popups/popup_message.h"

#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/settings/restriction_service.h"
#include "foundation/util/log.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;

namespace ui {

// Parts listed as Optional can be null, and the methods below test each of them before use; a new
// one needs the same.
const TypeOf<Popup_Message> Popup_Message::type{
    "Features.LayerThree.MessagePopUp.Popup_Message",
    {Base<DialogPopup>(), Optional("optionRoot", &Popup_Message::optionRoot),
     Optional("optionToggle", &Popup_Message::optionToggle), Optional("optionLabel", &Popup_Message::optionLabel),
     Optional("detailsRoot", &Popup_Message::detailsRoot), Optional("detailsHeader", &Popup_Message::detailsHeader),
     Optional("detailsText", &Popup_Message::detailsText), Optional("detailsScroll", &Popup_Message::detailsScroll),
     Optional("detailsBoxLayout", &Popup_Message::detailsBoxLayout),
     Field("detailsMaxHeight", &Popup_Message::detailsMaxHeight),
     Field("detailsVerticalPadding", &Popup_Message::detailsVerticalPadding),
     Field("confirmLocalizedString", &Popup_Message::confirmLocalizedString),
     Field("cancelLocalizedString", &Popup_Message::cancelLocalizedString)}};

namespace {

bool IsRestricted() {
    bool restricted = false;
    Guarded("restriction service", [&] {
        if (auto* service = foundation::ServiceLocator::TryFind<foundation::RestrictionService>())
            restricted = service->IsRestricted();
    });
    return restricted;
}

}  // namespace

// Turns a failed opening into an exception, so that Show and Ask can use the reference without a
// test.
Popup_Message& Popup_Message::Open() {
    if (auto* popup = foundation::Popups().OpenPopup<Popup_Message>()) return *popup;
    throw std::runtime_error("there is no message popup");
}

Task<bool> Popup_Message::Ask(DialogDto question) {
    auto& popup = Open();
    // The lambda owns a copy of the caller's action, because this assignment replaces the original
    // and `question` is gone once Ask returns.
    question.ConfirmButtonAction = {&popup, [&popup, action = question.ConfirmButtonAction] {
                                        popup.Give(true);
                                        action();
                                    }};
    question.CancelButtonAction = {&popup, [&popup, action = question.CancelButtonAction] {
                                       popup.Give(false);
                                       action();
                                   }};
    popup.Setup(question);
    return popup.Answer();
}

void Popup_Message::OnCreate() {
    DialogPopup::OnCreate();
    HideExtras();
}

void Popup_Message::HideExtras() {
    for (auto& part : {optionRoot, detailsRoot})
        if (part) part->SetActive(false);
}

Popup_Message& Popup_Message::Setup(const DialogDto& dialog) {
    HideExtras();
    if (backgroundButton) backgroundButton->interactable = true;
    Fill(dialog, Texts::Get(confirmLocalizedString), Texts::Get(cancelLocalizedString));
    return *this;
}

Popup_Message& Popup_Message::WithDetails(const std::string& header, const std::string& text) {
    // The chain goes on without the box, so a caller doesn't learn that the details were left out.
    if (!detailsRoot || engine::IsBlank(text) || IsRestricted()) return *this;
    detailsRoot->SetActive(true);
    if (detailsHeader) {
        detailsHeader->GetNode().SetActive(!engine::IsBlank(header));
        detailsHeader->SetText(header);
    }
    if (detailsText) {
        detailsText->SetText(text);
        if (detailsBoxLayout) {
            // The order counts: header and text have to be set and the box active before the
            // rebuild, and only the rebuilt width tells how the text wraps.
            Layout::Rebuild(GetNode());  // the text gets its width
            const double width = detailsText->GetNode().rect.Size().x;
            // A line break rules out one line even where the widest line would fit.
            const bool isOneLine = text.find('\n') == std::string::npos && detailsText->PreferredWidth() <= width;
            detailsText->style.align = isOneLine ? Align::Center : Align::Start;
            const double height = detailsText->PreferredHeight(width) + detailsVerticalPadding;
            // With the default sizes, a text 200 high gives a box of 232, and one 400 high gives
            // 340 instead of 432.
            detailsBoxLayout->preferred.y = std::min<double>(height, detailsMaxHeight);
        }
    }
    if (detailsScroll) detailsScroll->SetVertical(1);
    return *this;
}

Popup_Message& Popup_Message::WithOption(const std::string& label, bool ticked) {
    // The popup stays usable without the tick box, and OptionIsTicked then answers false.
    if (!optionRoot || !optionToggle) {
        foundation::LogWarning("[Popup_Message] This popup has no tick box, so the question was not put.");
        return *this;
    }
    optionRoot->SetActive(true);
    optionToggle->Set(ticked);
    if (optionLabel) optionLabel->SetText(label);
    return *this;
}

// A hidden tick box counts as not ticked, whatever its toggle still holds from before the last
// Setup.
bool Popup_Message::OptionIsTicked() const {
    return optionRoot && optionRoot->ActiveSelf() && optionToggle && optionToggle->On();
}

void AskToExitApp() {
    using PopupTexts = MessagePopupTitleAndContentContainer;
    // Cancel is the button that quits here, in line with `Leaves`; confirming has an empty action,
    // so the app goes on.
    Popup_Message::Show({.Title = PopupTexts::title_ExitApp,
                         .Content = PopupTexts::message_ExitApp,
                         .Kind = DialogKind::Leaving,
                         .Leaves = DialogAnswer::Cancel,
                         .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_ExitApp,
                         .CancelButtonTitle = PopupTexts::cancelButtonTitle_ExitApp,
                         .ConfirmButtonAction = [] {},
                         .CancelButtonAction = [] { App::Quit(); }});
}

}  // namespace ui
