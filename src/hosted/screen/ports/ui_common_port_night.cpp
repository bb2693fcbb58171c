#include "hosted/screen/ports/ui_common_port.h"

#include "foundation/screens/popup_and_state_manager.h"
#include "hosted/popups/popup_moderator.h"
#include "hosted/rules/game_model.h"

using namespace engine;
using foundation::PlaySound;
using foundation::SoundType;

namespace hosted {

void UICommonPort::HandleNight(const Nightfall& night, Done done) {
    EndSpeechAndPhase();
    Announce(PlayNightfall(night), done);
}

Task<> UICommonPort::PlayNightfall(Nightfall night) {
    const bool amIAwake = night.amIAlive && IsVavuz(night.roleType);
    ClearTrial();
    Seats().SetAllEmoteOptionsEnabled(false);
    Seats().SetSilencePlayerActive(PlayerInfoPresenterController::kEverybody, false);
    Manager().lastMoveCardPresenterController->CheckLastMoveCardsRemainsOnTable();
    if (night.data.resetSpecialData) Manager().SetAllLastMoveFeaturesDeactive();
    co_await PlayDeparture();

    PlaySound(SoundType::GameStagesEndOfTheDay);
    ShowTime(true, Model().dayCounter);
    SetTitle(Title::StartNight);
    ShowMiddle("owl", "night");
    co_await Seconds(kSecondsOfDayChange);
    if (night.amIAlive) PlaySound(PresenterUtility::GetRoleWakeupType(night.roleType));
    night.activeVavuzVoice();
    Manager().SetOnlyMicActive(amIAwake);
}

/// Every seat waits as long as the detective's answer is shown.
void UICommonPort::EndOfTheNight(AbilityUse detectiveSuccess, bool showDetectiveInquiry, Done done) {
    constexpr double kSecondsOfInquiryPopup = 3.5;
    EndSpeechAndPhase();
    foundation::Popups().CloseAllClosablePopup();
    SetTitle(Title::EndNight);
    ShowMiddle("sunrise", "dawn");
    if (showDetectiveInquiry) {
        PlaySound(detectiveSuccess.success ? SoundType::DetectVavuz : SoundType::DetectCity);
        Manager().OpenGuessRolePopup(detectiveSuccess.success);
    }
    Announce(Pause(kSecondsOfInquiryPopup), done);
}

void UICommonPort::DayAnnouncement(const Morning& morning, Done done) {
    EndSpeechAndPhase();
    Announce(PlayMorning(morning), done);
}

Task<> UICommonPort::PlayMorning(Morning morning) {
    constexpr double kSecondsOfNightLog = 7.5;
    const DayAnnouncementData& news = morning.announcement;
    PlaySound(SoundType::GameStagesEndOfTheNight);
    ShowTime(false, morning.dayNumber);
    SetTitle(Title::DayBreaks);
    Seats().DeactiveFinalshotCard();
    Manager().vertigoStateObject->SetActive(false);
    if (news.lastNightKilledIds.empty()) SetNewsOfNight({});
    co_await Seconds(kSecondsOfDayChange);

    ShowMiddle("", "day");
    co_await SetDeadPlayers(news.lastNightKilledIds, Banner::NightEliminatedPlayers);
    co_await SetDeadPlayers(news.godKickPlayerIds, Banner::GameMasterNightElimination);
    MarkDeadPlayers();
    Seats().SetSilencePlayerActive(news.silencedId, true);
    ShowNightLog(morning).Forget();
    co_await Seconds(kSecondsOfNightLog + (news.hasDieHardInquired ? kSecondsToRead : 0));
}

/// Who left in the night reads that first.
Task<> UICommonPort::ShowNightLog(Morning morning) {
    while (foundation::Popups().GetPopup<Popup_Moderator>())
        co_await NextFrame();
    Manager().AnnounceNightEvents(morning.announcement, morning.deadOfflines);
}

void UICommonPort::SetDead(int seat, bool isGodAct) {
    SetDeadPlayers({seat}, isGodAct ? Banner::GameMasterInstantElimination : Banner::DayEliminatedPlayers).Forget();
}

void UICommonPort::SetPlayerLeaveActive(int leftPlayerId, bool isActive) {
    Seats().SetLeavePlayerActive({leftPlayerId}, isActive);
}

}  // namespace hosted
