#pragma once
#include "match/core/assets/match_assets.h"
#include "match/core/views/popup_view.h"

namespace match {

/// One role of the list. It rises, and then its name is typed.
class InquirySideResultView final : public VornView {
public:
    static const engine::TypeOf<InquirySideResultView> type;
    void SetRole(RoleType role);
    void ShowView();

private:
    engine::Ref<engine::CanvasGroup> content;
    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Label> roleText;
    std::string roleName;
};

/// Which roles are out of the game. It doesn't say whose they were.
class InquiryResultPopupView final : public PopupView {
public:
    static const engine::TypeOf<InquiryResultPopupView> type;
    void SetHeaderTitle(const std::string& title) { headerTitle->SetText(title); }
    void SetCitizenSideRoles(const std::vector<RoleType>& roles) { AddRoles(*citizenInquirySide, roles); }
    void SetVavuzSideRoles(const std::vector<RoleType>& roles) { AddRoles(*vavuzInquirySide, roles); }
    /// Reveals them one by one, in the order in which they were set.
    engine::Task<> ShowContent();

private:
    void AddRoles(engine::Node& side, const std::vector<RoleType>& roles);
    engine::Ref<engine::Label> headerTitle;
    engine::Ref<engine::Node> citizenInquirySide, vavuzInquirySide;
    double delayBetweenRoles = 0.6;
    std::vector<engine::Ref<InquirySideResultView>> rows_;
};

}  // namespace match
