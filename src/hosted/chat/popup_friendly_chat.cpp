/*
 * Runs the chat popup. Setup picks a ChatManager, the relay's or one of its own on the host's
 * road, and hooks its events to the popup. Arriving messages land in waiting_, from which a single
 * coroutine moves them to shown_, the list that cards are built from by index; a history replaces
 * both lists. Typed text leaves through chatController_, and what could not be sent returns to the
 * input field. Setup has to come first, as it fills chatManager_, chatController_ and cards_.
 */
#include "hosted/chat/popup_friendly_chat.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "engine/motion/tween.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/data/drafts.h"
#include "foundation/util/utility.h"
#include "hosted/chat/message_presenter.h"
#include "hosted/relay/nakama_manager.h"
#include "matchside/reports/report_manager.h"

namespace hosted {

using namespace engine;

const TypeOf<Popup_FriendlyChat> Popup_FriendlyChat::type{
    "Features.Hosted.Popup_FriendlyChat",
    {Base<ui::BasePopup>(), Field("chatContainer", &Popup_FriendlyChat::chatContainer),
     Field("noMessages", &Popup_FriendlyChat::noMessages), Field("scroller", &Popup_FriendlyChat::scroller),
     Field("inputField", &Popup_FriendlyChat::inputField), Field("sendButton", &Popup_FriendlyChat::sendButton),
     Field("timer", &Popup_FriendlyChat::timer), Operation("GoToTopOfPage", &Popup_FriendlyChat::GoToTopOfPage)}};

void Popup_FriendlyChat::Setup(ChatMode mode, int spentTime, const ChatSeat& seat, const HostChatRoad& road) {
    timer->GetNode().Parent()->SetActive(mode == ChatMode::AfterMatch);
    if (mode == ChatMode::AfterMatch) CountDown(spentTime).Forget();
    // A given road wins even where a relay is registered. The relay's manager is only borrowed,
    // while the one made for a road belongs to the popup.
    if (auto* relay = foundation::ServiceLocator::TryFind<NakamaManager>(); relay && !road.IsGiven()) {
        chatManager_ = &relay->Chat();
        relay->connectionRestored.Add(this, &Popup_FriendlyChat::SendHistoryRequest);
    } else {
        hostsChat_ = Make<ChatManager>(ChatServiceType::Photon, road);
        chatManager_ = hostsChat_.get();
    }
    // Must exist before the history request below, which goes through it, and before ShowHistory
    // can be called.
    chatController_.emplace(*chatManager_, mode, seat);
    chatManager_->MessageReceivedEvent.Add(this, &Popup_FriendlyChat::Enqueue);
    chatManager_->ChatHistoryReceivedEvent.Add(this, &Popup_FriendlyChat::ShowHistory);
    chatManager_->TextReturned.Add(this, &Popup_FriendlyChat::ReturnUnsentText);
    cards_ = &match::ChatCards::In(*scroller, {this, &Popup_FriendlyChat::BuildCard});
    sendButton->SetClick(this, &Popup_FriendlyChat::SendNewMessage);
    inputField->submitted.Add(this, [this](const std::string&) { SendNewMessage(); });
    SendHistoryRequest();
    foundation::KeepTyped(*inputField, "chat of match " + matchside::ReportManager::MatchId());
    ReturnUnsentText();
}

Task<> Popup_FriendlyChat::CountDown(int spentTime) {
    using namespace foundation::Utility;
    // The end is a fixed instant, so late wake-ups add no drift. With 100 seconds spent, 260
    // remain; with 360 or more the loop is skipped and the scene changes at once.
    const foundation::DateTime end = GetDateTimeUtc() + std::chrono::seconds(kChatTotalTime - spentTime);
    while (GetDateTimeUtc() < end) {
        const std::int64_t left = GetRemainedTime(end);
        timer->SetText(utf8::PersianDigits(GetTimeInStringFormatMinuteAndSeconds(left)));
        co_await RealSeconds(1);
    }
    foundation::ServiceLocator::Find<foundation::SceneController>().ChangeSceneToMetaAfterGameplaySession(
        {.mustWipeMatchId = true});
}

void Popup_FriendlyChat::SendNewMessage() {
    if (IsBlank(inputField->Text())) return;
    chatController_->SendMessage(inputField->Text());
    // Emptied before ReturnUnsentText, which fills only a blank field.
    inputField->Set("");
    ReturnUnsentText();
}

void Popup_FriendlyChat::ReturnUnsentText() {
    // While the player has something typed, the unsent text stays with the manager, so neither
    // text overwrites the other.
    if (IsBlank(inputField->Text())) inputField->Set(chatManager_->TakeUnsentText());
}

void Popup_FriendlyChat::GoToTopOfPage() {
    constexpr double kSeconds = 0.2;
    Tween::Scroll(*scroller, {0, 1}, kSeconds);
}

/// The history includes what has arrived before it.
void Popup_FriendlyChat::ShowHistory(const ChatMessages& history) {
    // Only an awaited history is taken, so a second answer can't rebuild the list. An empty one
    // ends the waiting too, but leaves the cards as they are.
    if (!chatController_->IsExpectingHistory()) return;
    chatController_->SetIsExpectingHistory(false);
    if (history.empty()) return;
    cards_->Clear();
    shown_.clear();
    waiting_.clear();
    for (auto& message : history)
        AddCard(message);
    ScrollToLatest();
}

void Popup_FriendlyChat::Enqueue(const ChatMessage& message) {
    waiting_.push_back(message);
    // While a card grows, the running coroutine picks the message up in its next round; a second
    // one would animate at the same time.
    if (!isGrowing_) ShowWaitingMessages().Forget();
}

/// Those that came together show together: who writes without end holds up nobody.
Task<> Popup_FriendlyChat::ShowWaitingMessages() {
    constexpr double kGrowSeconds = 0.15;
    isGrowing_ = true;
    while (!waiting_.empty()) {
        // The exchange empties waiting_ first, so later arrivals form the next batch. If B and C
        // come while A grows, both are added together and only C's card is animated.
        for (const ChatMessage& message : std::exchange(waiting_, {}))
            AddCard(message);
        scroller->SetVertical(0);
        cards_->Update();
        if (Node* card = cards_->CardOf(int(shown_.size()) - 1)) {
            card->rect.scale = {0, 1};
            Tween::Scale(*card, {1, 1}, kGrowSeconds);
        }
        ScrollToLatest();
        co_await Seconds(kGrowSeconds);
    }
    isGrowing_ = false;
}

void Popup_FriendlyChat::AddCard(const ChatMessage& message) {
    noMessages->SetActive(false);
    // Stored before the count is raised, because BuildCard looks the message up in shown_ by its
    // index.
    shown_.push_back(message);
    cards_->SetCount(int(shown_.size()));
}

Node* Popup_FriendlyChat::BuildCard(int index) {
    return &MessagePresenter::Create(shown_.at(std::size_t(index)), *chatContainer).GetNode();
}

void Popup_FriendlyChat::ScrollToLatest() {
    Wait(0, {this, [this] { scroller->SetVertical(0); }});  // once the cards have their heights
}

}  // namespace hosted
