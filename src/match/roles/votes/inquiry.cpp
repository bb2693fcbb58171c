#include "match/roles/votes/inquiry.h"

#include "engine/kernel/utf8.h"
#include "engine/motion/tween.h"
#include "match/flow/role_mappings.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<InquiryResultButtonView> InquiryResultButtonView::type{
    "Vorn.InquiryResultButtonView", {Base<VornView>(), Field("button", &InquiryResultButtonView::button)}};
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

void InquiryResultButtonView::SetOnInputAction(Callback<void()> action) {
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

void InquirySideResultView::SetRole(RoleType role) {
    icon->sprite = GetAsset(role).roleIcon;
    roleName = RoleMappings::GetRoleName(role);
}

void InquirySideResultView::ShowView() {
    constexpr double kDuration = 0.5, kVerticalOffset = -50;
    content->GetNode().rect.position.y = kVerticalOffset;
    Tween::MoveY(content->GetNode(), 0, kDuration);
    Tween::Fade(*content, 1, kDuration).OnComplete(this, [this] {
        auto type_up_to = [this](double letters) {
            roleText->SetText(std::string(utf8::Cut(roleName, int(std::lround(letters)))));
        };
        Tween::Number(*this, 0, utf8::Units(roleName), kDuration, type_up_to).SetEase(Ease::OutCubic);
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

void InquiryViewManager::PresentInquiry(const LastInquiryData& data) {
    model_->InquiryVoteResult = {};
    for (RoleType role : data.RevealedRoles) {
        if (role == RoleType::None) continue;
        const WinnerSide side = RoleMappings::GetSide(role);
        if (side == WinnerSide::Citizen) model_->InquiryVoteResult.EliminatedCitizenRoles.push_back(role);
        if (side == WinnerSide::Vavuz) model_->InquiryVoteResult.EliminatedVavuzRoles.push_back(role);
    }
}

void InquiryViewManager::PresentInquiryButton(const LastInquiryData& data) {
    screen_->GetOrCreate<InquiryResultButtonView>().SetOnInputAction({this, [this, data] { ShowInquiryPopup(data); }});
}

void InquiryViewManager::ShowInquiryPopup(const LastInquiryData& data) {
    auto& popup = screen_->Create<InquiryResultPopupView>();
    popup.SetHeaderTitle(GetText(InquiryTextKey::LastInquiryHeader, {ui::NumberText(data.LastInquiryDayNumber)}));
    popup.SetCitizenSideRoles(model_->InquiryVoteResult.EliminatedCitizenRoles);
    popup.SetVavuzSideRoles(model_->InquiryVoteResult.EliminatedVavuzRoles);
    popup.OpenPopup();
    popup.ShowContent().Forget();
}

}  // namespace match
