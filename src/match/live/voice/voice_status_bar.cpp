#include "match/live/voice/voice_status_bar.h"

#include "engine/motion/tween.h"
#include "foundation/settings/restriction_service.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/leaving.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/core/texts/general_game_play_text_key.h"
#include "match/core/texts/localized_text_provider.h"
#include "match/transport/registry/presenter_registry.h"

using namespace engine;
using enum match::GeneralGamePlayTextKey;

namespace match {

const TypeOf<VoiceStatusBarView> VoiceStatusBarView::type{
    "Vorn.VoiceStatusBarView",
    {Base<VornView>(), Field("group", &VoiceStatusBarView::group), Field("titleText", &VoiceStatusBarView::titleText),
     Field("reasonText", &VoiceStatusBarView::reasonText), Field("retryText", &VoiceStatusBarView::retryText),
     Field("rejoinText", &VoiceStatusBarView::rejoinText), Field("mutedIcon", &VoiceStatusBarView::mutedIcon),
     Field("connectedIcon", &VoiceStatusBarView::connectedIcon), Field("spinner", &VoiceStatusBarView::spinner),
     Field("buttonsRow", &VoiceStatusBarView::buttonsRow), Field("retryButton", &VoiceStatusBarView::retryButton),
     Field("rejoinButton", &VoiceStatusBarView::rejoinButton), Field("topOffset", &VoiceStatusBarView::topOffset)}};

void VoiceStatusBarView::ShowFailed(const std::string& title, const std::string& retryLabel,
                                    const std::string& rejoinLabel, Callback<void()> onRetry,
                                    Callback<void()> onRejoin) {
    retryText->SetText(retryLabel);
    rejoinText->SetText(rejoinLabel);
    retryButton->clicked.Clear();
    retryButton->clicked.Add(std::move(onRetry));
    rejoinButton->clicked.Clear();
    rejoinButton->clicked.Add(std::move(onRejoin));
    Show(State::Failed, title, "");
}

void VoiceStatusBarView::ShowConnected(const std::string& title, double seconds) {
    Show(State::Connected, title, "");
    autoHide_ = HideAfter(seconds);
}

void VoiceStatusBarView::ShowNoMicrophone(const std::string& title, const std::string& reason, double seconds) {
    Show(State::NoMicrophone, title, reason);
    autoHide_ = HideAfter(seconds);
}

Task<> VoiceStatusBarView::HideAfter(double seconds) {
    co_await RealSeconds(seconds);
    Slide(false);
}

void VoiceStatusBarView::Hide() {
    if (autoHide_) autoHide_->Stop();
    Slide(false);
}

void VoiceStatusBarView::Show(State state, const std::string& title, const std::string& reason) {
    if (autoHide_) autoHide_->Stop();
    titleText->SetText(title);
    titleText->color = state == State::Connected      ? connectedColor
                       : state == State::Reconnecting ? reconnectingColor
                                                      : failedColor;
    reasonText->SetText(reason);
    reasonText->GetNode().SetActive(!reason.empty());
    spinner->SetActive(state == State::Reconnecting);
    mutedIcon->SetActive(state == State::Failed || state == State::NoMicrophone);
    connectedIcon->SetActive(state == State::Connected);
    buttonsRow->SetActive(state == State::Failed);
    Slide(true);
    group->blocks_touches = state == State::Failed;
}

void VoiceStatusBarView::Slide(bool in) {
    Node& bar = GetNode();
    if (!in && !bar.ActiveSelf()) return;
    Tween::Kill(bar);
    Tween::Kill(*group);
    if (!bar.ActiveSelf()) {
        group->alpha = 0;
        bar.rect.position.y = slideDistance - topOffset;
        bar.SetActive(true);
    }
    group->blocks_touches = in;
    Tween::MoveY(bar, (in ? 0 : slideDistance) - topOffset, fadeSeconds).SetRealTime();
    Tween::Fade(*group, in, fadeSeconds).SetRealTime().OnComplete(this, [this, in] {
        MoveButtonsDown();
        GetNode().SetActive(in);
    });
}

/// The small buttons below the header make way, also those that come while the bar is there.
void VoiceStatusBarView::MoveButtonsDown() {
    constexpr double kGap = 6;
    const Node& header = *screen_->header;
    const double down = group->alpha * (GetNode().rect.Size().y + kGap) / header.rect.Size().y;
    for (auto& child : header.Children())
        if (Rect& place = child->rect; place.anchorMax.y <= 0) place.anchorMin.y = place.anchorMax.y = -down;
}

VoiceStatusBarPresenter::VoiceStatusBarPresenter(VoiceChat& voiceChat, VoiceConnectionState& connection)
    : voiceChat_(&voiceChat), connection_(&connection) {
    voiceChat.OnMicrophoneFailed.Add(this, [this] { ShowNoMicrophone(); });
    connection.StatusChanged.Add(this, [this] { HandleStatusChanged(); });
    if (connection.Status() != VoiceConnectionStatus::NotStarted) HandleStatusChanged();
}

void VoiceStatusBarPresenter::HandleStatusChanged() {
    constexpr double kConnectedNoticeSeconds = 2;
    using enum VoiceConnectionStatus;
    const auto status = connection_->Status(), previous = std::exchange(lastStatus_, status);
    const bool recovered = status == Connected && (previous == Reconnecting || previous == Failed);
    if (status == Connected && !recovered && !model_->IsSpectator && !voiceChat_->HasMicrophone())
        return ShowNoMicrophone();
    if (status != Failed && status != Reconnecting && !recovered) {
        if (view_) view_->Hide();
        return;
    }
    view_ = &screen_->GetOrCreate<VoiceStatusBarView>();
    if (recovered)
        view_->ShowConnected(GetText(VoiceReconnected), kConnectedNoticeSeconds);
    else if (status == Reconnecting)
        view_->ShowReconnecting(GetText(VoiceReconnecting), ReasonOf(connection_->LastError()));
    else
        view_->ShowFailed(GetText(VoiceNotConnected), GetText(VoiceConnectionRetry), GetText(VoiceRejoin),
                          {this, [this] { connection_->Retry(); }}, {this, [this] { Rejoin(); }});
}

void VoiceStatusBarPresenter::ShowNoMicrophone() {
    if (std::exchange(knowsOfNoMicrophone_, true)) return;
    constexpr double kNoticeSeconds = 8;
    view_ = &screen_->GetOrCreate<VoiceStatusBarView>();
    view_->ShowNoMicrophone(Texts::Get("match_voice.no_microphone"), Texts::Get("match_voice.listen_only"),
                            kNoticeSeconds);
}

std::string VoiceStatusBarPresenter::ReasonOf(const std::string& error) {
    static const std::map<std::string, GeneralGamePlayTextKey> reasons{
        {"ServerTimeout", VoiceReasonWeakInternet},
        {"ClientTimeout", VoiceReasonWeakInternet},
        {"Disconnected while joining", VoiceReasonWeakInternet},
        {"ExceptionOnConnect", VoiceReasonServerUnreachable},
        {"DnsExceptionOnConnect", VoiceReasonServerUnreachable},
        {"Exception", VoiceReasonServerUnreachable},
        {"ServerAddressInvalid", VoiceReasonServerUnreachable},
        {"Timeout", VoiceReasonServerNoAnswer}};
    if (error.empty()) return "";
    auto reason = reasons.find(error);
    return GetText(VoiceDisconnectReason, {GetText(reason == reasons.end() ? VoiceReasonUnknown : reason->second)});
}

void VoiceStatusBarPresenter::Rejoin() {
    view_->Hide();
    if (IsAtResult()) return;
    if (!InMatchReconnect::RejoinMatchInPlace("voice could not reconnect")) MetaNavigator::NavigateToMeta();
}

Task<> VoiceStatusBarInitializer::Initialize() {
    auto* restriction = foundation::ServiceLocator::TryFind<foundation::RestrictionService>();
    auto* connection = voice_->GetConnectionState();
    if (!connection || (restriction && restriction->IsRestricted())) co_return;
    voiceStatusBarPresenter_ = Make<VoiceStatusBarPresenter>(*voice_->GetVoiceChat(), *connection);
    playerVoiceStatusPresenter_ = Make<PlayerVoiceStatusPresenter>(*voice_->GetVoiceChat(), *connection);
    PresenterRegistry::Register<LeftGameResponseModel, RejoinNotificationResponse>(playerVoiceStatusPresenter_.get());
}

}  // namespace match
