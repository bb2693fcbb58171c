#include "match/roles/votes/inquiry.h"

#include "match/flow/role_mappings.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<InquiryResultButtonView> InquiryResultButtonView::type{
    "Vorn.InquiryResultButtonView", {Base<VornView>(), Field("button", &InquiryResultButtonView::button)}};

void InquiryResultButtonView::SetOnInputAction(Callback<void()> action) {
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

void InquiryViewManager::PresentInquiry(const LastInquiryData& data) {
    InquiryVoteResultAttribute& result = *model_;
    result = {};
    for (RoleType role : data.RevealedRoles) {
        if (role == RoleType::None) continue;
        const WinnerSide side = RoleMappings::GetSide(role);
        if (side == WinnerSide::Citizen) result.EliminatedCitizenRoles.push_back(role);
        if (side == WinnerSide::Vavuz) result.EliminatedVavuzRoles.push_back(role);
    }
}

void InquiryViewManager::PresentInquiryButton(const LastInquiryData& data) {
    screen_->GetOrCreate<InquiryResultButtonView>().SetOnInputAction({this, [this, data] { ShowInquiryPopup(data); }});
}

void InquiryViewManager::ShowInquiryPopup(const LastInquiryData& data) {
    auto& popup = screen_->Create<InquiryResultPopupView>();
    cleaner_->RegisterViewToGetClean<OverSeatsState>(popup);
    popup.SetHeaderTitle(GetText(InquiryTextKey::LastInquiryHeader, {ui::NumberText(data.LastInquiryDayNumber)}));
    popup.SetCitizenSideRoles(model_->EliminatedCitizenRoles);
    popup.SetVavuzSideRoles(model_->EliminatedVavuzRoles);
    popup.OpenPopup();
    popup.ShowContent().Forget();
}

}  // namespace match
