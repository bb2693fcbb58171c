#include "rewards/achievements/achievement_presenters.h"

#include <set>

#include "assets/images/remote_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "rewards/achievements/achievement_manager.h"
#include "ui/loading/decoration.h"
#include "ui/loading/loading_overlay.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::ServiceLocator;

namespace rewards {

using LevelSlot = SingleAchievementPresenter;

const TypeOf<Popup_Achievement> Popup_Achievement::type{
    "Features.LayerTwo.Achievement.Popup_Achievement",
    {Base<BasePopup>(), Field("titleRichText", &Popup_Achievement::titleRichText),
     Field("descriptionRichText", &Popup_Achievement::descriptionRichText),
     Field("achievementImage", &Popup_Achievement::achievementImage)}};
const TypeOf<SingleAchievementPresenter> SingleAchievementPresenter::type{
    "Features.LayerTwo.ComingSoonPage.SingleAchievementPresenter",
    {Field("Disable", &LevelSlot::Disable), Field("InProgress", &LevelSlot::InProgress),
     Field("Compelete", &LevelSlot::Compelete), Field("InProgressBackground", &LevelSlot::InProgressBackground),
     Field("InProgressImage", &LevelSlot::InProgressImage), Field("InprogressSlider", &LevelSlot::InprogressSlider),
     Field("CompeleteImage", &LevelSlot::CompeleteImage), Field("SliderText", &LevelSlot::SliderText),
     Field("CompeleteText", &LevelSlot::CompeleteText), Field("TextBackGround", &LevelSlot::TextBackGround),
     Operation("OpenPopupAction", &LevelSlot::OpenPopupAction)}};
const TypeOf<AchievementBasePresenter> AchievementBasePresenter::type{
    "Features.LayerTwo.Achievement.AchievementBasePresenter",
    {Field("singleAchievementPresenters", &AchievementBasePresenter::singleAchievementPresenters),
     Field("baseAchievementTitle", &AchievementBasePresenter::baseAchievementTitle),
     Field("DotweenTime", &AchievementBasePresenter::DotweenTime)}};

namespace {

Tween RevealState(CanvasGroup& state) {
    constexpr double kDelaySeconds = 0.5, kFadeSeconds = 1;
    state.GetNode().SetActive(true);
    return Tween::Fade(state, 1, kFadeSeconds).SetDelay(kDelaySeconds);
}

void ReportMissingPicture() { ServiceLocator::Find<AchievementManager>().CreateErrorPopUp(); }

}  // namespace

void Popup_Achievement::Setup(const std::string& title, const std::string& description, Task<Sprite> picture) {
    titleRichText->SetText(title);
    descriptionRichText->SetText(description);
    assets::RemoteImage::SetSpriteWhenLoaded(*achievementImage, std::move(picture));
}

void SingleAchievementPresenter::RequestDownloadImage(Image& image, const std::string& url,
                                                      Callback<void()> onArrived) {
    assets::RemoteImage::SetRemoteImage(image, url, {this, [onArrived](auto&&...) { onArrived(); }},
                                        {this, ReportMissingPicture});
}

void SingleAchievementPresenter::SetUpDisable(const AchievementDataModel& level) {
    level_ = level;
    RequestDownloadImage(*Disable, level.imageModel.disableLink);
}

void SingleAchievementPresenter::SetupObtained(const std::string& imageUrl, int count) {
    TextBackGround->SetActive(count > 0);
    CompeleteText->SetKey("prizes.achievements.times", {ui::NumberText(count)});
    RequestDownloadImage(*CompeleteImage, imageUrl, {this, [this] { RevealState(*Compelete); }});
}

void SingleAchievementPresenter::SetUpInProgress(const AchievementImageModel& pictures, int value, int threshold,
                                                 double fillSeconds) {
    const double progress = std::clamp(double(value) / std::max(threshold, 1), 0.0, 1.0);
    const auto fill = [this, progress, fillSeconds] {
        for (auto& image : {InprogressSlider, InProgressImage})
            Tween::FillTo(*image, progress, fillSeconds).SetEase(Ease::OutCirc);
    };
    SliderText->SetText(ui::NumberText(threshold) + " / " + ui::NumberText(value));
    RequestDownloadImage(*InProgressBackground, pictures.inProgressLink);
    RequestDownloadImage(*InProgressImage, pictures.compeleteLink,
                         {this, [this, fill] { RevealState(*InProgress).OnComplete(this, fill); }});
}

void SingleAchievementPresenter::OpenPopupAction() {
    if (!opening_ || opening_->Done()) opening_ = OpenDetails();
}

Task<> SingleAchievementPresenter::OpenDetails() {
    auto picture = assets::RemoteImage::Load(level_.imageModel.compeleteLink);
    if (!assets::RemoteImage::TryGetReady(level_.imageModel.compeleteLink)) {
        const ui::Loading loading(Texts::Get("busy.picture"));
        co_await ui::WaitForDecoration(picture);
    }
    const AchievementBaseModel& base = level_.achievementBaseModel;
    foundation::Popups().OpenPopup<Popup_Achievement>()->Setup(base.Name, base.Description, picture);
}

void AchievementBasePresenter::Setup(int baseId, const AllAchievementDataModel& allAchievement) {
    achievementBaseId_ = baseId;
    baseAchievementTitle->SetText(allAchievement.GetAchievementBaseWithAchievementBaseId(baseId)->Name);
    const auto levels = allAchievement.GetAllAchievementWithAchievementBaseId(baseId);
    for (std::size_t i = 0; i < singleAchievementPresenters.size(); ++i) {
        singleAchievementPresenters[i]->GetNode().SetActive(i < levels.size());
        if (i < levels.size()) singleAchievementPresenters[i]->SetUpDisable(levels[i]);
    }
}

void AchievementBasePresenter::SetUpUserAchievement(const SelfAchievementDataModel& own) {
    auto slot = singleAchievementPresenters.begin();
    int offset = 0;
    for (auto& level : own.GetAllObtainedAchievementWithAchievementBaseId(achievementBaseId_)) {
        if (slot == singleAchievementPresenters.end()) return;
        (*slot++)->SetupObtained(level.imageModel.compeleteLink, level.Threshold - offset);
        offset = level.Threshold;
    }
    const auto next = own.GetAllInProgressAchievementWithAchievementBaseId(achievementBaseId_);
    if (next.empty() || slot == singleAchievementPresenters.end()) return;
    (*slot)->SetUpInProgress(next[0].imageModel, next[0].Value - offset, next[0].Threshold - offset, DotweenTime);
}

void AchievementBasePresenter::SetUpOtherUserAchievement(const OtherUserAchievmentsModel& other) {
    const auto earned = other.GetAllObtainedAchievementWithAchievementBaseId(achievementBaseId_);
    for (std::size_t i = 0; i < std::min(earned.size(), singleAchievementPresenters.size()); ++i)
        singleAchievementPresenters[i]->SetupObtained(earned[i].imageModel.compeleteLink, 0);
}

void AchievementManagerPresenter::OnEnable() {
    auto& manager = ServiceLocator::Find<AchievementManager>();
    manager.OnCleanCallBack.Add(&WhileEnabled(), [this] { rows_.clear(); });
    manager.OnRecieveAllAchievementCallBack.Add(&WhileEnabled(), [this](auto& all) { CreateAchivementBases(all); });
    manager.OnRecieveUserAchievementCallBack.Add(&WhileEnabled(), [this](auto& own) {
        for (auto& row : rows_)
            row->SetUpUserAchievement(own);
    });
    manager.OnRecieveOtherUserAchievementCallBack.Add(&WhileEnabled(), [this](auto& other) {
        for (auto& row : rows_)
            row->SetUpOtherUserAchievement(other);
    });
}

void AchievementManagerPresenter::CreateAchivementBases(const AllAchievementDataModel& allAchievement) {
    std::set<int> built;
    for (auto& level : allAchievement.AllAchievementData) {
        if (!built.insert(level.achievementBaseModel.Id).second) continue;
        rows_.push_back(&Templates::Build<AchievementBasePresenter>(GetNode()));
        rows_.back()->Setup(level.achievementBaseModel.Id, allAchievement);
    }
    if (built.empty()) Templates::Build("Achievements_Empty", GetNode());
}

}  // namespace rewards
