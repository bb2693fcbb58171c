#pragma once
#include "engine/view/text_input.h"
#include "social/friends/add_friend_requester_service.h"
#include "social/popups/social_base_popup.h"
#include "ui/facades/identifiers.h"

namespace social {

/// Raises the two counted events of a friend request: its source, such as "ByProfile", and the total.
void CountFriendRequest(const std::string& source);

/// Sends a request to the player whose ID or mobile number was typed: into one field, or into one of two.
class SendSocialRequestBtn final : public engine::Component {
public:
    static const engine::TypeOf<SendSocialRequestBtn> type;

    /// Reads the single field: a mobile number with digits of any script, or "ZUV-" and letters and digits.
    static std::optional<FriendAddress> TryParseRecipient(const std::string& value);
    /// Reads the two fields. Only a number that is all Persian digits is converted.
    static FriendAddress ReadTwoFields(const std::string& id, const std::string& mobileNumber);
    /// The key of the text that says why nothing can be sent there; empty when it can.
    static std::string FindProblem(const FriendAddress& to);

    /// Sends a group's invitation, and gives the error to show; empty after a success. The group's popup sets it.
    engine::Callback<engine::Task<std::string>(FriendAddress)> sendInvitation;

    void Execute() { Send().Forget(); }
    void OnCreate() override;

private:
    engine::Task<> Send();
    std::optional<FriendAddress> ReadRecipient();

    ui::Identifiers::SendSocialRequest RequestType = {};
    engine::Ref<engine::TextInput> recipientInput, idInput, telNoInput;
    engine::Ref<engine::Label> errorText;
    engine::Ref<engine::Node> form, message;  // the message takes the form's place after a success
    bool sending_ = false;
};

/// Shows and hides a help text.
class NewFriendTooltipBtn final : public engine::Component {
public:
    static const engine::TypeOf<NewFriendTooltipBtn> type;

    void Execute();

private:
    engine::Ref<engine::Node> tooltip;
};

class Popup_NewFriend final : public SocialBasePopup {
public:
    static const engine::TypeOf<Popup_NewFriend> type;

    void OnCreate() override;

private:
    engine::Ref<engine::Label> ownId;
};

class NewFriendBtn final : public engine::Component {
public:
    static const engine::TypeOf<NewFriendBtn> type;

    void Execute();
};

}  // namespace social
