/*
 * Shows the server's events as icons on the home page and leads from there to their popups, boards
 * and matches. Load fetches the list, and Show pairs each event with a button, whose controller
 * holds the event, its tickets and its queued introduction. Opening an event loads the tickets
 * first and then shows the main page. An event that has begun or ended since it was listed is
 * asked for again before that. The end of the account takes the buttons away.
 */
#include "seasons/liveops/live_ops_controller.h"

#include "assets/images/remote_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/look_again.h"
#include "foundation/application/player_session_segment.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/static_data_container.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "net/http/refusal.h"
#include "seasons/liveops/live_ops_popups.h"
#include "ui/home/home_board.h"
#include "ui/loading/decoration.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_guide.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using namespace foundation;

namespace seasons {
namespace {

struct GetAllLiveOpsEventsRequest : net::Request<Json> {
    GetAllLiveOpsEventsRequest() : Request(GET, "/api/event/") {}
};
struct GetSpecificLiveOpsEventRequest : net::Request<LiveOpsElement> {
    explicit GetSpecificLiveOpsEventRequest(int event) : Request(GET, Path("/api/event/{}/", event)) {}
};
struct GetSpecificLiveOpsTicketsRequest : net::Request<std::vector<LiveOpsTicketData>> {
    explicit GetSpecificLiveOpsTicketsRequest(int event) : Request(GET, Path("/api/event/{}/tickets/", event)) {}
};
struct GetAllLiveOpsWinnersRequest : net::Request<Json> {
    explicit GetAllLiveOpsWinnersRequest(int event) : Request(GET, Path("/api/event/{}/results", event)) {}
};

std::int64_t EndOf(const LiveOpsElement& event) { return std::int64_t(event.startTime) + event.duration; }

/// Whether the event has begun or ended since it was listed.
bool HasMovedOn(const LiveOpsElement& event) {
    // With a start of 1000 and a duration of 600, an upcoming event has moved on from 1000 and an
    // active one from 1600; an event in another state does not move on.
    const std::int64_t now = Utility::GetUtcTime(Utility::GetDateTimeUtc());
    if (event.liveOpsState == LiveOpsState::Upcoming) return now >= event.startTime;
    return event.liveOpsState == LiveOpsState::Active && now >= EndOf(event);
}

Task<> HoldTurnUntilLoaded(std::string picture) {
    // Held by a local, so the turn is given back when the wait ends or the task is stopped.
    const auto turn = Popups().HoldTurn(PopupQueuePriority::LiveOpsIntro);
    co_await ui::WaitForDecoration(assets::RemoteImage::Load(picture));
}

}  // namespace

LiveOpsEvents::LiveOpsEvents() {
    Listen<MainMenuLoaded_GameStartupEvent>(this, [this] {
        shown_ = {};  // each start of the home page may introduce an event
        if (!question_) question_ = Make<CurrentQuestion>(CurrentQuestion::Load(this, &LiveOpsEvents::Load));
        question_->Ask();
    });
    WhenAccountEnds({this, [this] {
                         // Dropped along with the buttons; the next start of the home page makes a
                         // new one.
                         question_.reset();
                         TakeButtons();
                     }});
}

// Hides the icons but hands over the objects, so that Show can use them again for the same events.
LiveOpsEvents::Buttons LiveOpsEvents::TakeButtons() {
    for (auto& button : buttons_)
        button->Hide();
    return std::exchange(buttons_, {});
}

Task<bool> LiveOpsEvents::Load() {
    // Held from before the request until Show has queued its introductions.
    const auto turn = Popups().HoldTurn(PopupQueuePriority::LiveOpsIntro);
    const auto response = co_await GetAllLiveOpsEventsRequest().Send();
    if (response && *response.data != shown_) Guarded("the events", [&] { Show(*response.data); });
    // A refusal counts as an answer, while other failures return false.
    co_return response || net::IsRefusal(response);
}

void LiveOpsEvents::Show(const Json& list) {
    // Set before the work, so the same list is not gone through again even if one of its events
    // makes Setup throw.
    shown_ = list;
    std::vector<LiveOpsElement> events;
    record::ReadItem(list, events, true);
    Buttons before = TakeButtons();
    for (auto& event : events) {
        for (const std::int64_t moment : {std::int64_t(event.startTime), EndOf(event)})
            LookAgainSignal::Get().RequestAt(Utility::GetDateTime(moment));
        // A button that was taken over leaves a null behind, hence the test of old; a second event
        // with the same id gets a new button. What stays in before is dropped on return.
        const auto kept = std::ranges::find_if(before, [&](auto& old) { return old && old->EventId() == event.id; });
        auto button = kept == before.end() ? Make<LiveOpsButtonController>() : std::move(*kept);
        // The size before push_back is the order, counted from 0. Setup also brings back the icon
        // that TakeButtons hid.
        button->Setup(event, int(buttons_.size()));
        buttons_.push_back(std::move(button));
    }
}

void LiveOpsButtonController::Setup(const LiveOpsElement& liveOpsInfo, int eventOrder) {
    constexpr int kFirstEventOrder = 50;
    // Comes first, since it throws when there are too many events, and then no icon is shown.
    liveOpsController_->Setup(liveOpsInfo, eventOrder);
    iconName_ = "Event " + std::to_string(eventOrder + 1);
    const auto loadIcon = [url = liveOpsInfo.iconUrl](Node& button) {
        // Without a URL ShowBannerImage would hide the picture; skipping the call leaves the usual
        // one in place.
        if (!url.empty()) ShowBannerImage(*button.At("Picture").Find<Image>(), url);
    };
    ServiceLocator::Find<ui::HomeBoard>().Show({.name = iconName_,
                                                .picture = "target",
                                                .text = liveOpsInfo.name,
                                                .side = ui::HomeIcon::Side::Left,
                                                .order = kFirstEventOrder + eventOrder,
                                                .action = {this, &LiveOpsButtonController::OpenLiveOpsEvent},
                                                .setup = {this, loadIcon}});
}

void LiveOpsButtonController::Hide() { ServiceLocator::Find<ui::HomeBoard>().Hide(iconName_); }

void LiveOpsController::Setup(LiveOpsElement liveOpsInfo, int eventOrder) {
    // Checked before anything is changed. The order also picks the enumerator below, where 0 gives
    // LiveOps1 and 4 gives LiveOps5, so those must stay consecutive.
    if (eventOrder >= kMaxEvents) throw std::out_of_range("How many concurrent LiveOps, man?! Limit is 5!");
    liveOpsInfo_ = std::move(liveOpsInfo);
    leaderboardTypeName_ = LeaderboardTypeName(int(LeaderboardTypeName::LiveOps1) + eventOrder);
    // Ends an introduction queued by an earlier Setup, so that the same one does not wait twice.
    queuedIntroduction_.End();
    const bool isRunning = liveOpsInfo_.isActive && liveOpsInfo_.liveOpsState == LiveOpsState::Active;
    if (isRunning && !PlayerSessionSegment::Get().IsFtueSession()) EnqueueIntroductionPopupOneOff();
    Changed.Raise();
}

// Describes the event's board in the same form as a listed one, with the event's end as the reset
// date, which also limits how long a copy is cached.
LeaderboardType LiveOpsController::EventBoard() const {
    const std::chrono::seconds duration(liveOpsInfo_.duration);
    return {.id = liveOpsInfo_.mainPageData.leaderboardId,
            .name = leaderboardTypeName_,
            .size = 10,
            .sortingKey = "cup",
            .resetDate = Utility::GetDateTime(liveOpsInfo_.startTime) + duration,
            .resetTimeSpan = duration};
}

Task<Board> LiveOpsController::GetWinners() {
    auto response = co_await GetAllLiveOpsWinnersRequest(liveOpsInfo_.id).Send();
    if (!response) co_return nullptr;
    co_return std::make_shared<LeaderboardResponse>(
        LeaderboardResponse{LiveOpsExtractors::ExtractLiveOpsWinners(*response)});
}

void LiveOpsController::ShowMainPopup() {
    // A second call while the first is still loading does nothing.
    if (!opening_ || opening_->Done()) opening_ = LoadAndShowMainPopup();
}

Task<> LiveOpsController::LoadAndShowMainPopup() {
    std::optional<ui::Loading> loading(std::in_place, Texts::Get("busy.opening"));
    if (HasMovedOn(liveOpsInfo_)) {
        // If this request fails, the stored event is used as it is.
        if (auto event = co_await GetSpecificLiveOpsEventRequest(liveOpsInfo_.id).Send()) liveOpsInfo_ = *event;
    }
    auto response = co_await GetSpecificLiveOpsTicketsRequest(liveOpsInfo_.id).Send();
    loading.reset();
    if (!response) {
        ui::Popup_Message::Show({.Title = ui::MessagePopupTitleAndContentContainer::title_DataError,
                                 .Content = ui::FailureText(response),
                                 .Kind = ui::DialogKind::Error});
        co_return;
    }
    tickets_ = *response;
    Popups().OpenPopup<Popup_LiveOpsMainPage>()->Setup(*this, int(tickets_.size()));
    ShowIntroductionPopup();
}

bool LiveOpsController::HasShownIntroductionPopup(int eventId) {
    // Compares whole ids: in 3,12 the id 1 is not found.
    return std::ranges::count(Split(Data<LiveOpsShownPopupIds>(), ','), std::to_string(eventId)) > 0;
}

void LiveOpsController::MarkIntroductionShown() const {
    // The test keeps the list free of duplicates; the id 7 turns 3,12 into 3,12,7. An empty list
    // gets a comma in front of its first id, and the empty piece before it matches no id.
    if (!HasShownIntroductionPopup(liveOpsInfo_.id))
        SetData<LiveOpsShownPopupIds>(fmt::format("{},{}", Data<LiveOpsShownPopupIds>(), liveOpsInfo_.id));
}

void LiveOpsController::SetupIntroduction(Popup_Banner& popup) const {
    // No link is given, so the button closes the popup.
    popup.Setup({.title = liveOpsInfo_.name,
                 .description = liveOpsInfo_.introData.description,
                 .buttonText = Texts::Get("boards.event.close"),
                 .imageUrl = liveOpsInfo_.introData.bannerLink});
}

void LiveOpsController::EnqueueIntroductionPopupOneOff() {
    if (HasShownIntroductionPopup(liveOpsInfo_.id)) return;
    const auto onOpened = [this](Popup_LiveOpsIntroduction& popup) {
        // Marked when the popup opens and not when it is queued, so one that was ended in the
        // queue can come again.
        MarkIntroductionShown();
        SetupIntroduction(popup);
    };
    // The wait for the picture and the queued popup share queuedIntroduction_, so the next Setup
    // ends both.
    HoldTurnUntilLoaded(liveOpsInfo_.introData.bannerLink).StopWith(queuedIntroduction_);
    Popups().EnqueuePopup<Popup_LiveOpsIntroduction>(PopupQueuePriority::LiveOpsIntro,
                                                     {&queuedIntroduction_, onOpened});
}

void LiveOpsController::ShowIntroductionPopupOneOff() {
    if (HasShownIntroductionPopup(liveOpsInfo_.id)) return;
    ShowIntroductionPopup();
    MarkIntroductionShown();
}

void LiveOpsController::ShowIntroductionPopup() { SetupIntroduction(*Popups().OpenPopup<Popup_LiveOpsIntroduction>()); }

void LiveOpsController::ShowTicketsPopup() {
    // Relies on LoadAndShowMainPopup having filled tickets_.
    Popups().OpenPopup<Popup_LiveOpsTickets>()->Setup(tickets_, liveOpsInfo_.ticketsPopupData,
                                                      {this, &LiveOpsController::ShowTicketIntroductionPopup});
}

void LiveOpsController::ShowTicketIntroductionPopup() {
    Popups().OpenPopup<ui::Popup_Guide>()->Setup({.Content = liveOpsInfo_.introData.description});
}

void LiveOpsController::ShowMultiplierPopup() {
    Popups().OpenPopup<Popup_LiveopsMultiplier>()->Setup(liveOpsInfo_.coefsData, liveOpsInfo_.matchTypeData);
}

void LiveOpsController::StartMatchmaking() {
    // An event that has begun or ended meanwhile goes back through the main popup, which asks for
    // it anew, and no match is requested.
    if (HasMovedOn(liveOpsInfo_)) return ShowMainPopup();
    LogInfo("setting matchType to {}", liveOpsInfo_.matchTypeData.id);
    // The match settings are written before the event is raised, so that its listeners find them
    // in place.
    SetData<RiziMatchTypeId>(liveOpsInfo_.matchTypeData.id);
    StaticDataContainer::SetNakamaMatchmakingSeed(liveOpsInfo_.GenerateMatchMakingSeed());
    SetData<DesiredMatchTypeName>("server_authoritative_liveops");
    Raise(LiveOpsMatchRequested(), this);
}

}  // namespace seasons
