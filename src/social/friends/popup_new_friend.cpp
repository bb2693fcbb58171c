/*
 * Sends a friend request or a group invitation to a typed ID or mobile number, and holds the popup
 * and the buttons around that form. A tap, or a submit in the single field, runs Send: it reads
 * and checks the recipient, counts the request and awaits the answer with sending_ set, which
 * turns away a second tap. An error is shown in errorText, while a success swaps the form for the
 * message. RequestType chooses between the friend request and the sendInvitation callback, so it
 * must be set beforehand.
 */
#include "social/friends/popup_new_friend.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/sounds.h"
#include "net/http/send_once.h"
#include "social/api/social_server_manager.h"
#include "ui/loading/loading_overlay.h"
#include "ui/rtl/input_checks.h"
#include "ui/util/pattern.h"

using namespace engine;
using ui::InputFieldChecker;

namespace social {
namespace {

Task<std::string> SendFriendRequestTo(FriendAddress to) {
    const auto result = co_await SocialServerManager::Get().AddFriend(to);
    if (result.isLate) throw Cancelled();  // a toast tells it, and the form may hold another name by now
    co_return result.error;
}

}  // namespace

void CountFriendRequest(const std::string& source) {
    foundation::Raise(analytics::SocialAddFriend(source));
    foundation::Raise(analytics::SocialAddFriend("Total"));
}

using SendButton = SendSocialRequestBtn;

// The inputs are optional because a form has either recipientInput or the pair idInput and
// telNoInput. ReadRecipient uses the pair without a check when recipientInput is missing.
const TypeOf<SendSocialRequestBtn> SendSocialRequestBtn::type{
    "Features.Social.SendSocialRequestBtn",
    {Field("RequestType", &SendButton::RequestType), Optional("recipientInput", &SendButton::recipientInput),
     Optional("idInput", &SendButton::idInput), Optional("telNoInput", &SendButton::telNoInput),
     Field("errorText", &SendButton::errorText), Field("form", &SendButton::form),
     Field("message", &SendButton::message), Operation("Execute", &SendButton::Execute)}};

std::optional<FriendAddress> SendSocialRequestBtn::TryParseRecipient(const std::string& value) {
    std::string text = ui::ArabicToEnglishConvertor::NumFa2En(Trimmed(value));
    if (InputFieldChecker::IsPhoneNumberValid(text)) {
        std::erase(text, ' ');
        return FriendAddress{.mobileNumber = text};
    }
    // The prefix matches in any case and is written anew, while the rest keeps its case:
    // "zuv-Ab12" gives "ZUV-Ab12".
    if (const auto id = ui::Pattern("(?i)^ZUV-([A-Za-z0-9]+)$").Find(text))
        return FriendAddress{.zolvaneId = "ZUV-" + (*id)[1]};
    return std::nullopt;
}

FriendAddress SendSocialRequestBtn::ReadTwoFields(const std::string& id, const std::string& mobileNumber) {
    const bool isAllPersian = ui::Pattern("^[۰-۹]+$").Find(mobileNumber).has_value();
    return {.zolvaneId = id,
            .mobileNumber = isAllPersian ? ui::ArabicToEnglishConvertor::NumFa2En(mobileNumber) : mobileNumber};
}

std::string SendSocialRequestBtn::FindProblem(const FriendAddress& to) {
    const std::string& number = to.mobileNumber;
    const std::string& id = to.zolvaneId;
    if (number.empty() && id.empty()) return "friends.add.no_number";
    // The tests for empty keep a field that was left blank from matching a stored number or ID
    // that is empty too.
    const bool isOwnNumber = !number.empty() && number == foundation::Data<foundation::MobileNumber>();
    const bool isOwnId = !id.empty() && EqualsIgnoringCase(Trimmed(id), foundation::Data<foundation::ZolvaneID>());
    if (isOwnNumber || isOwnId) return "friends.add.own";
    // One valid address is enough, even beside a bad one. If neither is valid, the ID is blamed
    // whenever one was typed, and the number only when the ID is empty.
    if (InputFieldChecker::IsPhoneNumberValid(number) || InputFieldChecker::IsZolvaneIdValid(id)) return "";
    return id.empty() ? "friends.add.bad_number" : "friends.add.bad_id";
}

void SendSocialRequestBtn::OnCreate() {
    if (recipientInput) recipientInput->submitted.Add(this, [this](std::string) { Execute(); });
}

std::optional<FriendAddress> SendSocialRequestBtn::ReadRecipient() {
    const std::optional<FriendAddress> to =
        recipientInput ? TryParseRecipient(recipientInput->Text()) : ReadTwoFields(idInput->Text(), telNoInput->Text());
    // ReadTwoFields gives a value for any input, so `to` can be empty only when recipientInput
    // exists. That makes its use in the later branches possible.
    const std::string problem = to                                ? FindProblem(*to)
                                : IsBlank(recipientInput->Text()) ? "friends.add.empty"
                                                                  : "friends.add.invalid";
    if (problem.empty()) return to;
    ShowInputError(*errorText, Texts::Get(problem));
    return std::nullopt;
}

Task<> SendSocialRequestBtn::Send() {
    using enum ui::Identifiers::SendSocialRequest;
    if (RequestType == Null) throw std::logic_error("Request Type not set");
    if (sending_) co_return net::OpenCall::RemindPlayer();
    errorText->SetText("");
    std::optional<FriendAddress> to = ReadRecipient();
    if (!to) co_return;
    const bool isByNumber = InputFieldChecker::IsPhoneNumberValid(to->mobileNumber);
    // Counted before the request goes out, so one that the server refuses counts as well, but one
    // that fails the checks above doesn't.
    CountFriendRequest(isByNumber ? "ByPhoneNumber" : "ByZolvaneID");
    // An invitation keeps one address: a valid number drops the ID, otherwise the number is
    // dropped. A friend request keeps both.
    if (RequestType == SendAddMemberRequest) (isByNumber ? to->zolvaneId : to->mobileNumber).clear();

    const ui::Loading loading(Texts::Get("busy.sending"));
    sending_ = true;
    const auto sent = RequestType == SendFirendRequest ? SendFriendRequestTo(*to) : sendInvitation(*to);
    // Waits for the end without taking the result yet. Taking it can throw, as when
    // SendFriendRequestTo gives up on a late answer, and sending_ must be false by then or the
    // button would stay locked.
    co_await sent.Finished();
    sending_ = false;
    const std::string error = co_await sent;
    if (!error.empty()) co_return ShowInputError(*errorText, error);
    form->SetActive(false);
    message->SetActive(true);
}

const TypeOf<NewFriendTooltipBtn> NewFriendTooltipBtn::type{
    "Features.Social.NewFriendTooltipBtn",
    {Field("tooltip", &NewFriendTooltipBtn::tooltip), Operation("Execute", &NewFriendTooltipBtn::Execute)}};

// The state is read once, before the switch, so the sound and the new visibility agree.
void NewFriendTooltipBtn::Execute() {
    const bool show = !tooltip->ActiveSelf();
    foundation::PlaySound(show ? foundation::SoundType::OpenPopup : foundation::SoundType::ClosePopup);
    tooltip->SetActive(show);
}

const TypeOf<Popup_NewFriend> Popup_NewFriend::type{"Features.Social.Popup_NewFriend",
                                                    {Base<SocialBasePopup>(), Field("ownId", &Popup_NewFriend::ownId)}};

void Popup_NewFriend::OnCreate() {
    SocialBasePopup::OnCreate();
    ownId->SetText(foundation::Data<foundation::ZolvaneID>());
}

const TypeOf<NewFriendBtn> NewFriendBtn::type{"Features.Social.NewFriendBtn",
                                              {Operation("Execute", &NewFriendBtn::Execute)}};

void NewFriendBtn::Execute() { foundation::Popups().OpenPopup<Popup_NewFriend>(); }

}  // namespace social
