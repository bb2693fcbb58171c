#include "match/flow/phases/nights.h"

#include "match/core/model/gameplay_states.h"
#include "match/flow/role_mappings.h"

using engine::Task;

namespace match {

void AnnounceIntroNightPresenter::Present(const GeneralResponseModel<IntroNightAnnouncementResponse>&) {
    Begin();
    phase_->After(GetDark(), {this, &AnnounceIntroNightPresenter::Show});
}

void AnnounceIntroNightPresenter::Present(const RejoinResponseModel<IntroNightAnnouncementResponse>&) {
    if (model_->ProgressionRank() > GameModel::ProgressionRank(DayTimeSection::Night, INTRO_NIGHT_INDICATOR)) return;
    Begin();
    Show();
}

void AnnounceIntroNightPresenter::Begin() {
    model_->DayTimeSection = DayTimeSection::Night;
    model_->SectionNumber = INTRO_NIGHT_INDICATOR;
}

Task<> AnnounceIntroNightPresenter::GetDark() {
    const int phase = phase_->Number();
    co_await sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::StartIntroNight);
    if (phase_->Lasts(phase)) co_await board_->SetTime(false);
}

void AnnounceIntroNightPresenter::Show() {
    board_->SetTimeWithFastForward(false);
    indicator_->PresentHeaderDayIndicator(HeaderDayIndicatorTextKey::BlindDay, true);
    title_->SetTitle(HeaderTitleTextKey::IntroNight);
}

void AnnounceStartNightPresenter::Present(const GeneralResponseModel<NightAnnouncementResponse>& announcement) {
    const NightAnnouncementResponse& night = announcement.response;
    Begin(night);
    // The time to choose runs already, so a short night has no long dusk.
    const double dusk = std::chrono::duration<double>(night.EndTime - night.StartTime).count() / 5;
    phase_->After(board_->SetTime(false, dusk), {this, [this, night] {
                                                     // What was opened while it got dark
                                                     cleaner_->CleanState<DaySpeakingState>();
                                                     cleaner_->CleanState<DayState>();
                                                     Show(night);
                                                 }});
}

void AnnounceStartNightPresenter::Present(const RejoinResponseModel<NightAnnouncementResponse>& night) {
    if (model_->ProgressionRank() > GameModel::ProgressionRank(DayTimeSection::Night, night.response.NightNumber))
        return;
    Begin(night.response);
    board_->SetTimeWithFastForward(false);
    Show(night.response);
}

void AnnounceStartNightPresenter::Begin(const NightAnnouncementResponse& night) {
    model_->NightStart = night.StartTime;
    model_->NightEnd = night.EndTime;
    model_->DayTimeSection = DayTimeSection::Night;
    model_->SectionNumber = night.NightNumber;
    selector_->ResetSelection();
    ShowMicrophone();
}

/// For the living Vavuz, who talk at night.
void AnnounceStartNightPresenter::ShowMicrophone() {
    if (model_->IsSpectator || !RoleMappings::IsVavuz(model_->MyRole) || !model_->IsAlive(model_->MyLogicalId)) return;
    auto* microphone = voices_->ShowNightMicrophone();
    if (!microphone) return;
    cleaner_->RegisterViewToGetClean<VavuzNightSpeakState>(*microphone);
}

void AnnounceStartNightPresenter::Show(const NightAnnouncementResponse& night) {
    indicator_->PresentNight(night.NightNumber);
    title_->SetTitle(HeaderTitleTextKey::StartNight);
    for (auto& mate : model_->MyTeammates)
        hats_->Show(mate.PlayerId, mate.Role);
    if (!model_->IsSpectator) hats_->Show(model_->MyLogicalId, model_->MyRole);
    timer_->StartTimer(night.StartTime, night.EndTime);
}

}  // namespace match
