#include "hosted/screen/stage_presenter.h"

#include "engine/device/texts.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/string_extension_methods.h"
#include "hosted/ports/voice_chat_service.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace hosted {
namespace {
constexpr double kSecondsBetweenReactions = 3;
}

const TypeOf<DayCounterPresenter> DayCounterPresenter::type{
    "Features.Hosted.DayCounterPresenter", {Base<BasePresenter>(), Field("dayState", &DayCounterPresenter::dayState)}};
const TypeOf<HudPresenter> HudPresenter::type{
    "Features.Hosted.HudPresenter",
    {Base<BasePresenter>(), Field("dayCounterPresenter", &HudPresenter::dayCounterPresenter),
     Field("gameStateText", &HudPresenter::gameStateText), Field("livingCount", &HudPresenter::livingCount),
     Field("inquiryTip", &HudPresenter::inquiryTip), Field("textAnimate", &HudPresenter::textAnimate)}};
const TypeOf<FooterPresenter> FooterPresenter::type{
    "Features.Hosted.FooterPresenter",
    {Base<BasePresenter>(), Field("hintPicture", &FooterPresenter::hintPicture),
     Field("hintText", &FooterPresenter::hintText), Field("myTurnText", &FooterPresenter::myTurnText)}};
const TypeOf<StagePresenter> StagePresenter::type{
    "Features.Hosted.StagePresenter",
    {Base<BasePresenter>(), Field("hudPresenter", &StagePresenter::hudPresenter),
     Field("footerPresenter", &StagePresenter::footerPresenter), Field("scenery", &StagePresenter::scenery)}};
const TypeOf<MicrophonePresenter> MicrophonePresenter::type{
    "Features.Hosted.MicrophonePresenter",
    {Base<BasePresenter>(), Field("micOn", &MicrophonePresenter::micOn),
     Field("micOff", &MicrophonePresenter::micOff)}};
const TypeOf<SpeakerOptionsPresenter> SpeakerOptionsPresenter::type{
    "Features.Hosted.SpeakerOptionsPresenter",
    {Base<BasePresenter>(), Field("skipButton", &SpeakerOptionsPresenter::skipButton),
     Field("microphonePresenter", &SpeakerOptionsPresenter::microphonePresenter)}};
const TypeOf<NumberOfSpectatorPresenter> NumberOfSpectatorPresenter::type{
    "Features.Hosted.NumberOfSpectatorPresenter",
    {Base<BasePresenter>(), Field("counter", &NumberOfSpectatorPresenter::counter)}};
const TypeOf<EmotionPresenter> EmotionPresenter::type{
    "Features.Hosted.EmotionPresenter",
    {Base<BasePresenter>(), Field("like", &EmotionPresenter::like), Field("dislike", &EmotionPresenter::dislike),
     Field("challenge", &EmotionPresenter::challenge), Field("stickers", &EmotionPresenter::stickers),
     Field("stickerButton", &EmotionPresenter::stickerButton), Field("stickerCover", &EmotionPresenter::stickerCover)}};

void DayCounterPresenter::UpdatePresenter(bool isNight, int dayNumber) {
    const std::string word = Texts::Get(isNight ? "Global.General.Texts.Night" : "Global.General.Texts.Day");
    dayState->SetDayIndicatorText(
        dayNumber == -1 ? "" : foundation::StringExtensionMethods::InsertSpaceAfter(word) + ui::NumberText(dayNumber));
}

void DayCounterPresenter::UpdatePresenter(bool isNight) {
    if (isNight)
        dayState->SetNightIndicator();
    else
        dayState->SetDayIndicator();
}

void HudPresenter::OnCreate() {
    sizeBelowDay_ = gameStateText->style.size;
    heightBelowDay_ = gameStateText->GetNode().rect.position.y;
}

void HudPresenter::ShowDay(bool isNight, int dayNumber) {
    constexpr double kSizeAlone = 42;
    const bool isAlone = dayNumber == -1;
    dayCounterPresenter->UpdatePresenter(isNight, dayNumber);
    gameStateText->style.size = isAlone ? kSizeAlone : sizeBelowDay_;
    gameStateText->GetNode().rect.position.y = isAlone ? 0 : heightBelowDay_;
}

int HudPresenter::UpdateModerator(const std::string& message, double writeSpeed) {
    return textAnimate->AnimateText(*gameStateText, message, writeSpeed, std::exchange(prevMessage_, message));
}

void HudPresenter::SetLivingCount(int count) { livingCount->SetKey("match_flow.alive", {ui::NumberText(count)}); }

void FooterPresenter::SetLook(Look look) {
    constexpr std::array<std::pair<const char*, const char*>, 4> kHints{
        {{"day", "eyes"}, {"night", "sleep"}, {"out", "ghost"}, {"watching", "popcorn"}}};
    const auto [key, picture] = kHints[std::size_t(look)];
    hintText->SetKey(std::string("match_reactions.rest.") + key);
    hintPicture->sprite = Sprite::Named(picture);
}

void StagePresenter::SetNight(bool isNight) {
    if (std::exchange(isNight_, isNight) == isNight) return;
    hudPresenter->dayCounterPresenter->UpdatePresenter(isNight);
    scenery->SetTime(!isNight).Forget();
}

void MicrophonePresenter::SetMicState(bool isOn) {
    micOn->SetActive(isOn);
    micOff->SetActive(!isOn);
}

void MicrophonePresenter::OnFrame(double) {
    if (auto* voice = foundation::ServiceLocator::TryFind<IVoiceChatService>()) SetMicState(voice->IsMicrophoneOn());
}

/// Alone, the microphone fills the row.
void SpeakerOptionsPresenter::SetSkipActive(bool state) {
    constexpr double kSlotWidth = 332;
    skipButton->SetActive(state);
    microphonePresenter->GetNode().rect.SetWidth(state ? kSlotWidth : GetNode().rect.Size().x);
}

void NumberOfSpectatorPresenter::UpdateCounter(int count) {
    GetNode().SetActive(count > 0);
    counter->SetText(std::to_string(count));
}

void EmotionPresenter::Setup(Callback<void(const std::string&)> reactCallback, Done requestChallenge,
                             Done openStickerPopup) {
    auto react = [this, reactCallback](std::string id) {
        return Done(this, [this, reactCallback, id] {
            reactCallback(id);
            like->StartCoolDown(kSecondsBetweenReactions);
            dislike->StartCoolDown(kSecondsBetweenReactions);
        });
    };
    like->SetClickAction(react(kLike));
    dislike->SetClickAction(react(kDislike));
    challenge->SetClickAction({this, [this, requestChallenge] {
                                   requestChallenge();
                                   challenge->StartCoolDown(kSecondsBetweenReactions);
                               }});
    stickerButton->SetClick(this, [openStickerPopup] { openStickerPopup(); });
}

void EmotionPresenter::SetState(Offer offer) {
    for (auto& button : {like, dislike, challenge}) {
        button->StopCoolDown();
        button->SetButtonVisibility(button.Get() == challenge.Get() ? offer.canChallenge : offer.canEmotion);
    }
    stickers->SetActive(offer.canEmotion && foundation::FlagsHolder::Get().IsStickersFeatureAvailable);
}

void EmotionPresenter::OnCloseStickerPopup() {
    Tween::Kill(*stickerCover);
    stickerButton->interactable = false;
    stickerCover->GetNode().SetActive(true);
    stickerCover->amount = 1;
    Tween::FillTo(*stickerCover, 0, kSecondsBetweenReactions).OnComplete(this, [this] {
        stickerCover->GetNode().SetActive(false);
        stickerButton->interactable = true;
    });
}

}  // namespace hosted
