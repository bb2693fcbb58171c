#include "match/roles/votes/inquiry_result_popup_view.h"

#include "engine/kernel/utf8.h"
#include "engine/motion/tween.h"
#include "match/flow/role_mappings.h"

using namespace engine;

namespace match {

const TypeOf<InquirySideResultView> InquirySideResultView::type{
    "Vorn.InquirySideResultView",
    {Base<VornView>(), Field("content", &InquirySideResultView::content), Field("icon", &InquirySideResultView::icon),
     Field("roleText", &InquirySideResultView::roleText)}};

const TypeOf<InquiryResultPopupView> InquiryResultPopupView::type{
    "Vorn.InquiryResultPopupView",
    {Base<PopupView>(), Field("headerTitle", &InquiryResultPopupView::headerTitle),
     Field("citizenInquirySide", &InquiryResultPopupView::citizenInquirySide),
     Field("vavuzInquirySide", &InquiryResultPopupView::vavuzInquirySide),
     Field("delayBetweenRoles", &InquiryResultPopupView::delayBetweenRoles)}};

void InquirySideResultView::SetRole(RoleType role) {
    icon->sprite = GetAsset(role).roleIcon;
    roleName = RoleMappings::GetRoleName(role);
}

void InquirySideResultView::ShowView() {
    constexpr double kDuration = 0.5, kVerticalOffset = -50;
    content->GetNode().rect.position.y = kVerticalOffset;
    Tween::MoveY(content->GetNode(), 0, kDuration);
    Tween::Fade(*content, 1, kDuration).OnComplete(this, [this] {
        auto typeUpTo = [this](double letters) {
            roleText->SetText(std::string(utf8::Cut(roleName, int(std::lround(letters)))));
        };
        Tween::Number(*this, 0, utf8::Units(roleName), kDuration, typeUpTo).SetEase(Ease::OutCubic);
    });
}

/// All rows are there from the beginning, unseen, so that the popup keeps its height.
void InquiryResultPopupView::AddRoles(Node& side, const std::vector<RoleType>& roles) {
    side.Look("Nobody")->SetActive(roles.empty());
    for (RoleType role : roles) {
        rows_.push_back(&Templates::Build<InquirySideResultView>(side));
        rows_.back()->SetRole(role);
    }
}

Task<> InquiryResultPopupView::ShowContent() {
    for (auto row : std::vector(rows_)) {
        row->ShowView();
        co_await Seconds(delayBetweenRoles);
    }
}

}  // namespace match
