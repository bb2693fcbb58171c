#pragma once
#include "account/progress/xp_presentation.h"
#include "engine/kernel/task.h"

namespace account {

/// Shows the player's experience. What was gained since it last showed fills the bar up, level by level.
class XpProgressionPresenter final : public engine::Object {
public:
    explicit XpProgressionPresenter(XpPresentation& xpPresentation)
        : xpPresentation_(&xpPresentation), filling_(&xpPresentation) {}
    /// Call it when "xp" is ready in the FeatureInitBufferService, and again when the player may have gained some.
    void Setup();
    void AddXp(int xpAmount);

private:
    engine::Task<> ProcessLevelUps(int xp);
    engine::Task<> Fill(double amount);
    double Share(int xp) const;  // of the current level
    void ShowLevel(int index);
    void ShowProgress();

    engine::Ref<XpPresentation> xpPresentation_;
    int currentXp_ = 0, currentLevel_ = 0;
    engine::Lifetime filling_;
};

}  // namespace account
