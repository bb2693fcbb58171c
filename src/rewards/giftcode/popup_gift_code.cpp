#include "rewards/giftcode/popup_gift_code.h"

#include "rewards/result/wallet_refresh.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

using namespace engine;

namespace rewards {

const TypeOf<Popup_GiftCode> Popup_GiftCode::type{
    "Features.LayerTwo.GiftCode.Popup_GiftCode",
    {Base<BasePopup>(), Field("inputGiftCode", &Popup_GiftCode::inputGiftCode),
     Field("errorText", &Popup_GiftCode::errorText),
     Operation("OnSubmitButtonPressed", &Popup_GiftCode::OnSubmitButtonPressed)}};

namespace {

struct GiftCodeRequest : net::Request<> {
    explicit GiftCodeRequest(const std::string& giftCode)
        : Request(POST, "/api/player/gift-code/", {{"code", giftCode}}) {}
};

const char* TextKeyOfRefusal(const std::string& code) {
    if (code == "code_already_used") return "prizes.gift_code.CodeHasBeenUsedBefore";
    if (code == "gift_code_not_found") return "prizes.gift_code.CodeIsInvalid";
    return "prizes.gift_code.failed";
}

}  // namespace

void Popup_GiftCode::OnCreate() {
    BasePopup::OnCreate();
    inputGiftCode->submitted.Add(this, [this](const std::string&) { OnSubmitButtonPressed(); });
}

void Popup_GiftCode::OnSubmitButtonPressed() {
    const std::string& code = inputGiftCode->Text();
    if (!isSubmitting_ && code.find_first_not_of(' ') != code.npos) Submit(code).Forget();
}

Task<> Popup_GiftCode::Submit(std::string code) {
    isSubmitting_ = true;
    errorText->SetText("");
    {
        ui::Loading loading("");
        const auto response = co_await GiftCodeRequest(code).Send();
        RefreshWalletAndHud().Forget();  // also after a failure: a lost answer may hide the reward
        if (!response) {
            errorText->SetKey(TextKeyOfRefusal(response.code));
            isSubmitting_ = false;
            co_return;
        }
    }
    foundation::Raise(foundation::UserProfileWasUpdated(), this);
    Close({}, kCloseDelay);
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    ui::Popup_Message::Show({.Title = PopupTexts::title_GiftCode,
                             .Content = PopupTexts::message_GiftCode,
                             .Kind = ui::DialogKind::GoodNews});
}

}  // namespace rewards
