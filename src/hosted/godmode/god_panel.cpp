#include "hosted/godmode/god_panel.h"

#include "engine/motion/tween.h"
#include "hosted/ports/voice_chat_service.h"
#include "hosted/rules/game_model.h"
#include "hosted/rules/session_services.h"
#include "hosted/scene/game_play_manager.h"

namespace hosted {

using namespace engine;

namespace {

void ScaleSubMenu(Node& content, double scale) {
    constexpr double kSeconds = 0.5;
    Tween::Kill(content);
    Tween::Scale(content, {scale, scale}, kSeconds).SetEase(Ease::OutExpo);
}

bool HasReservedTurn() {
    return Contains(GamePlayManager::Strategy()->gameModel.playerController.InQueuePlayerList, kGodSeat);
}

}  // namespace

const TypeOf<GodSubMenu> GodSubMenu::type{
    "Features.Hosted.GodSubMenu",
    {Field("contentTransform", &GodSubMenu::contentTransform), Operation("OnPressed", &GodSubMenu::OnPressed),
     Operation("BackButton", &GodSubMenu::BackButton)}};
const TypeOf<GodTargetIndictor> GodTargetIndictor::type{
    "Features.Hosted.GodTargetIndictor",
    {Base<match::VornView>(), Field("startScale", &GodTargetIndictor::startScale),
     Field("targetScale", &GodTargetIndictor::targetScale)}};
const TypeOf<GodPanel> GodPanel::type{
    "Features.Hosted.GodPanel",
    {Field("abilityPresenter", &GodPanel::abilityPresenter), Field("voicePresenter", &GodPanel::voicePresenter),
     Field("micOff", &GodPanel::micOff), Field("abilityInfoPresenter", &GodPanel::abilityInfoPresenter),
     Field("speakInfoPresenter", &GodPanel::speakInfoPresenter), Field("skipButton", &GodPanel::skipButton),
     Field("silentButton", &GodPanel::silentButton), Field("holdButton", &GodPanel::holdButton),
     Operation("OnChangeMicrophoneState", &GodPanel::OnChangeMicrophoneState)}};

void GodSubMenu::OnCreate() {
    for (auto* choice : contentTransform->FindAll<Button>())
        choice->clicked.Add(this, &GodSubMenu::CloseWithAnimation);
}

void GodSubMenu::OnPressed() {
    if (isOpen_)
        CloseWithAnimation();
    else
        Open();
}

void GodSubMenu::Open() {
    for (auto* other : GetNode().Parent()->FindAll<GodSubMenu>())
        other->CloseWithAnimation();
    isOpen_ = true;
    ScaleSubMenu(*contentTransform, 1);
}

void GodSubMenu::CloseWithAnimation() {
    if (std::exchange(isOpen_, false)) ScaleSubMenu(*contentTransform, 0);
}

void GodSubMenu::BackButton() {
    if (!Tween::Moves(*contentTransform)) CloseWithAnimation();
}

void GodTargetIndictor::OnEnable() {
    constexpr double kSeconds = 0.6;
    Tween::Kill(GetNode());
    GetNode().rect.scale = {startScale, startScale};
    Tween::Scale(GetNode(), {targetScale, targetScale}, kSeconds).SetLoops(-1, Rounds::BackAndForth);
}

void GodPanel::OnCreate() { holdButton->OnHoldClick.Add(this, &GodPanel::RequestSpeakingTurn); }

void GodPanel::SetActive(Face face) {
    abilityPresenter->SetActive(face == Face::GodAbility);
    voicePresenter->SetActive(face == Face::GodVoice);
    if (face == Face::GodPanel) return;
    micOff->SetActive(false);
    for (auto* menu : abilityPresenter->FindAll<GodSubMenu>())
        menu->CloseWithAnimation();
    SetData();
}

void GodPanel::SetData() {
    const int target = GetGodTargetID();
    ShowPlayer(*abilityInfoPresenter, SeatedPlayer(target));
    ShowPlayer(*speakInfoPresenter, SeatedPlayer(target));
    const auto& flow = GamePlayManager::Strategy()->GetCommandFlow();
    const bool haveTurns = flow.openWait != OpCode::ActivateSimVoice;
    skipButton->interactable = haveTurns && target != kNobody && target == flow.currentSpeakerId;
    silentButton->interactable = target != kNobody && flow.IsSpeaking(target);
    holdButton->GetNode().SetActive(haveTurns);
    holdButton->SetEnabled(HasReservedTurn());
}

void GodPanel::OnChangeMicrophoneState() {
    auto* microphone = foundation::ServiceLocator::TryFind<MicrophoneManager>();
    micOff->SetActive(!microphone || !microphone->ChangeState());
}

void GodPanel::OnFrame(double) {
    if (auto* voice = foundation::ServiceLocator::TryFind<IVoiceChatService>())
        micOff->SetActive(!voice->IsMicrophoneOn());
}

void GodPanel::RequestSpeakingTurn() {
    if (!GamePlayManager::Strategy()->CanGodChallenge()) holdButton->SetEnabled(HasReservedTurn());
    holdButton->GetNode().Find<SpeakPermissionComponent>()->Execute();
}

}  // namespace hosted
