#include "account/progress/xp_presentation.h"

#include "account/progress/xp_system_manager.h"
#include "engine/motion/tween.h"
#include "foundation/data/data_manager.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::ServiceLocator;

namespace account {

const TypeOf<XpPresentation> XpPresentation::type{
    "XpPresentation",
    {Field("progressBar", &XpPresentation::progressBar), Field("level", &XpPresentation::level),
     Field("levelIcon", &XpPresentation::levelIcon), Optional("progressText", &XpPresentation::progressText)}};

namespace {

constexpr double kFillSeconds = 0.85;
constexpr double kPauseAfterLevelUp = 0.25;

}  // namespace

void XpPresentation::Setup() {
    auto& levels = ServiceLocator::Find<XpSystemManager>();
    const int now = levels.thisPlayersXp ? levels.thisPlayersXp->CurrentXp : 0;
    currentXp_ = foundation::Data<foundation::Xp>();
    // At the first time in a run, the last step is enough to see.
    if (currentXp_ == 0)
        if (auto* before = levels.GetXpLevelData(levels.FetchCurrentLevel(now) - 1)) currentXp_ = before->StartXp;
    ShowLevel(levels.FetchCurrentLevel(currentXp_));
    progressBar->amount = Share(currentXp_);
    AddXp(now - currentXp_);
}

void XpPresentation::AddXp(int xpAmount) {
    if (xpAmount < 1) return;
    filling_.End();
    FillUpTo(currentXp_ + xpAmount).StopWith(filling_);
}

Task<> XpPresentation::FillUpTo(int xp) {
    auto& levels = ServiceLocator::Find<XpSystemManager>();
    while (true) {
        auto* next = levels.GetXpLevelData(currentLevel_ + 1);
        if (!next || xp < next->StartXp) break;
        currentXp_ = next->StartXp;
        auto full = Fill(1);
        co_await full;
        ShowLevel(currentLevel_ + 1);
        Tween::PunchScale(level->GetNode(), {0.6, 0.6}, 0.3, 5, 0.5);
        Tween::PunchScale(*levelIcon, {1, 1}, 0.3, 5, 0.5);
        co_await RealSeconds(kPauseAfterLevelUp);
        progressBar->amount = Share(currentXp_);
    }
    currentXp_ = xp;
    ShowProgress();
    auto filled = Fill(Share(xp));
    co_await filled;
    foundation::SetData<foundation::Xp>(xp);
    foundation::SetData<foundation::Level>(currentLevel_);
}

Task<> XpPresentation::Fill(double amount) {
    return Tween::FillTo(*progressBar, amount, kFillSeconds).SetEase(Ease::OutQuad).Bind(filling_).Finished();
}

double XpPresentation::Share(int xp) const {
    auto& levels = ServiceLocator::Find<XpSystemManager>();
    auto* from = levels.GetXpLevelData(currentLevel_);
    auto* to = levels.GetXpLevelData(currentLevel_ + 1);
    if (!from || (to && to->StartXp == from->StartXp)) return 0;
    return to ? double(xp - from->StartXp) / (to->StartXp - from->StartXp) : 1;  // the last level is always full
}

void XpPresentation::ShowLevel(int index) {
    currentLevel_ = index;
    level->SetText(ui::NumberText(index));
    ShowProgress();
}

/// The experience within this level, and how much the next one needs. The last level has no numbers.
void XpPresentation::ShowProgress() {
    if (!progressText) return;
    auto& levels = ServiceLocator::Find<XpSystemManager>();
    auto *from = levels.GetXpLevelData(currentLevel_), *to = levels.GetXpLevelData(currentLevel_ + 1);
    if (!from || !to) return progressText->SetText("");
    progressText->SetKey("home.level_progress",
                         {ui::NumberText(currentXp_ - from->StartXp), ui::NumberText(to->StartXp - from->StartXp)});
}

}  // namespace account
