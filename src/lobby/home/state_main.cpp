#include "lobby/home/state_main.h"

#include "engine/app/app.h"
#include "engine/kernel/world.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/application/feature_setup.h"
#include "foundation/diagnostics/probes.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "lobby/home/home_icon.h"
#include "lobby/home/popup_more_icons.h"
#include "lobby/matchmaking/running_match.h"
#include "ui/navigation/navigation_controller.h"
#include "ui/popups/popup_message.h"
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
     Field("start", &State_Main::start), Operation("OnStartPressed", &State_Main::OnStartPressed),
     Operation("OnGameModePressed", &State_Main::OnGameModePressed)}};

namespace {

constexpr double kLongestRejoinCheckSeconds = 3;  // a game server that is slower must not hold the home page up

constexpr double kLongestStartupWaitSeconds = 15;  // for what a start-up task loads
constexpr const char* kMatchTypesKey = "matchTypeDiscountData";

/// Whether a start-up task still has to bring what the key stands for.
bool IsAwaited(const std::string& featureKey) {
    const auto& tasks = foundation::FeatureSetup::Get().startupTasks;
    const auto* startup = foundation::ServiceLocator::TryFind<foundation::FeatureInitBufferService>();
    return startup && !startup->IsReady(featureKey) &&
           std::ranges::any_of(tasks, [&](auto& task) { return task.readyKey == featureKey; });
}

constexpr int kOffersPerVisit = 1;  // of those that open by themselves; the others come with a later visit

constexpr std::size_t kIconsPerSide = 4;

/// Moves what follows the first `kept` icons of a side to the end of `folded`.
void FoldIcons(std::vector<ui::HomeIcon>& side, std::size_t kept, std::vector<ui::HomeIcon>& folded) {
    if (side.size() <= kept) return;
    folded.insert(folded.end(), side.begin() + std::ptrdiff_t(kept), side.end());
    side.resize(kept);
}

ui::HomeIcon MoreIcon(Object& owner, const std::vector<ui::HomeIcon>& folded) {
    const bool hasNews = std::ranges::any_of(folded, [](auto& icon) { return !icon.badge.empty(); });
    return {.name = "More",
            .picture = "map",
            .text = "@home.more.icon",
            .action = {&owner, [folded] { foundation::Popups().OpenPopup<Popup_MoreIcons>()->Setup(folded); }},
            .badge = hasNews ? "!" : ""};
}

}  // namespace

void State_Main::OnCreate() {
    board = &foundation::ServiceLocator::Find<ui::HomeBoard>();
    board->changed.Add(this, [this] { ShowBoard(); });
    bannersParent->childrenChanged.Add(this, [this] { Arrange(); });
    Arrange();
}

void State_Main::OnStart() {
    foundation::Popups().SetQueueGroupLimit(foundation::PopupQueueGroups::Offers, kOffersPerVisit);
    foundation::Popups().ResetQueueGroupCount(foundation::PopupQueueGroups::Offers);
    ShowBoard();
    Begin().Forget();
    UnlockStart().Forget();
    ReportLateFeatures().Forget();
}

Task<> State_Main::Begin() {
    for (auto* parts = GetNode().Find<ui::AppearInTurn>(); parts && !parts->Done();)
        co_await NextFrame();
    if (auto* running = foundation::ServiceLocator::TryFind<RunningMatch>()) {
        if (co_await running->ReturnToHostedMatch()) co_return;
        // The way back into a running match is queued before the popups that the event brings.
        auto checked = running->OfferAtHome();
        co_await WhenAny(checked, RealSeconds(kLongestRejoinCheckSeconds));
    }
    {
        // No popup opens before all features have queued theirs or hold their turns.
        const auto turn = foundation::Popups().HoldTurn(std::numeric_limits<int>::max());
        Raise(foundation::MainMenuLoaded_GameStartupEvent(), this);
    }
    FlagsHolder::Get().IsMainMenuLoaded = true;
    foundation::MetaReadinessProbe::NotifyMainMenuLoaded();
    if (std::exchange(FlagsHolder::Get().MustFindMatchAutomatically, false)) OnStartPressed();
}

