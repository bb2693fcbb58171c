#pragma once
#include "engine/view/graphics.h"
#include "rewards/achievements/achievement_models.h"
#include "ui/popups/base_popup.h"

namespace rewards {

/// One level, with its picture, title and description.
class Popup_Achievement final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_Achievement> type;
    void Setup(const std::string& title, const std::string& description, engine::Task<engine::Sprite> picture);

private:
    engine::Ref<engine::Label> titleRichText, descriptionRichText;
    engine::Ref<engine::Image> achievementImage;
};

/// A level's slot. The locked picture is always there; the other states fade in over it when their pictures arrive.
class SingleAchievementPresenter final : public engine::Component {
public:
    static const engine::TypeOf<SingleAchievementPresenter> type;
    void SetUpDisable(const AchievementDataModel& level);
    /// A count of 0 is not shown.
    void SetupObtained(const std::string& imageUrl, int count);
    void SetUpInProgress(const AchievementImageModel& pictures, int value, int threshold, double fillSeconds);
    void OpenPopupAction();

private:
    void RequestDownloadImage(engine::Image& image, const std::string& url, engine::Callback<void()> onArrived = {});
    engine::Task<> OpenDetails();

    engine::Ref<engine::Image> Disable;
    engine::Ref<engine::CanvasGroup> InProgress, Compelete;
    engine::Ref<engine::Image> InProgressBackground, InProgressImage, InprogressSlider, CompeleteImage;
    engine::Ref<engine::Label> SliderText, CompeleteText;
    engine::Ref<engine::Node> TextBackGround;
    AchievementDataModel level_;
    std::optional<engine::Task<>> opening_;
};

/// The row of one base. Each slot counts from the level before it.
class AchievementBasePresenter final : public engine::Component {
public:
    static const engine::TypeOf<AchievementBasePresenter> type;
    void Setup(int baseId, const AllAchievementDataModel& allAchievement);
    void SetUpUserAchievement(const SelfAchievementDataModel& own);
    void SetUpOtherUserAchievement(const OtherUserAchievmentsModel& other);

private:
    std::vector<engine::Ref<SingleAchievementPresenter>> singleAchievementPresenters;
    engine::Ref<engine::Label> baseAchievementTitle;
    double DotweenTime = 1;
    int achievementBaseId_ = 0;
};

/// Lies on the page's content, and fills it with what the AchievementManager loads.
class AchievementManagerPresenter final : public engine::Component {
public:
    void OnEnable() override;

private:
    void CreateAchivementBases(const AllAchievementDataModel& allAchievement);
    std::vector<engine::Ref<AchievementBasePresenter>> rows_;
};

}  // namespace rewards
