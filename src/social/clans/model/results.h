#pragma once
#include "social/clans/model/records.h"

// How clan actions and requests end.
namespace social::clans {

enum class SucceedKind {
    ClanCreationSucceed,
    JoinedToClanSucceed,
    JoinRequestSentSucceeded,
    ClanLeaveSucceed,
    KickMemberSucceed,
    OwnerTransferSucceed,
    ClanDisbandSucceed,
    SubmitTagSucceed,
    TagExtensionSucceed,
    TagRenewSucceed,
    TagRelinquishSucceed,
};
struct SucceedExtendTagData {
    TagState tagState = TagState::NoneTag;  // before the extension
};
struct ClanActionSucceedResult {
    SucceedKind kind{};
    std::string tagName{};             // of a SubmitTagSucceed, as the player typed it
    SucceedExtendTagData extension{};  // of a TagExtensionSucceed
};

enum class FailureKind {
    RequesterFailureError,
    NotEnoughCreditError,
    PlayerPermissionDeniedError,
    ClanIsClosedToJoinError,
    ClanIsFullError,
    AlreadyHasClanError,
    OtherUserAlreadyHasClanError,
    LastMemberInClanError,
    LeaderLeaveError,
    ClanNameIsEmptyError,
    AlreadyHasTagError,
    TagExtensionExceededError,
    IncorrectTagCharacterCountError,
    TagIDIsEmptyError,
};
/// Without arguments it is the failure that has no known cause.
struct ClanActionFailureResult {
    static constexpr const char* kConnectionError = "خطا در ارتباط با سرور";
    FailureKind kind = FailureKind::RequesterFailureError;
    std::string errorMessage = kConnectionError;  // what a RequesterFailureError shows
};

/// The data of a request that succeeded, or why it failed.
template <class Data = std::monostate> struct RequesterResult {
    std::optional<Data> responseData{};
    ClanActionFailureResult failure{};
    bool isLate = false;  // the player was let go meanwhile
    bool IsSucceed() const { return responseData.has_value(); }
};

}  // namespace social::clans
