#include "rewards/achievements/achievement_page_controller.h"

#include "foundation/devtools/dev_options.h"
#include "rewards/achievements/achievement_manager.h"
#include "ui/util/presenter_utility.h"

namespace rewards {

const engine::TypeOf<AchievementPageController> AchievementPageController::type{
    "Features.Achievement.AchievementPageController",
    {engine::Base<ui::BasePopup>(), engine::Field("ContentParent", &AchievementPageController::ContentParent),
     engine::Field("header", &AchievementPageController::header),
     engine::Operation("ClosePopup", &AchievementPageController::ClosePopup)}};

namespace {

/// How much wider than its place the header is.
constexpr double kHeaderOnPhones = 50, kHeaderOnTablets = -250;

void OpenAchievements() {
    if (auto* popup = foundation::Popups().OpenPopup<AchievementPageController>()) popup->Setup({});
}

const devtools::DevelopmentOptionsDefinition kOptions{"Features.Achievement.AchievementPageDevOptions",
                                                      {{"Popups", "Open Achievements", OpenAchievements}}};

}  // namespace

void AchievementPageController::Setup(engine::Callback<void()> PrepareDoneCallback) {
    ContentParent->DestroyChildren();
    foundation::ServiceLocator::Find<AchievementManager>().StartShowingAchievment();
    header->rect.sizeDelta.x = ui::PresenterUtility::CalcPresenterScale(kHeaderOnPhones, kHeaderOnTablets).width;
    PrepareDoneCallback();
}

}  // namespace rewards
