#include "match/roles/popups/gameplay_popup.h"

#include "engine/kernel/utf8.h"
#include "match/core/entry/match_objects.h"
#include "match/core/link/server_clock.h"

using namespace engine;

namespace match {

const TypeOf<GameplayPopupView> GameplayPopupView::type{"Vorn.GameplayPopupView",
    {Base<MessageDialogView>(), Field("moderatorExpression", &GameplayPopupView::moderatorExpression),
     Field("abilityImage", &GameplayPopupView::abilityImage), Field("scrim", &GameplayPopupView::scrim),
     Field("timerSection", &GameplayPopupView::timerSection), Field("timer", &GameplayPopupView::timer)}};

void GameplayPopupView::OnFrame(double) {
    if (!end_ || IsClosing()) return;
    const auto left = std::chrono::duration<double>(*end_ - GameplayUtility::GetDateTimeUtc()).count();
    const int seconds = int(std::ceil(std::max(left, 0.0)));
    const std::string rest = std::to_string(seconds % 60);
    timer->SetText(utf8::PersianDigits(std::to_string(seconds / 60) + (rest.size() < 2 ? ":0" : ":") + rest));
    if (left > 0) return;
    const auto action = on_timeout_;
    ClosePopup();
    action();
}

GameplayPopupView& GameplayPopupBuilder::Open() const {
    auto* screen = MatchObjects::TryFind<MatchScreen>();
    if (!screen) throw std::logic_error("a match's dialog without a match");
    const GameplayPopupAsset& asset = GetAsset(Popup);
    auto& view = screen->Create<GameplayPopupView>();
    view.SetTitle(asset.Title());
    view.SetMessage(Message.empty() ? asset.Message() : Message);
    view.moderatorExpression->SetData(asset.moderatorExpression, asset.moderatorAnimation);
    view.abilityImage->sprite = asset.abilityImage;
    view.scrim->SetActive(!LeavesTableOpen);
    for (std::size_t i = 0; i < asset.buttons.size(); ++i)
        view.buttons_.push_back(&view.AddButton({asset.ButtonText(i), asset.buttons[i], i < ButtonsActions.size() ? ButtonsActions[i] : Callback<void()>()},
                                                ButtonsLayoutStyle::Horizontal));
    if (EndTime > StartTime) {
        view.end_ = EndTime;
        view.on_timeout_ = TimeoutAction;
    }
    view.timerSection->SetActive(EndTime > StartTime);
    view.OpenPopup();
    return view;
}

}  // namespace match
