#pragma once
#include "hosted/screen/presenter_base.h"
#include "match/core/views/day_and_night.h"
#include "match/flow/header/header_views.h"
#include "match/flow/speaking/reaction_views.h"

// The fixed frame of the match screen: the table, the header, and the footer with its buttons.
namespace hosted {

class DayCounterPresenter final : public BasePresenter {
public:
    static const engine::TypeOf<DayCounterPresenter> type;
    /// The text; none for day -1.
    void UpdatePresenter(bool isNight, int dayNumber);
    /// The sun or the moon.
    void UpdatePresenter(bool isNight);

private:
    engine::Ref<match::HeaderDayIndicatorView> dayState;
};

class HudPresenter final : public BasePresenter {
public:
    static const engine::TypeOf<HudPresenter> type;
    void OnCreate() override;
    /// Without a day (-1) the moderator's line has the header to itself.
    void ShowDay(bool isNight, int dayNumber);
    /// Types the moderator's line. Returns how many letters that takes.
    int UpdateModerator(const std::string& message, double writeSpeed = 0.03);
    void SetInpuiryTipActive(bool state) { inquiryTip->SetActive(state); }
    void SetLivingCount(int count);

    engine::Ref<DayCounterPresenter> dayCounterPresenter;

private:
    engine::Ref<engine::Label> gameStateText;
    engine::Ref<engine::Label> livingCount;
    engine::Ref<engine::Node> inquiryTip;
    engine::Ref<TextAnimateWriter> textAnimate;
    std::string prevMessage_;
    double sizeBelowDay_ = 0, heightBelowDay_ = 0;  // of the moderator's line
};

/// What the footer says while it has no button.
class FooterPresenter final : public BasePresenter {
public:
    static const engine::TypeOf<FooterPresenter> type;
    enum class Look { Day, Night, Out, Spectator };
    void SetLook(Look look);
    void SetMyTurnFooterActivate(bool state) { myTurnText->SetActive(state); }

private:
    engine::Ref<engine::Image> hintPicture;
    engine::Ref<engine::Label> hintText;
    engine::Ref<engine::Node> myTurnText;
};

class StagePresenter final : public BasePresenter {
public:
    static const engine::TypeOf<StagePresenter> type;
    /// Fades over to it, unless it is there already.
    void SetNight(bool isNight);
    bool ChangingState(bool isNight) const { return isNight != isNight_; }
    bool IsNight() const { return isNight_; }
    void OnStart() override { hudPresenter->dayCounterPresenter->UpdatePresenter(isNight_); }

    engine::Ref<HudPresenter> hudPresenter;
    engine::Ref<FooterPresenter> footerPresenter;

private:
    engine::Ref<match::DayAndNightView> scenery;
    bool isNight_ = false;
};

class MicrophonePresenter final : public BasePresenter {
public:
    static const engine::TypeOf<MicrophonePresenter> type;
    void SetMicState(bool isOn);
    /// The microphone may be switched elsewhere, such as when the application is paused.
    void OnFrame(double seconds) override;
    void OnDisable() override { SetMicState(true); }

private:
    engine::Ref<engine::Node> micOn;
    engine::Ref<engine::Node> micOff;
};

/// The speaker's buttons.
class SpeakerOptionsPresenter final : public BasePresenter {
public:
    static const engine::TypeOf<SpeakerOptionsPresenter> type;
    void SetSkipActive(bool state);
    void SetMuteSpeakerActive(bool state) { microphonePresenter->GetNode().SetActive(state); }
    void SetOnlyMicActive(bool state) { SetSkipActive(!state); }
    MicrophonePresenter& GetMicrophonePresenter() const { return *microphonePresenter; }

private:
    engine::Ref<engine::Node> skipButton;
    engine::Ref<MicrophonePresenter> microphonePresenter;
};

/// Unseen while nobody watches.
class NumberOfSpectatorPresenter final : public BasePresenter {
public:
    static const engine::TypeOf<NumberOfSpectatorPresenter> type;
    void UpdateCounter(int count);

private:
    engine::Ref<engine::Label> counter;
};

/// The listener's buttons: like, dislike, challenge and stickers. Each rests for a while after its use.
class EmotionPresenter final : public BasePresenter {
public:
    static const engine::TypeOf<EmotionPresenter> type;
    struct Offer {
        bool canEmotion = false;
        bool canChallenge = false;
    };
    void Setup(engine::Callback<void(const std::string&)> reactCallback, Done requestChallenge, Done openStickerPopup);
    /// An empty offer hides them all.
    void SetState(Offer offer);
    void DeactiveChallengeOption() { challenge->SetButtonVisibility(false); }
    void OnCloseStickerPopup();

private:
    engine::Ref<match::HandButtonView> like;
    engine::Ref<match::HandButtonView> dislike;
    engine::Ref<match::HandButtonView> challenge;
    engine::Ref<engine::Node> stickers;
    engine::Ref<engine::Button> stickerButton;
    engine::Ref<engine::Image> stickerCover;
};

}  // namespace hosted
