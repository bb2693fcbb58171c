#include "rewards/giftcode/popup_gift_code.h"

#include "net/http/send_once.h"
#include "rewards/result/late_claim.h"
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

/// Goes on after the popup has closed.
Task<net::RawReply> Redeem(std::string code) {
    const ui::Loading loading("");
    const auto redeemed = co_await net::RepeatUntilKnown(GiftCodeRequest(code), "code_already_used");
    if (!ToldLateClaim(redeemed)) RefreshWalletAndHud().Forget();
    if (redeemed) foundation::Raise(foundation::UserProfileWasUpdated());
    co_return redeemed;
}

}  // namespace

void Popup_GiftCode::OnCreate() {
    BasePopup::OnCreate();
    inputGiftCode->submitted.Add(this, [this](const std::string&) { OnSubmitButtonPressed(); });
}

void Popup_GiftCode::OnSubmitButtonPressed() {
    const std::string& code = inputGiftCode->Text();
    if (code.find_first_not_of(' ') != code.npos) Submit(code).Forget();
}

Task<> Popup_GiftCode::Submit(std::string code) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    errorText->SetText("");
    const net::RawReply redeemed = co_await Redeem(code);
    if (redeemed.isLate) {
        // The player has heard of it by a toast, and may be writing the next code.
        if (redeemed.success && inputGiftCode->Text() == code) Close({}, kCloseDelay);
        co_return;
    }
    if (!redeemed.success) co_return errorText->SetKey(TextKeyOfRefusal(redeemed.code));
    Close({}, kCloseDelay);
    ui::Popup_Message::Show({.Title = PopupTexts::title_GiftCode,
                             .Content = PopupTexts::message_GiftCode,
                             .Kind = ui::DialogKind::GoodNews});
}

}  // namespace rewards
