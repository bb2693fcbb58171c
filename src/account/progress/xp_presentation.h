#pragma once
#include "engine/motion/tween.h"
#include "engine/view/slider.h"

namespace account {

/// The player's level on a badge, and a bar for how far it is. An XpProgressionPresenter tells it what to show.
class XpPresentation final : public engine::Component {
public:
    static const engine::TypeOf<XpPresentation> type;
    void OnCreate() override { levelIcon->SetActive(false); }  // until the level is known
    void SetProgressBar(double fillAmount) { progressBar->amount = fillAmount; }
    engine::Tween AnimateProgressBar(double fillAmount);
    void UpdateLevelText(int index);
    void AnimateLevelUp();
    /// What the player has of the experience that this level takes. The last level has no such numbers.
    void UpdateProgressText(int gained, int needed);
    void ClearProgressText();

private:
    engine::Ref<engine::ProgressBar> progressBar;
    engine::Ref<engine::Label> level, progressText;
    engine::Ref<engine::Node> levelIcon;
};

}  // namespace account
