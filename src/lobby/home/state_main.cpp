#include "lobby/home/state_main.h"

#include "engine/app/app.h"
#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "engine/kernel/world.h"
#include "engine/view/layout.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/diagnostics/probes.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "lobby/friendly/friendly_match_join_flow_handler_service.h"
#include "lobby/join/hosted_rejoin.h"
#include "lobby/matchmaking/running_match.h"
#include "ui/navigation/navigation_controller.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/util/first_frames.h"

using namespace engine;
using foundation::FlagsHolder;
using foundation::Raise;

namespace lobby {

const TypeOf<State_Main> State_Main::type{
    "Features.MainPage.State_Main",
    {Base<ui::SinglePageController>(), Field("rightSideIconsParent", &State_Main::rightSideIconsParent),
     Field("leftSideIconsParent", &State_Main::leftSideIconsParent), Field("bannersParent", &State_Main::bannersParent),
     Field("sky", &State_Main::sky), Field("figures", &State_Main::figures), Field("hill", &State_Main::hill),
     Field("controls", &State_Main::controls), Field("changeMode", &State_Main::changeMode),
     Operation("OnStartPressed", &State_Main::OnStartPressed),
     Operation("OnGameModePressed", &State_Main::OnGameModePressed)}};

namespace {

constexpr double kLongestRejoinCheckSeconds = 3;  // a game server that is slower must not hold the home page up

constexpr double kIconsTopGap = 60;
constexpr double kIconsFloor = 650;  // the last icon's word ends above the game mode's row
constexpr double kIconPitch = 192;
constexpr double kSmallestIconScale = 0.7;

/// Icons that don't fit into their side's height shrink, and then begin a second column further in.
void FitIcons(Node& icons, ui::HomeIcon::Side side, int count, double room) {
    const double scale = std::clamp(room / (kIconPitch * std::max(count, 1)), kSmallestIconScale, 1.0);
    const int rows = std::max(1, int((room + 1) / (kIconPitch * scale)));
    const int columns = std::max(1, (count + rows - 1) / rows);
    auto& grid = *icons.Find<GridGroup>();
    grid.rows = std::clamp(count, 1, rows);
    grid.from_right = side == ui::HomeIcon::Side::Right;
    icons.rect.SetWidth(kIconPitch * columns);
    icons.rect.scale = {scale, scale};
    Layout::Mark(icons);
}

void SetBadge(Node& badge, const std::string& text) {
    badge.SetActive(!text.empty());
    badge.At("Text").Find<Label>()->SetText(utf8::PersianDigits(text));
}

}  // namespace

void State_Main::OnCreate() {
    board = &foundation::ServiceLocator::Find<ui::HomeBoard>();
    board->changed.Add(this, [this] { ShowBoard(); });
    bannersParent->children_changed.Add(this, [this] { Arrange(); });
    Arrange();
}

void State_Main::OnStart() {
    ShowBoard();
    Begin().Forget();
}

Task<> State_Main::Begin() {
    for (auto* parts = GetNode().Find<ui::AppearInTurn>(); parts && !parts->Done();)
        co_await NextFrame();
    if (auto* flow = foundation::ServiceLocator::TryFind<MatchJoinFlowHandlerService>()) {
        auto rejoining = RejoinHostedMatchIfAny(*flow);
        if (co_await rejoining) co_return;
    }
    if (auto* flow = foundation::ServiceLocator::TryFind<FriendlyMatchJoinFlowHandlerService>()) {
        auto rejoining = flow->RejoinFriendlyMatchIfAny();
        if (co_await rejoining) co_return;
    }
    // The way back into a running match is queued before the popups that the event brings.
    if (auto* running = foundation::ServiceLocator::TryFind<RunningMatch>()) {
        auto checked = running->OfferAtHome();
        co_await WhenAny(checked, RealSeconds(kLongestRejoinCheckSeconds));
    }
    Raise(foundation::MainMenuLoaded_GameStartupEvent(), this);
    FlagsHolder::Get().IsMainMenuLoaded = true;
    foundation::MetaReadinessProbe::NotifyMainMenuLoaded();
    foundation::MetaReadinessProbe::NotifyCtaInteractable();
    if (std::exchange(FlagsHolder::Get().MustFindMatchAutomatically, false)) OnStartPressed();
}

/// The village stands on a line above the controls, and its moon fills what is free up to the HUD or the banners.
void State_Main::Arrange() {
    const double height = GetNode().rect.Size().y, more = std::max(0.0, height - 1920);
    const double top = height - (bannersParent->Children().empty() ? 240 : 520), ground = 740 + 0.32 * more;
    const double size = std::clamp((top - ground) / 640, 0.6, 1.15);
    controls->rect.position.y = 0.14 * more;
    figures->rect.position.y = ground;
    figures->rect.scale = {size, size};
    hill->rect.position.y = ground - 55;
    sky->horizon = ground - 80 - height / 2;
    sky->moon_radius = 296 * size;
    sky->moon = {0, ground + 292 * size - height / 2};
    const double iconsTop = top - kIconsTopGap;
    const double room = iconsTop - controls->rect.position.y - kIconsFloor;
    for (auto [icons, side] : {std::pair(rightSideIconsParent, ui::HomeIcon::Side::Right),
                               std::pair(leftSideIconsParent, ui::HomeIcon::Side::Left)}) {
        icons->rect.position.y = iconsTop - height;
        if (board) FitIcons(*icons, side, int(board->Icons(side).size()), room);
    }
}

void State_Main::ShowBoard() {
    for (auto& icon : std::exchange(icons_, {}))
        if (icon) icon->Destroy();
    ShowIcons(*rightSideIconsParent, ui::HomeIcon::Side::Right);
    ShowIcons(*leftSideIconsParent, ui::HomeIcon::Side::Left);
    Arrange();
    changeMode->SetKey(board->Serves(ui::HomeButton::GameMode) ? "home.mode.change" : "home.mode.help");
    if (auto* bar = World::Get().Find<ui::NavigationController>(true))
        for (auto* item : bar->GetNode().FindAll<ui::NavigationItemPresenter>())
            SetBadge(item->GetNode().At("Badge"), board->Badge(item->refrencePage));
}

void State_Main::ShowIcons(Node& parent, ui::HomeIcon::Side side) {
    for (auto& icon : board->Icons(side)) {
        Node& node = Templates::Build(icon.view, parent);
        node.name = icon.name;
        node.At("Picture").Find<Image>()->sprite = Sprite::Named(icon.picture);
        Label& text = *node.At("Text").Find<Label>();
        if (icon.text.starts_with('@'))
            text.SetKey(icon.text.substr(1));
        else
            text.SetText(icon.text);
        SetBadge(node.At("Badge"), icon.badge);
        node.Find<Button>()->clicked.Add(icon.action);
        icons_.push_back(&node);
        icon.setup(node);
    }
}

/// With no other mode to choose, the card explains this one.
void State_Main::OnGameModePressed() {
    if (!board->Press(ui::HomeButton::GameMode)) board->Press(ui::HamburgerMenuItems::TEXT_TUTORIAL);
}

void State_Main::OnBackButtonPressed() {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    ui::Popup_Message::Show({.Title = PopupTexts::title_ExitApp,
                             .Content = PopupTexts::message_ExitApp,
                             .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_ExitApp,
                             .CancelButtonTitle = PopupTexts::cancelButtonTitle_ExitApp,
                             .ConfirmButtonAction = [] {},
                             .CancelButtonAction = [] { App::Quit(); }});
}

}  // namespace lobby
