/*
 * Prepares the achievements popup by emptying it, asking the registered source to fill it, sizing
 * the header and then reporting back to the caller.
 */
#include "ui/popups/achievement_page_controller.h"

#include "foundation/devtools/dev_options.h"
#include "ui/util/presenter_utility.h"

namespace ui {

using Achievements = AchievementPageController;

const engine::TypeOf<Achievements> Achievements::type{
    "Features.Achievement.AchievementPageController",
    {engine::Base<BasePopup>(), engine::Field("ContentParent", &Achievements::ContentParent),
     engine::Field("header", &Achievements::header), engine::Operation("ClosePopup", &Achievements::ClosePopup)}};

namespace {

/// How much wider than its place the header is.
constexpr double kHeaderOnPhones = 50, kHeaderOnTablets = -250;

void OpenAchievements() {
    if (auto* popup = foundation::Popups().OpenPopup<Achievements>()) popup->Setup({});
}

const devtools::DevelopmentOptionsDefinition kOptions{"Features.Achievement.AchievementPageDevOptions",
                                                      {{"Popups", "Open Achievements", OpenAchievements}}};

}  // namespace

void Achievements::Setup(engine::Callback<void()> PrepareDoneCallback) {
    // Old entries go before the source starts; in the other order, entries that a source adds at
    // once would be destroyed too.
    ContentParent->DestroyChildren();
    // Without a registered source the popup stays empty, but the rest of the setup still runs and
    // the caller is still called back.
    if (auto* source = foundation::ServiceLocator::TryFind<AchievementSource>()) source->StartShowingAchievment();
    header->rect.size_delta.x = PresenterUtility::CalcPresenterScale(kHeaderOnPhones, kHeaderOnTablets).width;
    PrepareDoneCallback();
}

}  // namespace ui
