#pragma once
#include "engine/view/button.h"
#include "match/core/assets/match_assets.h"
#include "match/core/entry/match_objects.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/core/views/popup_view.h"
#include "match/flow/phases/night_report.h"
#include "match/roles/votes/inquiry_result_popup_view.h"

namespace match {

enum class InquiryTextKey { LastInquiryHeader };

/// Opens the last inquiry again.
class InquiryResultButtonView final : public VornView {
public:
    static const engine::TypeOf<InquiryResultButtonView> type;
    static constexpr auto place = &MatchScreen::header;
    void SetOnInputAction(engine::Callback<void()> action);

private:
    engine::Ref<engine::Button> button;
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
    Needs<UIStateCleaner> cleaner_;
};

}  // namespace match
