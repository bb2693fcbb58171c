/*
 * Fills the clan detail template with the member count and a pooled list of member rows, each with
 * its user, role, presence and the leader's options. ShowMembers stores its data first;
 * BuildRowsSoon makes the list some frames later, and further calls reuse it. A confirmed transfer
 * or kick covers the screen and hands over to an actor, and ClanKickMemberPresenter finishes the
 * kick.
 */
#include "social/clans/screens/detail/clan_detail_presentation.h"

#include "account/lookup/show_profile_requested.h"
#include "account/user/user_presenters.h"
#include "chat/views/chat_view_helpers.h"
#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "engine/motion/tween.h"
#include "social/clans/actions/membership_actors.h"
#include "social/clans/chat/chat_feature_bootstrap.h"
#include "social/clans/screens/common/screen_flows.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social::clans {

struct ClanRoleConfigRepository {
    static std::string GetRoleName(ClanRole role) { return Texts::Get("clans.role." + EnumName(role)); }
};

const TypeOf<ClanDetailPresentation> ClanDetailPresentation::type{
    "Features.Clan.ClanDetailPresentation",
    {Field("profile", &ClanDetailPresentation::profile),
     Field("membershipButton", &ClanDetailPresentation::membershipButton),
     Field("membersContainer", &ClanDetailPresentation::membersContainer),
     Field("membersCount", &ClanDetailPresentation::membersCount)}};

void ClanDetailPresentation::ShowMembers(const std::optional<ClanMembersData>& members, ClanRole visitorRole) {
    const ClanMembersData shown = members.value_or(ClanMembersData());
    // Stored before the rows are shown, because each row reads the role when it is bound, not when
    // the list is made.
    visitorRole_ = visitorRole;
    members_ = shown.members;
    // Calls that come before the list exists each start a BuildRowsSoon, but they all write to the
    // same members_, so the latest data is what gets shown.
    if (rows_)
        rows_->Show(members_);
    else
        BuildRowsSoon().Forget();
    // From right to left, this reads "6 / 20".
    const std::string count =
        ui::NumberText(shown.maxMembersCapacity) + " / " + ui::NumberText(std::ssize(shown.members));
    // Blank means that the members aren't known. A loaded clan without members shows a 0 instead.
    membersCount->SetText(members ? count : "");
}

// The popup's first visible frame takes the longest. The rows are built after it, while the popup fades in.
Task<> ClanDetailPresentation::BuildRowsSoon() {
    const Ref<CanvasGroup> popupFade = GetNode().FindAbove<CanvasGroup>();
    // At least one frame passes in any case. With no CanvasGroup above, the loop ends there;
    // otherwise it goes on while the alpha is exactly 0.
    do
        co_await NextFrame();
    while (popupFade && popupFade->alpha == 0);
    // The loop ends in the frame in which the fade has begun, so one more wait keeps the rows out
    // of that first visible frame.
    co_await NextFrame();
    // Another run of this task may have built the list during the waits. Without this check, a
    // second list would replace it on the same container.
    if (rows_) co_return;
    const auto bind = [this](ClanDetailMemberUserPresenter& row, const MemberData& member, int, Lifetime&) {
        row.Setup(member, visitorRole_);
    };
    rows_ = ui::MakePooledList<ClanDetailMemberUserPresenter, MemberData>(*membersContainer,
                                                                          {"Clan_Member_Row", {this, bind}});
    // Takes the members as they are now, which may be newer than those at the start of the task.
    rows_->Show(members_);
}

using OptionBubble = ClanMemberOptionBubblePresentation;

const TypeOf<ClanMemberOptionBubblePresentation> ClanMemberOptionBubblePresentation::type{
    "Features.Clan.ClanMemberOptionBubblePresentation",
    {Field("bubbleContainer", &OptionBubble::bubbleContainer),
     Field("animationDuration", &OptionBubble::animationDuration),
     Field("bubbleViewDuration", &OptionBubble::bubbleViewDuration), Operation("Open", &OptionBubble::Open)}};

void ClanMemberOptionBubblePresentation::Setup() {
    // A sequence that is still running would go on scaling the bubble, and its last step would
    // hide one that has been opened since.
    Tween::Kill(*this);
    bubbleContainer->SetActive(false);
}

