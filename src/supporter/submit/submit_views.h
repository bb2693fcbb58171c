#pragma once
#include "engine/motion/tween.h"
#include "engine/view/toggle.h"
#include "supporter/banner/support_banner_vorn_view.h"
#include "ui/popups/base_popup.h"
#include "ui/rtl/rtl_input_field.h"

namespace supporter {

/// One sign for the relation to a mentioned player.
class RelationIconToggleVornView final : public engine::Component {
public:
    static const engine::TypeOf<RelationIconToggleVornView> type;
    /// It can be chosen before its icon is there.
    void Setup(const std::string& relationId, engine::ToggleGroup& group);
    const std::string& GetRelationIconId() const { return relationId_; }
    engine::Ref<engine::Toggle> toggle;

private:
    engine::Ref<engine::Node> icon;
    std::string relationId_;
};

/// What the player has typed and chosen, untrimmed.
struct BannerInputs {
    std::string motto, replySupporterId, mentionedUserId, relationIconId;
    std::vector<SocialMediaDto> socialIds;
    bool operator==(const BannerInputs&) const = default;
};

class SubmitSupporterPanelVornView final : public ui::BasePopup {
public:
    static const engine::TypeOf<SubmitSupporterPanelVornView> type;
    engine::Ref<engine::Button> continueButton, cancelButton, draftButton, closeButton;
    engine::Ref<engine::Node> card;
    engine::Event<> backPressed;

    void SetMottoCharacterLimit(int limit);
    /// Shows the support's own banner, on which the motto is written.
    void ShowCard(SupportBannerVornView& banner);
    void AddRelationToggle(const std::string& relationId);
    void SetDraftData(SupportBannerModel& draft);
    BannerInputs GetInputs() const;
    void InvokeReplyIdError(const std::string& message) { ShowError(*replySupporterInputField, message); }
    void InvokeTaggedPlayerError(const std::string& message) { ShowError(*mentionedUserIdInputField, message); }
    void ResetErrors();
    void Back() override { backPressed.Raise(); }

private:
    using Input = ui::FixedCustomRTLInputField;
    void ShowError(Input& field, const std::string& message);
    Input& FieldOf(SocialMediaType network) const;

    engine::Ref<Input> mottoInputField, replySupporterInputField, mentionedUserIdInputField;
    engine::Ref<Input> telegramInputField, instagramInputField, rubikaInputField;
    engine::Ref<engine::ToggleGroup> toggleGroup;
};

class SubmitSupporterPanelPreviewVornView final : public ui::BasePopup {
public:
    static const engine::TypeOf<SubmitSupporterPanelPreviewVornView> type;
    engine::Ref<engine::Button> submitButton, draftButton;
    engine::Ref<engine::Node> supportBannerViewPlacement;
};

class DraftedSupportBannersVornView final : public ui::BasePopup {
public:
    static const engine::TypeOf<DraftedSupportBannersVornView> type;
    engine::Ref<engine::Node> supportBannerViewPlacement;
};

class DraftedSupportBannerContainerVornView final : public engine::Component {
public:
    static const engine::TypeOf<DraftedSupportBannerContainerVornView> type;
    engine::Ref<engine::Button> completeButton;
    engine::Ref<engine::Node> viewTransformPlacement;
};

}  // namespace supporter
