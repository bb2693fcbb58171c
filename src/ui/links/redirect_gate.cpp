#include "ui/links/redirect_gate.h"

#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/flags_holder.h"
#include "ui/loading/curtain.h"
#include "ui/loading/popup_loading.h"
#include "ui/navigation/pages_holder_and_navigator.h"
#include "ui/popups/popup_scrims.h"

namespace ui {

using engine::World;

void RedirectGate::CloseWhileAlive(engine::Object& holder) { holders_.push_back(&holder); }

bool RedirectGate::IsOpen() {
    std::erase_if(holders_, [](auto& holder) { return !holder; });
    if (!holders_.empty() || !foundation::IsAtHome() || foundation::Data<foundation::ProfileName>().empty())
        return false;
    const auto* pages = World::Get().Find<PagesHolderAndNavigator>(true);
    const bool isAtRest = pages && !pages->IsNavigationLocked() && !Curtain::Get().IsClosed();
    return isAtRest && !IsMatchmakingPage(GamePages(PageStripState::Get().currentPageIndex)) &&
           !foundation::Popups().GetPopup<Popup_Loading>();
}

bool RedirectGate::IsPlayerFree() { return World::Get().ActiveScene() != "Meta" || IsOpen(); }

engine::Task<> RedirectGate::WaitUntilOpen() {
    const auto now = [] { return engine::Loop::Get().real.now; };
    foundation::QueuedPopups::Turn turn;  // each is short
    double turnSince = 0;
    for (double openSince = now(); now() - openSince < SettleSeconds;) {
        auto* popups = foundation::PrimitiveGameManager::PopupAndStateManagerInstance();
        const bool isTurnFresh = turn && now() - turnSince < foundation::QueuedPopups::LongestTurnSeconds / 2;
        if (popups && !isTurnFresh) {
            turn = popups->HoldTurn(foundation::PopupQueuePriority::LiveOpsIntro);
            turnSince = now();
        }
        co_await engine::NextFrame();
        if (!IsOpen()) openSince = now();
    }
}

AwaitedScreen::Place AwaitedScreen::PlayersPlace() {
    const foundation::Page* popup = PopupScrims::TopPopup();
    return {.scene = World::Get().Root().Life(),
            .popup = popup ? popup->Life() : engine::LifeMark(),
            .page = PageStripState::Get().currentPageIndex};
}

void AwaitedScreen::NotePlace() {
    place_ = PlayersPlace();
    wasGateOpen_ = RedirectGate::Get().IsOpen();
}

bool AwaitedScreen::MayOpen() const {
    const bool isNewest = number_ == RedirectGate::Get().newestAwaited;
    return isNewest && place_ == PlayersPlace() && (!wasGateOpen_ || RedirectGate::Get().IsOpen());
}

}  // namespace ui
