#include "match/flow/days/transitions.h"

#include "match/core/model/gameplay_states.h"

using engine::Task;
using Sounds = match::SoundTypeAssetUniqueIdentifier;

namespace match {

void DayToNightTransitionPresenter::Present(const GeneralResponseModel<DayToNightTransitionResponse>&) {
    cleaner_->CleanState<MayorAbilityState>();
    cleaner_->CleanState<PlayerSilenceState>();
    cleaner_->CleanState<InGameReportState>();
    sounds_->PlaySFXSound(model_->SectionNumber == 1 ? Sounds::FirstNightStart : Sounds::StartNight).Forget();
}

void DayToNightTransitionPresenter::Present(const RejoinResponseModel<DayToNightTransitionResponse>&) {
    cleaner_->CleanState<PlayerSilenceState>();
    cleaner_->CleanState<InGameReportState>();
}

void NightToDayTransitionPresenter::Present(const GeneralResponseModel<NightToDayTransitionResponse>&) {
    timer_->ResetTimer();  // it may have ended early
    phase_->After(sounds_->PlaySFXSound(Sounds::EndOfNight), {this, [this] {
                                                                  cleaner_->CleanState<DoctorLecterHealState>();
                                                                  cleaner_->CleanState<VavuzShotState>();
                                                                  EndNight();
                                                              }});
}

void NightToDayTransitionPresenter::Present(const RejoinResponseModel<NightToDayTransitionResponse>&) {
    timer_->ResetTimer();
    EndNight();
}

void NightToDayTransitionPresenter::EndNight() {
    cleaner_->CleanState<VavuzNightSpeakState>();
    cleaner_->CleanState<HideRoleCosmeticViewsState>();
    cleaner_->CleanState<InGameReportState>();
    title_->SetTitle(HeaderTitleTextKey::EndNight);
    selector_->ResetSelection();
    cleaner_->CleanState<NightPartOneState>();
}

Task<> MidDaySleepAnnouncementPresenter::Present(GeneralResponseModel<MidDayEliminationVoteAnnouncementResponse>) {
    cleaner_->CleanState<DaySpeakingState>();
    cleaner_->CleanState<GameMasterModeMessagesState>();
    announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::MidDaySleep).Forget();
    co_await sounds_->PlayMultipleSound({Sounds::MiddaySleep});
    cleaner_->CleanState<DaySpeakingState>();  // a turn may have begun in between
}

void MidDaySleepAnnouncementPresenter::Present(const RejoinResponseModel<MidDayEliminationVoteAnnouncementResponse>&) {
    cleaner_->CleanState<GameMasterModeMessagesState>();
    cleaner_->CleanState<DaySpeakingState>();
}

}  // namespace match
