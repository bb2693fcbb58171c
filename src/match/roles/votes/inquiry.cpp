#include "match/roles/votes/inquiry.h"

#include "engine/motion/tween.h"
#include "match/flow/role_mappings.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<InquiryResultButtonView> InquiryResultButtonView::type{"Vorn.InquiryResultButtonView",
    {Base<VornView>(), Field("button", &InquiryResultButtonView::button)}};
const TypeOf<InquiryResultPopupView> InquiryResultPopupView::type{"Vorn.InquiryResultPopupView",
    {Base<PopupView>(), Field("headerTitle", &InquiryResultPopupView::headerTitle), Field("citizenInquirySide", &InquiryResultPopupView::citizenInquirySide),
     Field("vavuzInquirySide", &InquiryResultPopupView::vavuzInquirySide), Field("delayBetweenRoles", &InquiryResultPopupView::delayBetweenRoles)}};

void InquiryResultButtonView::SetOnInputAction(Callback<void()> action) {
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

Task<> InquiryResultPopupView::ShowContent(std::vector<RoleType> citizens, std::vector<RoleType> vavuz) {
    co_await ShowSide(citizenInquirySide, std::move(citizens));
    co_await ShowSide(vavuzInquirySide, std::move(vavuz));
}

Task<> InquiryResultPopupView::ShowSide(Ref<Node> side, std::vector<RoleType> roles) {
    for (RoleType role : roles) {
        Node& row = Templates::Build("InquirySideResultView", *side);
        row.Look("Icon")->Find<Image>()->sprite = GetAsset(role).roleIcon;
        row.Look("Text")->Find<Label>()->SetText(RoleMappings::GetRoleName(role));
        auto& group = *row.Find<CanvasGroup>();
        group.alpha = 0;
        Tween::Fade(group, 1, 0.5);
        co_await Seconds(delayBetweenRoles);
    }
}

void InquiryViewManager::PresentInquiry(const LastInquiryData& data) {
    model_->InquiryVoteResult = {};
    for (RoleType role : data.RevealedRoles) {
        const WinnerSide side = RoleMappings::GetSide(role);
        if (role == RoleType::None) continue;
        if (side == WinnerSide::Citizen) model_->InquiryVoteResult.EliminatedCitizenRoles.push_back(role);
        if (side == WinnerSide::Vavuz) model_->InquiryVoteResult.EliminatedVavuzRoles.push_back(role);
    }
}

void InquiryViewManager::PresentInquiryButton(const LastInquiryData& data) {
    screen_->GetOrCreate<InquiryResultButtonView>().SetOnInputAction({this, [this, data] { ShowInquiryPopup(data); }});
}

void InquiryViewManager::ShowInquiryPopup(const LastInquiryData& data) {
    auto& popup = screen_->Create<InquiryResultPopupView>();
    popup.SetHeaderTitle(Texts::Get("match_roles.inquiry", {ui::NumberText(data.LastInquiryDayNumber)}));
    popup.OpenPopup();
    popup.ShowContent(model_->InquiryVoteResult.EliminatedCitizenRoles, model_->InquiryVoteResult.EliminatedVavuzRoles).Forget();
}

}  // namespace match
