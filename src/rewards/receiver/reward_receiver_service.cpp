#include "rewards/receiver/reward_receiver_service.h"

#include "engine/kernel/template.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "rewards/receiver/reward_presentation_view.h"

using engine::Task;
using Phase = rewards::RewardPresentationPhase;

namespace rewards {

void RewardPresentationSession::End(RewardPresentationPhase how, std::exception_ptr error) {
    Phase = how;
    if (error)
        completion_.Fail(error);
    else
        completion_.Set();
}

std::shared_ptr<const RewardPresentationSession> RewardReceiverService::Show(GrantedRewardsPresentation presentation) {
    if (presentation.items.empty()) throw std::invalid_argument("there is no reward to show");
    if (!foundation::Popups().canvas) throw std::runtime_error("there is no screen for rewards");
    auto session = std::make_shared<RewardPresentationSession>(std::move(presentation));
    waiting_.push_back(session);
    if (!playing_) PlayAll().Forget();
    return session;
}

Task<> RewardReceiverService::PlayAll() {
    playing_ = true;
    while (!waiting_.empty()) {
        auto session = waiting_.front();
        waiting_.pop_front();
        foundation::Popups().SetQueueBlocked(this, true);
        try {
            auto shown = engine::Templates::Build<RewardPresentationView>(*foundation::Popups().canvas).Play(session);
            co_await shown;
            session->End(Phase::Completed);
        } catch (const engine::Cancelled&) {
            session->End(Phase::Cancelled, std::current_exception());
        } catch (...) {
            session->End(Phase::Faulted, std::current_exception());
        }
        foundation::Popups().SetQueueBlocked(this, false);
    }
    playing_ = false;
}

}  // namespace rewards
