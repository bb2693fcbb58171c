#include "match/roles/popups/gameplay_popup_view.h"

#include "engine/kernel/utf8.h"
#include "engine/motion/tween.h"
#include "foundation/util/utility.h"
#include "match/core/entry/match_objects.h"
#include "match/core/link/server_clock.h"
#include "match/core/model/game_model.h"

using namespace engine;

namespace match {

constexpr double kSecondsToReadResult = 3;

double DecisionWindow::SecondsLeft() const {
    return std::chrono::duration<double>(EndTime - GameplayUtility::GetDateTimeUtc()).count();
}

const TypeOf<GameplayPopupView> GameplayPopupView::type{
    "Vorn.GameplayPopupView",
    {Base<MessageDialogView>(), Field("moderatorExpression", &GameplayPopupView::moderatorExpression),
     Field("abilityImage", &GameplayPopupView::abilityImage), Field("scrim", &GameplayPopupView::scrim),
     Field("timerSection", &GameplayPopupView::timerSection), Field("timer", &GameplayPopupView::timer),
     Field("hint", &GameplayPopupView::hint), Field("portrait", &GameplayPopupView::portrait),
     Field("hurryColor", &GameplayPopupView::hurryColor)}};

void GameplayPopupView::SetPlayer(int logicalId) {
    portrait->GetNode().Parent()->SetActive(true);
    portrait->SetPlayer(logicalId);
}

void GameplayPopupView::SetChoice(int logicalId) {
    const bool chosen = logicalId != GameModel::kNobody;
    SetPlayer(logicalId);
    buttons_.at(0)->interactable = chosen;
    hint->GetNode().SetActive(true);
    hint->SetText(Texts::Get(chosen ? "match_roles.hint.confirm" : "match_roles.hint.choose"));
}

void GameplayPopupView::OnFrame(double) {
    if (!window_.IsSet() || IsClosing()) return;
    ShowTimeLeft();
    if (!window_.IsOver()) return;
    const auto action = onTimeout_;
    ClosePopup();
    action();
}

void GameplayPopupView::ResetView() {
    const double unread = readAt_ - Loop::Get().game.now;
    if (unread <= 0) return ClosePopup();
    Tween::Wait(*this, unread).OnComplete(this, [this] { ClosePopup(); });
}

/// The last seconds of a decision beat, in another colour.
void GameplayPopupView::ShowTimeLeft() {
    constexpr int kHurry = 5;
    const int seconds = int(std::max(window_.SecondsLeft(), 0.0));
    if (std::exchange(secondsShown_, seconds) == seconds) return;
    timer->SetText(utf8::PersianDigits(foundation::Utility::GetTimeInStringFormatMinuteAndSeconds(seconds)));
    if (seconds >= kHurry || buttons_.empty()) return;
    timer->color = hurryColor;
    Tween::Kill(timer->GetNode(), true);
    Tween::PunchScale(timer->GetNode(), {0.2, 0.2}, 0.3, 2);
}

GameplayPopupView& GameplayPopupBuilder::Open() const {
    const GameplayPopupAsset& asset = GetAsset(Popup);
    auto& view = Needs<MatchScreen>()->Create<GameplayPopupView>();
    view.SetTitle(asset.Title());
    view.SetMessage(Message.empty() ? asset.Message() : Message);
    view.moderatorExpression->SetData(asset.moderatorExpression, asset.moderatorAnimation);
    view.abilityImage->sprite = asset.abilityImage;
    view.scrim->SetActive(!LeavesTableOpen);
    for (std::size_t i = 0; i < asset.buttons.size(); ++i) {
        const auto action = i < ButtonsActions.size() ? ButtonsActions[i] : Callback<void()>();
        view.buttons_.push_back(
            &view.AddButton({asset.ButtonText(i), asset.buttons[i], action}, ButtonsLayoutStyle::Horizontal));
    }
    if (const DecisionWindow window{StartTime, EndTime}; !window.IsOver()) view.window_ = window;
    view.onTimeout_ = TimeoutAction;
    if (CarriesResult) view.readAt_ = Loop::Get().game.now + kSecondsToReadResult;
    view.timerSection->SetActive(view.window_.IsSet());
    if (view.window_.IsSet()) view.ShowTimeLeft();
    view.OpenPopup();
    return view;
}

}  // namespace match
