/*
 * Plays the gain of experience from the amount last shown up to the present one, level by level.
 * Setup places the bar at the old amount and gives the difference to AddXp, which starts
 * ProcessLevelUps. The new amount and level are written to the data only when the last fill has
 * ended.
 */
#include "account/progress/xp_progression_presenter.h"

#include "account/progress/xp_system_manager.h"
#include "foundation/data/data_manager.h"

using engine::Task;
using foundation::ServiceLocator;

namespace account {

void XpProgressionPresenter::Setup() {
    auto& levels = ServiceLocator::Find<XpSystemManager>();
    const int now = levels.thisPlayersXp ? levels.thisPlayersXp->CurrentXp : 0;
    // With 260 experience in level 3, where level 2 starts at 100 and level 3 at 250, a first run
    // begins at 100 and adds 160.
    currentXp_ = foundation::Data<foundation::Xp>();
    // At the first time in a run, the last step is enough to see.
    if (currentXp_ == 0)
        if (auto* before = levels.GetXpLevelData(levels.FetchCurrentLevel(now) - 1)) currentXp_ = before->StartXp;
    // Sets currentLevel_, which Share measures against, so it must come before the bar is set.
    ShowLevel(levels.FetchCurrentLevel(currentXp_));
    xpPresentation_->SetProgressBar(Share(currentXp_));
    AddXp(now - currentXp_);
}

void XpProgressionPresenter::AddXp(int xpAmount) {
    if (xpAmount < 1 || !xpPresentation_) return;
    // Ends a run still in progress, so that two don't move the bar at once.
    filling_.End();
    ProcessLevelUps(currentXp_ + xpAmount).StopWith(filling_);
}

Task<> XpProgressionPresenter::ProcessLevelUps(int xp) {
    constexpr double kPauseAfterLevelUp = 0.25;
    auto& levels = ServiceLocator::Find<XpSystemManager>();
    while (true) {
        auto* next = levels.GetXpLevelData(currentLevel_ + 1);
        if (!next || xp < next->StartXp) break;
        // Set before ShowLevel, whose progress text then begins the new level at 0.
        currentXp_ = next->StartXp;
        co_await Fill(1);
        ShowLevel(currentLevel_ + 1);
        xpPresentation_->AnimateLevelUp();
        co_await engine::RealSeconds(kPauseAfterLevelUp);
        // Drops the bar to 0 without animation, or leaves it full at the last level. At 260, with
        // the next level at 450, it then fills to 10 / 200 = 0.05.
        xpPresentation_->SetProgressBar(Share(currentXp_));
    }
    currentXp_ = xp;
    ShowProgress();
    co_await Fill(Share(xp));
    foundation::SetData<foundation::Xp>(xp);
    foundation::SetData<foundation::Level>(currentLevel_);
}

Task<> XpProgressionPresenter::Fill(double amount) {
    return xpPresentation_->AnimateProgressBar(amount).Bind(filling_).Finished();
}

double XpProgressionPresenter::Share(int xp) const {
    auto& levels = ServiceLocator::Find<XpSystemManager>();
    auto* from = levels.GetXpLevelData(currentLevel_);
    auto* to = levels.GetXpLevelData(currentLevel_ + 1);
    // Two levels with the same start would divide by zero.
    if (!from || (to && to->StartXp == from->StartXp)) return 0;
    return to ? double(xp - from->StartXp) / (to->StartXp - from->StartXp) : 1;  // the last level is always full
}

void XpProgressionPresenter::ShowLevel(int index) {
    currentLevel_ = index;
    xpPresentation_->UpdateLevelText(index);
    ShowProgress();
}

void XpProgressionPresenter::ShowProgress() {
    auto& levels = ServiceLocator::Find<XpSystemManager>();
    auto *from = levels.GetXpLevelData(currentLevel_), *to = levels.GetXpLevelData(currentLevel_ + 1);
    if (from && to)
        xpPresentation_->UpdateProgressText(currentXp_ - from->StartXp, to->StartXp - from->StartXp);
    else
        xpPresentation_->ClearProgressText();
}

}  // namespace account
