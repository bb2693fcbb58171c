#pragma once
#include "engine/view/button.h"
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/popup_view.h"
#include "match/flow/phases/night_report.h"

namespace match {

/// Opens the last inquiry again.
class InquiryResultButtonView final : public VornView {
public:
    static const engine::TypeOf<InquiryResultButtonView> type;
    static constexpr auto place = &MatchScreen::header;
    void SetOnInputAction(engine::Callback<void()> action);

private:
    engine::Ref<engine::Button> button;
};

/// Which roles are out of the game, a side after the other. It doesn't say whose they were.
class InquiryResultPopupView final : public PopupView {
public:
    static const engine::TypeOf<InquiryResultPopupView> type;
    void SetHeaderTitle(const std::string& title) { headerTitle->SetText(title); }
    engine::Task<> ShowContent(std::vector<RoleType> citizens, std::vector<RoleType> vavuz);

private:
    engine::Task<> ShowSide(engine::Ref<engine::Node> side, std::vector<RoleType> roles);
    engine::Ref<engine::Label> headerTitle;
    engine::Ref<engine::Node> citizenInquirySide, vavuzInquirySide;
    double delayBetweenRoles = 0.6;
};

/// What the diehard's inquiry has brought, for the rest of the match.
class InquiryViewManager final : public engine::Object, public InquiryResults {
public:
    void PresentInquiry(const LastInquiryData& data) override;
    void PresentInquiryButton(const LastInquiryData& data) override;
    void ShowInquiryPopup(const LastInquiryData& data) override;

private:
    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
};

}  // namespace match
