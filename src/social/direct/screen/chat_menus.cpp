/*
 * Runs the menu in a conversation's header, from its entries to its motion. ChatMoreMenuBtn builds
 * the entries from the room of the conversation around it and activates the menu's node, which
 * starts the opening in ChatPopMenu. A chosen entry first closes the menu and then acts: muting
 * goes straight to the service, while the two removals open a popup. Closing deactivates the node
 * at the end of its motion, and OnDisable then clears the state for the next opening.
 */
#include "social/direct/screen/chat_menus.h"

#include "engine/device/texts.h"
#include "engine/view/canvas.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/sounds.h"
#include "social/chats/chat_facades.h"
#include "social/direct/service/direct_chat_service.h"
#include "social/friends/popup_remove_friend.h"
#include "social/lists/social_menu.h"

namespace social {

using namespace engine;
using foundation::PlaySound;
using foundation::SoundType;

namespace {

struct MenuItemBtn_MuteUnmuteService {
    /// Names what the entry will do.
    static std::string Label(bool muted) {
        return Texts::Get(muted ? "direct_chat.menu.unmute" : "direct_chat.menu.mute");
    }

    static Task<> Operation(ChatRoom room) {
        // Decided before the wait, so the request and the toast agree even if the room's flag
        // changes meanwhile.
        const bool mutes = !room->muted;
        if (co_await DirectChatService::TryGet()->SetMutedAsync(room->conversationId, mutes))
            chat::ShowChatToast(mutes ? "direct_chat.toast.muted" : "direct_chat.toast.unmuted");
        else
            chat::ShowChatToast("direct_chat.toast.no_server");
    }
};

/// An entry that only asks; the popup's button does the work.
template <class Confirmation> struct ConfirmedChatMenuItem {
    static void Operation() { foundation::Popups().OpenPopup<Confirmation>(); }
};
using MenuItemBtn_RemoveFriendService = ConfirmedChatMenuItem<Popup_ChatMenuRemoveFriend>;
using MenuItemBtn_RemoveHistoryService = ConfirmedChatMenuItem<Popup_ChatMenuRemoveHistory>;

}  // namespace

const TypeOf<ChatPopMenu> ChatPopMenu::type{
    "Features.Social.ChatPopMenu",
    {Field("fromScale", &ChatPopMenu::fromScale), Field("openSeconds", &ChatPopMenu::openSeconds),
     Field("closeSeconds", &ChatPopMenu::closeSeconds)}};

// Sets the starting look itself, because an earlier closing leaves the menu small, faded and deaf
// to touches.
void ChatPopMenu::OnEnable() {
    constexpr double kFadeShare = 0.6;
    auto& group = GetNode().FindOrAdd<CanvasGroup>();
    group.alpha = 0;
    group.blocks_touches = true;
    GetNode().rect.scale = {fromScale, fromScale};
    motion_ = Sequence(*this)
                  .Append(Tween::Scale(GetNode(), {1, 1}, openSeconds).SetEase(Ease::OutBack))
                  .Join(Tween::Fade(group, 1, kFadeShare * openSeconds).SetEase(Ease::OutQuad));
}

void ChatPopMenu::Close() {
    // A second call during the closing does nothing, so the motion isn't restarted. The flag is
    // set only while the component is enabled.
    if (!Enabled() || std::exchange(closing_, true)) return;
    auto& group = *GetNode().Find<CanvasGroup>();
    // Touches stop at once and not at the end of the fade, so an entry can't be chosen again while
    // the menu disappears.
    group.blocks_touches = false;
    // The opening may still be running, and both motions would change the same scale and alpha.
    motion_.Kill();
    motion_ = Sequence(*this)
                  .Append(Tween::Scale(GetNode(), {fromScale, fromScale}, closeSeconds).SetEase(Ease::InQuad))
                  .Join(Tween::Fade(group, 0, closeSeconds).SetEase(Ease::InQuad))
                  .Call(this, [this] { GetNode().SetActive(false); });
}

// Also covers a node that is deactivated in the middle of its closing. If closing_ stayed true,
// Close would ignore the next call.
void ChatPopMenu::OnDisable() {
    motion_.Kill();
    closing_ = false;
}

const TypeOf<ChatMoreMenuBtn> ChatMoreMenuBtn::type{
    "Features.Social.ChatMoreMenuBtn",
    {Field("moreMenu", &ChatMoreMenuBtn::moreMenu), Field("moreMenuBack", &ChatMoreMenuBtn::moreMenuBack),
     Operation("OpenMenu", &ChatMoreMenuBtn::Execute), Operation("CloseMenu", &ChatMoreMenuBtn::CloseMenu)}};

void ChatMoreMenuBtn::Execute() {
    using enum ui::Identifiers::Identidier_MenuItem;
    // Read at each opening, so the mute entry's label and icon match the room's state at that
    // moment.
    const ChatRoom room = GetNode().FindAbove<CreateChatViewComponent>()->dto.Chat;
    // Wraps an operation so that the menu closes before it runs, and a popup doesn't open beneath
    // a menu that is still in use.
    const auto closing = [this](auto operation) {
        return Callback<void()>(this, [this, operation] {
            CloseMenu();
            operation();
        });
    };
    const auto mute = closing([room] { MenuItemBtn_MuteUnmuteService::Operation(room).Forget(); });
    const auto removeHistory = closing(MenuItemBtn_RemoveHistoryService::Operation);
    // For a room whose player isn't a friend the entry is still passed on, but with an empty
    // callback.
    const auto removeFriend = room->isFriend ? closing(MenuItemBtn_RemoveFriendService::Operation) : Callback<void()>();

    PlaySound(SoundType::OpenPopup);
    moreMenuBack->SetActive(true);
    moreMenu->GetNode().SetActive(false);  // it may still be closing
    moreMenu->GetNode().SetActive(true);
    moreMenu->GetNode().Find<SetupMenuComponent>()->Execute(
        {{MuteUnmute, MenuItemBtn_MuteUnmuteService::Label(room->muted), room->muted ? "ph_bell" : "ph_bell_off", mute},
         {RemoveHistory, Texts::Get("direct_chat.menu.remove_history"), "ph_delete", removeHistory},
         {RemoveFriend, Texts::Get("direct_chat.menu.remove_friend"), "ph_user_minus", removeFriend}});
}

void ChatMoreMenuBtn::CloseMenu() {
    PlaySound(SoundType::ClosePopup);
    moreMenuBack->SetActive(false);
    moreMenu->Close();
}

}  // namespace social
