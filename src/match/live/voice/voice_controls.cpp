#include "match/live/voice/voice_controls.h"

#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace match {

const TypeOf<MuteMicrophoneView> MuteMicrophoneView::type{
    "Vorn.MuteMicrophoneView",
    {Base<VornView>(), Field("content", &MuteMicrophoneView::content),
     Field("muteMicIcon", &MuteMicrophoneView::muteMicIcon), Field("unMuteMicIcon", &MuteMicrophoneView::unMuteMicIcon),
     Field("myTurnTransform", &MuteMicrophoneView::myTurnTransform), Field("micBtn", &MuteMicrophoneView::micBtn)}};

void MuteMicrophoneView::SetClickAction(Callback<void()> action) {
    micBtn->clicked.Clear();
    micBtn->clicked.Add(std::move(action));
}

void MuteMicrophoneView::SetMicrophoneVisibilityState(bool state) {
    content->SetActive(state);
    myTurnTransform->SetActive(state);
    content->rect.SetOffsets({}, {});
    SetMuteState(state);
}

void MuteMicrophoneView::FillRow() {
    constexpr double kOtherTwoSlots = 684;
    content->rect.SetOffsets({-kOtherTwoSlots, 0}, {});
}

void MuteMicrophoneView::SetMuteState(bool state) {
    muteMicIcon->SetActive(state);
    unMuteMicIcon->SetActive(!state);
}

void VoiceControls::BeginPhase(const Message& phase) {
    turn_ = phase.In(Envelope::General).Payload().Text();
    const bool isReplayed = phase.kind.envelope != Envelope::General;
    if (!isReplayed && HasClosedMicrophone()) foundation::SetData<foundation::ClosedMicrophoneTurn>("");
}

bool VoiceControls::HasClosedMicrophone() const {
    return !turn_.empty() && foundation::Data<foundation::ClosedMicrophoneTurn>() == turn_;
}

bool VoiceControls::ToggleSpeaker(int logicalId) {
    const bool silence = !IsSilenced(logicalId);
    if (silence)
        silenced_.insert(logicalId);
    else
        silenced_.erase(logicalId);
    phase_->AtEnd({this, [this] { silenced_.clear(); }});
    auto* voice = Voice();
    if (voice && silence)
        voice->SetMutePlayerLocally(logicalId);
    else if (voice)
        voice->SetUnMutePlayerLocally(logicalId);
    return silence;
}

MuteMicrophoneView* VoiceControls::ShowMicrophone(bool mine) {
    return Voice() ? Show(screen_->GetOrCreate<MuteMicrophoneView>(), mine) : nullptr;
}

MuteMicrophoneView* VoiceControls::ShowNightMicrophone() {
    if (!Voice()) return nullptr;
    if (!nightButton_)
        nightButton_ = engine::Templates::Build("Night_Microphone", *screen_->overlay).Find<MuteMicrophoneView>();
    return Show(*nightButton_, true);
}

MuteMicrophoneView* VoiceControls::Show(MuteMicrophoneView& view, bool mine) {
    auto* voice = Voice();
    view.SetClickAction({this, [this] {
                             if (!Voice()->HasMicrophone()) return ui::Toast(Texts::Get("match_voice.no_microphone"));
                             SetMicrophoneClosed(Voice()->IsMicrophoneEnabled());
                         }});
    view.SetMicrophoneVisibilityState(mine);
    view.SetMuteState(voice->IsMicrophoneEnabled());
    voice->OnMicrophoneChanged.Remove(&view);
    voice->OnMicrophoneChanged.Add(&view, [&view, voice] { view.SetMuteState(voice->IsMicrophoneEnabled()); });
    return &view;
}

void VoiceControls::SetMicrophoneClosed(bool closed) {
    auto* voice = Voice();
    if (!voice) return;
    foundation::SetData<foundation::ClosedMicrophoneTurn>(closed ? turn_ : "");
    if (closed)
        voice->DisableMicrophone();
    else
        voice->EnableMicrophone();
}

}  // namespace match
