#include "lobby/friendly/popup_friendly_match_setting.h"

#include "engine/motion/tween.h"
#include "engine/view/pointer.h"
#include "foundation/data/data_manager.h"
#include "hosted/popups/popup_role_description.h"
#include "hosted/screen/match_art.h"
#include "hosted/wire/records.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "match/core/assets/match_assets.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::Data;
using foundation::SetData;

namespace lobby {

using SettingPopup = Popup_FriendlyMatchSetting;

const TypeOf<Popup_FriendlyMatchSetting> Popup_FriendlyMatchSetting::type{
    "Features.FriendlyMatch.Popup_FriendlyMatchSetting",
    {Base<ui::BasePopup>(), Field("scenariosView", &SettingPopup::scenariosView),
     Field("allRolesObj", &SettingPopup::allRolesObj), Field("steppers", &SettingPopup::steppers),
     Field("guestNote", &SettingPopup::guestNote),
     Field("firstComingSoonScenarioIndex", &SettingPopup::firstComingSoonScenarioIndex),
     Field("spacingAmount", &SettingPopup::spacingAmount),
     Operation("OnClickLeftScenarioButton", &SettingPopup::OnClickLeftScenarioButton),
     Operation("OnClickRightScenarioButton", &SettingPopup::OnClickRightScenarioButton),
     Operation("SubmitSetting", &SettingPopup::SubmitSetting)}};

namespace {

constexpr int kTimeStep = 5;
constexpr double kChosenCardScale = 1.25, kScenarioChangeSeconds = 0.5, kDissolveSlowness = 4;

/// Moves a number of each picture below the node to a value.
void MovePictures(Node& node, double Image::* number, double to, double seconds) {
    for (Image* picture : node.FindAll<Image>()) {
        Tween::Kill(*picture);
        if (seconds > 0)
            Tween::Number(*picture, picture->*number, to, seconds, [=](double now) { picture->*number = now; });
        else
            picture->*number = to;
    }
}

}  // namespace

void Popup_FriendlyMatchSetting::Setup() {
    using namespace foundation;
    if (Data<FriendlyMatchSettingScenario>() < 0) Store();
    if (CanChoose(Data<FriendlyMatchSettingScenario>())) currentScenario_ = Data<FriendlyMatchSettingScenario>();
    times_ = {Data<FriendlyMatchSettingTurnTime>(), Data<FriendlyMatchSettingChallengeTime>(),
              Data<FriendlyMatchSettingDefenceTime>()};
    for (Time time : {Turn, Challenge, Defence}) {
        Node& row = steppers->Child(time);
        row.At("Up").Find<Button>()->clicked.Add(this, [=, this] { Step(time, kTimeStep); });
        row.At("Down").Find<Button>()->clicked.Add(this, [=, this] { Step(time, -kTimeStep); });
        row.At("Value").Find<Label>()->SetText(ui::NumberText(times_[time]));
    }
    guestNote->SetActive(!LobbyService().AmIOwnerOfALobby());
    scenariosView->rect.position.x = -spacingAmount * currentScenario_;
    for (int scenario = 0; scenario < std::ssize(scenariosView->Children()); ++scenario)
        ShowScenario(scenario, scenario == currentScenario_, 0);
}

bool Popup_FriendlyMatchSetting::CanChoose(int scenario) const {
    return scenario >= 0 && scenario < firstComingSoonScenarioIndex && scenario < std::ssize(scenariosView->Children());
}

void Popup_FriendlyMatchSetting::ChangeScenario(int next) {
    if (isChangingScenario_ || !CanChoose(next)) return;
    isChangingScenario_ = true;
    ShowScenario(std::exchange(currentScenario_, next), /*isChosen=*/false, kScenarioChangeSeconds);
    ShowScenario(next, /*isChosen=*/true, kScenarioChangeSeconds);
    Tween::MoveX(*scenariosView, -spacingAmount * next, kScenarioChangeSeconds)
        .SetEase(Ease::OutCubic)
        .OnComplete(this, [this] { isChangingScenario_ = false; });
}

void Popup_FriendlyMatchSetting::ShowScenario(int scenario, bool isChosen, double seconds) {
    Node& card = scenariosView->Child(std::size_t(scenario));
    const double scale = isChosen ? kChosenCardScale : 1;
    Tween::Scale(card, {scale, scale}, seconds);
    MovePictures(card, &Image::grey, isChosen ? 0 : 1, seconds);
    if (scenario >= std::ssize(allRolesObj->Children())) return;
    Node& roles = allRolesObj->Child(std::size_t(scenario));
    roles.SetActive(isChosen);
    MovePictures(roles, &Image::dissolve, isChosen ? 0 : 1, isChosen ? seconds * kDissolveSlowness : 0);
}

void Popup_FriendlyMatchSetting::Step(Time time, int seconds) {
    const int next = times_[time] + seconds;
    if (seconds > 0 ? next > hosted::SpeakingTimes::kLongest : next < hosted::SpeakingTimes::kShortest) return;
    times_[time] = next;
    steppers->Child(time).At("Value").Find<Label>()->SetText(ui::NumberText(next));
}

void Popup_FriendlyMatchSetting::Store() const {
    SetData<foundation::FriendlyMatchSettingScenario>(currentScenario_);
    SetData<foundation::FriendlyMatchSettingTurnTime>(times_[Turn]);
    SetData<foundation::FriendlyMatchSettingChallengeTime>(times_[Challenge]);
    SetData<foundation::FriendlyMatchSettingDefenceTime>(times_[Defence]);
}

void Popup_FriendlyMatchSetting::SubmitSetting() {
    Store();
    Close({}, kCloseDelay);
}

/// Turns swipes over the scenarios, and taps on their outer thirds, into a change of scenario.
class GameScenariosView final : public Component, public PressHandler, public DragHandler {
public:
    static const TypeOf<GameScenariosView> type;

