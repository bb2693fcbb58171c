/*
 * Opens one direct conversation on the screen, keeps it in step with its room record dto.Chat, and
 * closes it again. Operation sets directChat_, chat_ and typing_ before it subscribes, because the
 * handlers use them without asking whether they are there. News about the room is written into
 * dto.Chat, ApplyRoomState carries it to chat_, and ApplyConfiguration shows the result in the
 * notices and buttons. Presence and typing come over the socket and meet in RefreshPeerStatus,
 * which two loops also call as time passes. OnBack plays the closing motion and destroys the node,
 * and OnDestroy lets go of the conversation.
 */
#include "social/direct/screen/create_chat_view_social_service.h"

#include "account/lookup/show_profile_requested.h"
#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/keep_current.h"
#include "foundation/settings/sounds.h"
#include "net/socket/socket_io_manager.h"
#include "social/api/social_server_manager.h"
#include "social/friends/add_friend_requester_service.h"
#include "social/friends/create_tab_friends.h"
#include "social/lists/social_motion.h"
#include "social/page/social_page_controller.h"
#include "ui/navigation/navigation_events.h"

namespace social {

using namespace engine;
using namespace chat;
using DirectScreen = CreateChatView_SocialService;

// The quoted names are separate from the C++ members, so renaming a member does not rename its
// string. engine::Operation has to be qualified, since inside this initializer the plain name
// finds the class's own method Operation.
const TypeOf<CreateChatView_SocialService> CreateChatView_SocialService::type{
    "Features.Social.CreateChatView_SocialService",
    {Base<CreateChatViewComponent>(), Field("chatScreen", &DirectScreen::chatScreen),
     Field("readOnlyNotice", &DirectScreen::readOnlyNotice),
     Field("readOnlyNoticeText", &DirectScreen::readOnlyNoticeText), Field("peerStatus", &DirectScreen::peerStatus),
     Field("chatTurnedOffOverlay", &DirectScreen::chatTurnedOffOverlay), Field("mutedIcon", &DirectScreen::mutedIcon),
     Field("startChatButton", &DirectScreen::startChatButton), Field("reportReasons", &DirectScreen::reportReasons),
     Field("phoneNumberGate", &DirectScreen::phoneNumberGate),
     engine::Operation("OpenPeerProfile", &DirectScreen::OpenPeerProfile)}};

void CreateChatView_SocialService::Operation() {
    CreateChatViewComponent::Operation();
    SocialMotion::Open(GetNode());
    phoneNumberGate->Refresh();
    // Leaves before directChat_ and chat_ are set. OnDestroy looks for exactly that and then has
    // nothing to stop or close.
    if (dto.Chat->conversationId < 1) {
        engine::errorLog("[DirectChat] Chat with " + Id() + " opened without a conversation.");
        ShowChatToast("direct_chat.toast.no_data");
        return OnBack();
    }
    directChat_ = DirectChatService::TryGet();
    chat_ = &directChat_->OpenConversation(*dto.Chat);
    typing_.emplace(dto.Chat->conversationId, PeerId(), directChat_->Socket.Emitter());
    SubscribeToScreen();
    chatScreen->Show(*chat_);
    ApplyReactionChoices();
    ApplyRoomState();
    Subscribe();
    RefreshPeerStatus();
    SubscribePresence();
    chatScreen->LoadNewest();
    // The room record may be old, so the conversation is fetched anew. The answer returns through
    // ConversationAccepted, which Subscribe has connected by now.
    directChat_->Inbox.RefreshAsync(chat_->ConversationId()).Forget();
    Tick().Forget();
    RefreshReceiptState().Forget();
}

void CreateChatView_SocialService::Subscribe() {
    chat_->PeerPositionsChanged.Add(this, [this] { chatScreen->Refresh(); });
    chat_->ReadOnlyChanged.Add(this, &CreateChatView_SocialService::ApplyConfiguration);
    // Corrects the room record, or the next ApplyRoomState would tell chat_ that the two are still
    // friends.
    chat_->Refused.Add(this, [this](const DirectChatApiException& refusal) {
        if (refusal.Is(DirectChatErrorCodes::NotFriends)) dto.Chat->isFriend = false;
    });
    directChat_->Configuration.Changed.Add(this, &CreateChatView_SocialService::ApplyConfiguration);
    directChat_->ReactionTypesChanged.Add(this, &CreateChatView_SocialService::ApplyReactionChoices);
    directChat_->Inbox.ConversationAccepted.Add(this, &CreateChatView_SocialService::OnConversationAccepted);
    directChat_->ChatEventReceived.Add(this, [this](const DirectChatEvent& event) { chat_->Apply(event); });
    directChat_->ResyncRequired.Add(
        this, [this] { WarnOnFailure(chat_->CatchUpAsync(), "Conversation not caught up").Forget(); });

    DirectChatSocket& socket = directChat_->Socket;
    socket.EventReceived.Add(this, &CreateChatView_SocialService::OnPresence);
    // The subscription made in Operation belongs to a connection that may have dropped since, so
    // it is sent again on each new one.
    socket.Connected.Add(this, [this](const DirectChatConnectedEvent&) { SubscribePresence(); });
    // Without a connection no news would end a shown "typing" or "online", so both are forgotten
    // and the line goes blank.
    socket.Disconnected.Add(this, [this] {
        typing_->Reset();
        peerPresence_.reset();
        RefreshPeerStatus();
    });
    // The accepted request may concern this peer or another. Its content isn't read; the friend
    // list is asked for again instead.
    auto& friendship = foundation::KeepCurrent(*this, {this, &CreateChatView_SocialService::CheckFriendship});
    foundation::ServiceLocator::Find<net::SocketIOManager>().OnFriendRequestAccepted.AddEach(
        &friendship, [&friendship](const net::SocialSocketmessageResponse&) { friendship.Ask(); });
    foundation::Listen<ui::GoToHomeEvent>(this, [this] { OnBack(); });
    // A change of page closes the chat when the social page has lost the focus, not when it is the
    // page being shown.
    foundation::Listen<ui::PageWasChangedEvent>(this, [this] {
        if (!GetNode().FindAbove<SocialPageController>()->isFocused) OnBack();
    });
}

void CreateChatView_SocialService::SubscribeToScreen() {
    chatScreen->lacksPhoneNumber = {phoneNumberGate.Get(), &SocialChatPhoneNumberGate::Refresh};
    chatScreen->Sending.Add(this, &CreateChatView_SocialService::BeforeSending);

    ChatMessageListVornView& list = chatScreen->List();
    list.ConfigureDirectConversationLayout();
    list.ReportClicked.Add(this, &CreateChatView_SocialService::OnReportClicked);
    list.DeleteForMeClicked.Add(this, [this](std::string id) {
        chatScreen->AskToDelete({id}, ChatDeletionQuestion{Texts::Get("direct_chat.delete.for_me")});
    });

    ChatInputBarVornView& inputBar = chatScreen->InputBar();
    inputBar.SetDonateCouponButtonVisible(false);
    inputBar.TextEdited.Add(this, [this](std::string text) {
        if (!chat_->IsEditing() && CanWrite()) typing_->TextChanged(text);
    });
    inputBar.InputDeselected.Add(this, [this] { typing_->Stop(); });
    startChatButton->clicked.Add(this, &CreateChatView_SocialService::OnStartChat);
}

// Without an answer the room stays as it was, since a failed request says nothing about the
// friendship. With one, a peer missing from the list is no longer a friend.
Task<bool> CreateChatView_SocialService::CheckFriendship() {
    const auto friends = co_await SocialServerManager::Get().GetFriendsFromServer();
    if (!friends) co_return false;
    StoreFriends(*friends);
    const auto peer = std::ranges::find(*friends, PeerId(), [](const auto& entry) { return entry.profile.ID; });
    dto.Chat->isFriend = peer != friends->end();
    // The list's status fills in while no presence is known; what the socket has reported is kept.
    // The peer can be dereferenced because isFriend means that the search found an entry.
    if (dto.Chat->isFriend && !peerPresence_) peerPresence_ = {peer->status != SocialUsersDataStructure::kOffline};
    RefreshPeerStatus();
    ApplyRoomState();
    co_return true;
}

void CreateChatView_SocialService::OnBack() {
    // The back button, the home event and a change of page can all arrive during the closing
    // motion; the latch keeps it from starting twice.
    if (std::exchange(closing_, true)) return;
    chatScreen->List().CancelSelection();
    chatScreen->InputBar().SetInteractable(false);
    foundation::PlaySound(foundation::SoundType::ClosePopup);
    // Runs when the motion calls back. The page controller is found through this node's parents,
    // so the chat list is reloaded before the node is destroyed.
    const auto remove = [this] {
        GetNode().SetActive(false);
        GetNode().FindAbove<SocialPageController>()->ReloadChatList();
        GetNode().Destroy();
    };
    SocialMotion::Close(GetNode(), {this, remove});
}

void CreateChatView_SocialService::OnDestroy() {
    if (!directChat_ || !chat_) return;
    typing_->Stop();
    // The same chat may have been opened again while this screen was closing. Both screens would
    // share one conversation in the service, so it is closed here if no open chat has the same Id.
    const auto* next = FindOpen(ui::Identifiers::ChatView::Social);
    if (!next || next->Id() != Id()) directChat_->CloseConversation(chat_->ConversationId());
}

// State

void CreateChatView_SocialService::OnConversationAccepted(const DirectChatConversationDto& conversation) {
    if (conversation.id != chat_->ConversationId()) return;
    const auto& rooms = SocialManager::TryGet()->chatManager->chatList;
    // The result is dereferenced without a check: the inbox stores a conversation before it raises
    // ConversationAccepted, so its room is in the list.
    dto.Chat = *std::ranges::find(rooms, conversation.id, &ChatCache::conversationId);  // a full sync makes new rooms
    ShowRoom();
    ApplyRoomState();
}

// The positions are passed as read first, then delivered. ApplyConfiguration has to follow,
// because the friendship bears on whether the player may write.
void CreateChatView_SocialService::ApplyRoomState() {
    const ChatCache& room = *dto.Chat;
    mutedIcon->SetActive(room.muted);
    chat_->SetConversationState({.isFriend = room.isFriend,
                                 .iEndedFriendship = room.iEndedFriendship,
                                 .peerDeleted = room.peerDeleted,
                                 .peerPositions = {room.peerLastReadId, room.peerLastDeliveredId}});
    ApplyConfiguration();
}

void CreateChatView_SocialService::ApplyConfiguration() {
    // Settings that change during the closing motion must not enable the controls again.
    if (closing_) return;
    const DirectChatConfigurationDto& settings = directChat_->Configuration.Current;
    // chat_ needs the new settings first, since the read-only state, its explanation and CanWrite
    // are asked of it below.
    chat_->Configure(settings);
    chatTurnedOffOverlay->SetActive(!settings.feature_enabled);
    readOnlyNotice->SetActive(chat_->IsReadOnly());
    readOnlyNoticeText->SetText(chat_->ReadOnlyExplanation());
    startChatButton->interactable = CanWrite();
    if (!CanWrite()) typing_->Stop();

    chatScreen->InputBar().GetNode().SetActive(!chat_->IsReadOnly());
    chatScreen->InputBar().SetStickerButtonVisible(settings.stickers_enabled);
    // Hiding the button would leave a picker that is already open on the screen.
    if (!settings.stickers_enabled) chatScreen->StickerPicker().Hide();
    chatScreen->SetListStateShown(settings.feature_enabled);
    chatScreen->Refresh();
}

void CreateChatView_SocialService::ApplyReactionChoices() {
    std::vector<ChatReactionType> types;
    for (const auto& reaction : directChat_->ReactionTypes())
        types.push_back({reaction.slug, reaction.name, reaction.icon});
    chat_->SetReactionTypes(std::move(types));
}

// The player's gestures

void CreateChatView_SocialService::BeforeSending() {
    // The peer should not go on seeing "typing" once the message is on its way.
    typing_->Stop();
    if (!std::exchange(hasSentMessageInChat_, true)) foundation::Raise(analytics::OnSendMessageInChatAfterGame(), this);
}

void CreateChatView_SocialService::OnStartChat() {
    // The button follows CanWrite alone, so a conversation that already has messages is turned
    // away here.
    if (!CanWrite() || !chat_->Session.Timeline().empty() || phoneNumberGate->Refresh()) return;
    chatScreen->SendText(Texts::Get("direct_chat.greeting"));
}

void CreateChatView_SocialService::OnReportClicked(std::string id) {
    // A message the server has not confirmed can't be reported, so the reasons are not even shown.
    if (!chat_->FindConfirmed(id)) return;
    const auto report = [this, message = *chat_->FindConfirmed(id)](std::string reason) {
        WarnOnFailure(chat_->ReportWithReasonAsync(message, reason), "Report not sent").Forget();
    };
    reportReasons->Show({this, report});
}

void CreateChatView_SocialService::OpenPeerProfile() {
    // A room whose peer was deleted carries a negative id, such as "-57", and an Id that is no
    // number reads as 0. Neither leads to a profile.
    if (PeerId() > 0) foundation::Raise(account::ShowProfileRequested(PeerId(), /*notFromChatView=*/false));
}

// The peer's status line

void CreateChatView_SocialService::SubscribePresence() {
    if (dto.Chat->peerDeleted) return;
    directChat_->Socket.EmitAsync(DirectChatSocketEvents::PresenceSubscribe, {{"player_ids", Json::Array({PeerId()})}});
}

void CreateChatView_SocialService::OnPresence(const std::string& name, const Json& payload) {
    // typing_ sees each event first, and one that it takes is not read as presence.
    if (typing_->Apply(name, payload)) return RefreshPeerStatus();
    auto state = DirectChatPresence::TryRead(payload, PeerId());
    if (!state || !DirectChatSocketEvents::IsPresence(name)) return;
    // An update without a last-seen time keeps the one already known; otherwise the line would
    // lose it on such an update.
    if (!state->lastSeen && peerPresence_) state->lastSeen = peerPresence_->lastSeen;
    peerPresence_ = state;
    RefreshPeerStatus();
}

void CreateChatView_SocialService::RefreshPeerStatus() {
    constexpr Color kActive{0.5, 1, 0.65, 1}, kAway{0.85, 0.85, 0.9, 1};
    if (typing_->IsPeerTyping()) {
        const double time = Loop::Get().real.now;
        // The dots move on every third of a second: at 10.0 s 30 % 3 + 1 gives one dot, at 10.4 s
        // 31 % 3 + 1 gives two, at 10.7 s three. The opacity below swings between 0.5 and 1.
        peerStatus->SetText(Texts::Get("direct_chat.typing") + std::string(std::size_t(3 * time) % 3 + 1, '.'));
        peerStatus->color = kActive;
        peerStatus->render_alpha = 0.75 + 0.25 * std::sin(5 * time);
        return;
    }
    // A deleted peer gets an empty line, even when a presence was received earlier.
    const bool isKnown = peerPresence_ && !dto.Chat->peerDeleted;
    const std::string line = isKnown ? DirectChatPresence::Describe(*peerPresence_, DirectChatNow()) : "";
    peerStatus->SetText(ChatText::LocalDigits(line));
    peerStatus->color = isKnown && peerPresence_->online ? kActive : kAway;
    peerStatus->render_alpha = 1;
}

Task<> CreateChatView_SocialService::Tick() {
    constexpr double kTickSeconds = 0.35;
    while (chat_) {
        // typing_->Tick() stands first so that it runs on each round; behind the || it would be
        // skipped while the peer is typing. Its own result brings the redraw when IsPeerTyping is
        // already false.
        if (typing_->Tick() || typing_->IsPeerTyping()) RefreshPeerStatus();
        co_await RealSeconds(kTickSeconds);
    }
}

// A receipt's event may be lost, so the peer's positions are polled while a message waits to be read.
Task<> CreateChatView_SocialService::RefreshReceiptState() {
    constexpr double kPollSeconds = 3;
    // Counts the player's own messages that have a server id and aren't read yet; an unsent one
    // can't have a receipt.
    const auto awaitsReading = [this](const ChatMessage& message) {
        return message.ServerMessageId && chat_->IsMine(message) &&
               chat_->ReceiptOf(message) != ChatMessageReceipt::Read;
    };
    for (;;) {
        co_await RealSeconds(kPollSeconds);
        // The screen may have been closed during the wait, so chat_ is tested after it and before
        // any use.
        if (!chat_) co_return;
        RefreshPeerStatus();  // "seen 3 minutes ago" goes on
        if (std::ranges::none_of(chat_->Session.Timeline(), awaitsReading)) continue;
        // The answer isn't used here: it comes back through ConversationAccepted, and
        // ApplyRoomState hands the new positions to chat_.
        co_await directChat_->Inbox.RefreshAsync(chat_->ConversationId());
    }
}

}  // namespace social
