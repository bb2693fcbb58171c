#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "social/clans/model/records.h"
#include "ui/lists/pooled_list.h"

namespace social::clans {

class ClanDetailMemberUserPresenter;

/// Template `Clan_Detail`, for the player's clan and for any other: the profile block, the members and one button.
class ClanDetailPresentation final : public engine::Component {
public:
    static const engine::TypeOf<ClanDetailPresentation> type;

    engine::Ref<engine::Node> profile;  // for PresentClan
    engine::Ref<engine::Button> membershipButton;

    /// A leader gets options on the rows of the others.
    void ShowMembers(const std::optional<ClanMembersData>& members, ClanRole visitorRole);

private:
    engine::Task<> BuildRowsSoon();

    engine::Ref<engine::Node> membersContainer;
    engine::Ref<engine::Label> membersCount;
    engine::Own<ui::PooledList<ClanDetailMemberUserPresenter, MemberData>> rows_;
    std::vector<MemberData> members_;
    ClanRole visitorRole_ = ClanRole::NoneRole;
};
using MyClanDetailPresentation = ClanDetailPresentation;
using OtherClanDetailPresentation = ClanDetailPresentation;

/// The leader's options for a member. It closes by itself.
class ClanMemberOptionBubblePresentation final : public engine::Component {
public:
    static const engine::TypeOf<ClanMemberOptionBubblePresentation> type;
    /// Closes it at once.
    void Setup();

private:
    void Open();

    engine::Ref<engine::Node> bubbleContainer;
    double animationDuration = 0.2;
    double bubbleViewDuration = 20;
};

class ClanDetailMemberUserPresenter final : public engine::Component {
public:
    static const engine::TypeOf<ClanDetailMemberUserPresenter> type;
    void Setup(const MemberData& member, ClanRole visitorRole);
    void OnEnable() override { RefreshPresence(); }

private:
    void RefreshPresence();
    void OpenProfile();
    void AskToTransferOwnership();
    void AskToKick();
    std::string MemberName() const;

    engine::Ref<ClanMemberOptionBubblePresentation> memberOptionBubblePresentation;
    engine::Ref<engine::Label> memberType;
    engine::Ref<engine::Panel> presenceDot;
    MemberData member_;
};

}  // namespace social::clans