/// Nobody starts a match before it is known what that costs, unless the server is too slow to tell.
Task<> State_Main::UnlockStart() {
    constexpr double kLockedAlpha = 0.5;  // the button's own fading leaves a group alone that others use, as here
    const auto* parts = GetNode().Find<ui::AppearInTurn>();
    CanvasGroup& look = start->GetNode().FindOrAdd<CanvasGroup>();
    const auto timeout = RealSeconds(kLongestStartupWaitSeconds);
    start->interactable = false;
    while (IsAwaited(kMatchTypesKey) && !timeout.Done()) {
        if (!parts || parts->Done()) look.alpha = kLockedAlpha;
        co_await NextFrame();
    }
    start->interactable = true;
    if (look.alpha == kLockedAlpha) look.alpha = 1;
    foundation::MetaReadinessProbe::NotifyCtaInteractable();
}

/// Their icons and popups come when their data do, but by now they should be there.
Task<> State_Main::ReportLateFeatures() {
    co_await RealSeconds(kLongestStartupWaitSeconds);
    const auto* startup = foundation::ServiceLocator::TryFind<foundation::FeatureInitBufferService>();
    if (!startup) co_return;
    for (auto feature : {"sponsorAds", kMatchTypesKey, "seasonpass", "starterpack", "specialOfferData",
                         "advancesupporter", "shopConfiguration", "xp"})
        if (!startup->IsReady(feature))
            foundation::LogWarning("[State_Main] {} init gate timed out. featureReady=False", feature);
}

/// The village stands on a line above the controls, and its moon fills what is free up to the HUD or the banners.
void State_Main::Arrange() {
    const double height = GetNode().rect.Size().y, more = std::max(0.0, height - 1920);
    const double top = height - (bannersParent->Children().empty() ? 240 : 520), ground = 740 + 0.32 * more;
    const double size = std::clamp((top - ground) / 780, 0.6, 1.15);
    controls->rect.position.y = 0.14 * more;
    figures->rect.position.y = ground;
    figures->rect.scale = {size, size};
    hill->rect.position.y = ground - 55;
    sky->horizon = ground - 80 - height / 2;
    sky->moon_radius = 296 * size;
    sky->moon = {0, ground + 292 * size - height / 2};
    for (auto& icons : {rightSideIconsParent, leftSideIconsParent})
        icons->rect.position.y = top - height;
}

void State_Main::ShowBoard() {
    for (auto& icon : std::exchange(icons_, {}))
        if (icon) icon->Destroy();
    auto right = board->Icons(ui::HomeIcon::Side::Right);
    auto left = board->Icons(ui::HomeIcon::Side::Left);
    if (std::max(right.size(), left.size()) > kIconsPerSide) {
        std::vector<ui::HomeIcon> folded;
        FoldIcons(left, kIconsPerSide, folded);
        FoldIcons(right, kIconsPerSide - 1, folded);
        right.push_back(MoreIcon(*this, folded));
    }
    ShowIcons(*rightSideIconsParent, right);
    ShowIcons(*leftSideIconsParent, left);
    changeMode->SetKey(board->Serves(ui::HomeButton::GameMode) ? "home.mode.change" : "home.mode.help");
    if (auto* bar = World::Get().Find<ui::NavigationController>(true))
        for (auto* item : bar->GetNode().FindAll<ui::NavigationItemPresenter>())
            SetHomeBadge(item->GetNode().At("Badge"), board->Badge(item->refrencePage));
}

void State_Main::ShowIcons(Node& parent, const std::vector<ui::HomeIcon>& icons) {
    for (auto& icon : icons)
        icons_.push_back(&BuildHomeIcon(icon, parent, icon.action));
}

/// With no other mode to choose, the card explains this one.
void State_Main::OnGameModePressed() {
    if (!board->Press(ui::HomeButton::GameMode)) board->Press(ui::HamburgerMenuItems::TEXT_TUTORIAL);
}

void State_Main::OnBackButtonPressed() { ui::AskToExitApp(); }

}  // namespace lobby
