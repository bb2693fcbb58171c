#pragma once
#include "engine/kernel/task.h"
#include "engine/view/slider.h"

namespace account {

/// The player's level, and a bar for how far it is. What was gained since it last showed fills the bar up, level by
/// level.
class XpPresentation final : public engine::Component {
public:
    static const engine::TypeOf<XpPresentation> type;
    /// Call it when "xp" is ready in the FeatureInitBufferService.
    void Setup();
    void AddXp(int xpAmount);

private:
    engine::Task<> FillUpTo(int xp);
    engine::Task<> Fill(double amount);
    double Share(int xp) const;  // of the current level
    void ShowLevel(int index);
    void ShowProgress();

    engine::Ref<engine::ProgressBar> progressBar;
    engine::Ref<engine::Label> level, progressText;
    engine::Ref<engine::Node> levelIcon;
    int currentXp_ = 0, currentLevel_ = 0;
    engine::Lifetime filling_{this};
};

}  // namespace account
