#include "match/flow/days/transitions.h"

#include "match/core/model/gameplay_states.h"

using Sounds = match::SoundTypeAssetUniqueIdentifier;

namespace match {

void DayToNightTransitionPresenter::Present(const GeneralResponseModel<DayToNightTransitionResponse>&) {
    sounds_->PlaySFXSound(model_->SectionNumber == 1 ? Sounds::FirstNightStart : Sounds::StartNight).Forget();
}

void NightToDayTransitionPresenter::Present(const GeneralResponseModel<NightToDayTransitionResponse>&) {
    timer_->ResetTimer();  // it may have ended early
    phase_->After(sounds_->PlaySFXSound(Sounds::EndOfNight), {this, &NightToDayTransitionPresenter::EndNight});
}

void NightToDayTransitionPresenter::Present(const RejoinResponseModel<NightToDayTransitionResponse>&) {
    timer_->ResetTimer();
    EndNight();
}

void NightToDayTransitionPresenter::EndNight() {
    title_->SetTitle(HeaderTitleTextKey::EndNight);
    selector_->ResetSelection();
    cleaner_->CleanState<HideRoleCosmeticViewsState, DoctorLecterHealState, VavuzShotState, NightPartOneState>();
}

void MidDaySleepAnnouncementPresenter::Present(const GeneralResponseModel<MidDayEliminationVoteAnnouncementResponse>&) {
    announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::MidDaySleep).Forget();
    sounds_->PlayMultipleSound({Sounds::MiddaySleep}).Forget();
}

}  // namespace match