    void OnDragEnd(Touch& touch) override {
        constexpr double kShortestSwipe = 10;
        const double distance = touch.screen.x - touch.start.x;
        if (distance > kShortestSwipe) Owner().OnClickLeftScenarioButton();
        if (distance < -kShortestSwipe) Owner().OnClickRightScenarioButton();
    }

    void OnClick(Touch& touch) override {
        const double x = touch.In(GetNode()).x, halfOfMiddle = GetNode().rect.Size().x / 6;
        if (x < -halfOfMiddle) Owner().OnClickLeftScenarioButton();
        if (x > halfOfMiddle) Owner().OnClickRightScenarioButton();
    }

private:
    Popup_FriendlyMatchSetting& Owner() const { return *GetNode().FindAbove<Popup_FriendlyMatchSetting>(); }
};

const TypeOf<GameScenariosView> GameScenariosView::type{"Features.FriendlyMatch.GameScenariosView", {}};

/// A role of a scenario. A tap explains it.
class RoleController final : public Component {
public:
    static const TypeOf<RoleController> type;

    void OnCreate() override {
        const auto& asset = match::GetAsset(hosted::ToRoleType(role));
        icon->sprite = asset.roleIcon;
        roleName->SetText(asset.RoleName());
    }

private:
    /// The book holds all roles that there are cards of.
    void OnIconClick() {
        std::vector<foundation::RoleList> roles;
        for (auto& card : hosted::RoleCardsConfigs::GetConfig())
            roles.push_back(card.role);
        if (auto* book = foundation::Popups().OpenPopup<hosted::Popup_RoleDescription>()) book->Setup(roles, role);
    }

    foundation::RoleList role = foundation::RoleList::NormalCitizen;
    Ref<Image> icon;
    Ref<Label> roleName;
};

const TypeOf<RoleController> RoleController::type{
    "Features.FriendlyMatch.RoleController",
    {Field("role", &RoleController::role), Field("icon", &RoleController::icon),
     Field("roleName", &RoleController::roleName), Operation("OnIconClick", &RoleController::OnIconClick)}};

}  // namespace lobby