void ClanMemberOptionBubblePresentation::Open() {
    // The bubble stays active until the last step of its sequence, so opening is also ignored
    // while it shrinks.
    if (bubbleContainer->ActiveSelf()) return;
    bubbleContainer->rect.scale = {0, 0};
    bubbleContainer->SetActive(true);
    // With the default durations it is gone after 0.2 + 20 + 0.2 = 20.4.
    Sequence(*this)
        .Append(Tween::Scale(*bubbleContainer, {1, 1}, animationDuration).SetEase(Ease::OutBack))
        .AppendWait(bubbleViewDuration)
        .Append(Tween::Scale(*bubbleContainer, {0, 0}, animationDuration).SetEase(Ease::InBack))
        .Call(this, [this] { bubbleContainer->SetActive(false); });
}

using MemberRow = ClanDetailMemberUserPresenter;

const TypeOf<ClanDetailMemberUserPresenter> ClanDetailMemberUserPresenter::type{
    "Features.Clan.ClanDetailMemberUserPresenter",
    {Field("memberOptionBubblePresentation", &MemberRow::memberOptionBubblePresentation),
     Field("memberType", &MemberRow::memberType), Field("presenceDot", &MemberRow::presenceDot),
     Operation("OpenProfile", &MemberRow::OpenProfile),
     Operation("AskToTransferOwnership", &MemberRow::AskToTransferOwnership),
     Operation("AskToKick", &MemberRow::AskToKick)}};

void ClanDetailMemberUserPresenter::Setup(const MemberData& member, ClanRole visitorRole) {
    // The exchange stores the new member and returns the old one, which tells an update of the
    // same member from a pooled row that is handed to another.
    const bool isRefreshed = std::exchange(member_, member).memberId == member.memberId;
    const bool hasOptions = visitorRole == ClanRole::Leader && member.clanRole != ClanRole::Leader;
    // An open bubble survives an update of the same member, but must not stay open over somebody
    // else's row.
    if (!isRefreshed) memberOptionBubblePresentation->Setup();
    memberOptionBubblePresentation->GetNode().SetActive(hasOptions);
    account::UserPresenterBuilder::BuildPresentersForUserAttributes(GetNode(), member.userModel);
    memberType->SetText(ClanRoleConfigRepository::GetRoleName(member.clanRole));
    RefreshPresence();
}

// Runs on enabling, in Setup and on each change of the presence source, so it has to bear
// repetition.
void ClanDetailMemberUserPresenter::RefreshPresence() {
    chat::ChatPresenceSource* presence = ChatFeatureBootstrap::ActivePresence();
    chat::ClanPresenceDot::Apply(*presenceDot, presence ? presence->IsOnline(member_.userModel.id) : std::nullopt);
    // A disabled row doesn't subscribe; OnEnable comes back here and does it then.
    if (!presence || !Enabled()) return;
    // Removing first keeps one subscription per row, however often this method runs.
    presence->Changed.Remove(&WhileEnabled());
    presence->Changed.Add(&WhileEnabled(), [this] { RefreshPresence(); });
}

void ClanDetailMemberUserPresenter::OpenProfile() {
    foundation::Raise(account::ShowProfileRequested(member_.userModel.id), this);
}

void ClanDetailMemberUserPresenter::AskToTransferOwnership() {
    // Copies the id, since the row may show another member by the time the question is answered.
    const auto transfer = [memberId = member_.memberId] {
        ShowOverlay();
        Actor<ClanOwnershipTransferor>().TransferOwnership(memberId);
    };
    Confirm({.Title = Texts::Get("clans.warning"),
             .Content = Texts::Get("clans.member.transfer_question", {MemberName()}),
             .Leaves = ui::DialogAnswer::Confirm,
             .ConfirmButtonAction = {this, transfer}});
}

void ClanDetailMemberUserPresenter::AskToKick() {
    // Copies the member for the same reason; the kicker also needs the user and the role.
    const auto kick = [member = member_] {
        ShowOverlay();
        Actor<ClanMemberKicker>().KickMember({member.memberId, member.userModel, member.clanRole});
    };
    Confirm({.Title = Texts::Get("clans.warning"),
             .Content = Texts::Get("clans.member.kick_question", {MemberName()}),
             .Kind = ui::DialogKind::Leaving,
             .ConfirmButtonAction = {this, kick}});
}

std::string ClanDetailMemberUserPresenter::MemberName() const {
    // A user without a profile leaves the name in the question empty.
    return member_.userModel.profile ? member_.userModel.profile->name : "";
}

}  // namespace social::clans
