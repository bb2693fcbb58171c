/*
 * Declares the invitation popup and the two views nested in it. The popup builds a row for each
 * invitation, and a row builds a view for each reward; each Setup copies what it needs from the
 * data it is given.
 */
#pragma once
#include "engine/view/graphics.h"
#include "social/referral/referral_manager.h"
#include "ui/lists/list_view.h"
#include "ui/popups/base_popup.h"

namespace social {

class ReferralReward final : public engine::Component {
public:
    static const engine::TypeOf<ReferralReward> type;

    void Setup(const ReferralRewardDataStructure& reward);

private:
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::Label> rewardAmount;
};

/// One invitation: who has joined for it, or which one it is; and its rewards.
class ReferralRowItem final : public engine::Component {
public:
    static const engine::TypeOf<ReferralRowItem> type;

    void Setup(const ReferralRowItemDataStructure& row);

private:
    // Only one of `done` and `undone` is active at a time.
    engine::Ref<engine::Node> done, undone, rewardsParent;
    engine::Ref<engine::Image> avatarImage;
    engine::Ref<engine::Label> avatarName, description, placement;
};

class Popup_Referral final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_Referral> type;

    static void Open();

private:
    // Runs once on opening and again for each retry.
    engine::Task<> Setup();
    void FitHeader();
    void OnInviteButtonClick();
    void OnHintButtonClick();

    engine::Ref<engine::Node> header;
    engine::Ref<ui::ListView> list;
};

}  // namespace social
