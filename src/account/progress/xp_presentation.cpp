/*
 * Shows the level and the progress bar from values that the caller has already worked out. The
 * badge is hidden until the first UpdateLevelText. The progress text is optional in the layout, so
 * its methods do nothing without it.
 */
#include "account/progress/xp_presentation.h"

#include "ui/util/number_text.h"

using namespace engine;

namespace account {

const TypeOf<XpPresentation> XpPresentation::type{
    "XpPresentation",
    {Field("progressBar", &XpPresentation::progressBar), Field("level", &XpPresentation::level),
     Field("levelIcon", &XpPresentation::levelIcon), Optional("progressText", &XpPresentation::progressText)}};

Tween XpPresentation::AnimateProgressBar(double fillAmount) {
    constexpr double kFillSeconds = 0.85;
    // The tween is handed back so that the presenter can stop it or wait for its end.
    return Tween::FillTo(*progressBar, fillAmount, kFillSeconds).SetEase(Ease::OutQuad);
}

void XpPresentation::UpdateLevelText(int index) {
    levelIcon->SetActive(true);
    level->SetText(ui::NumberText(index));
}

void XpPresentation::AnimateLevelUp() {
    Tween::PunchScale(level->GetNode(), {0.6, 0.6}, 0.3, 5, 0.5);
    Tween::PunchScale(*levelIcon, {1, 1}, 0.3, 5, 0.5);
}

void XpPresentation::UpdateProgressText(int gained, int needed) {
    if (progressText) progressText->SetKey("home.level_progress", {ui::NumberText(gained), ui::NumberText(needed)});
}

void XpPresentation::ClearProgressText() {
    if (progressText) progressText->SetText("");
}

}  // namespace account
