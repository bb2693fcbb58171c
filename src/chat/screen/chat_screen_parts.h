#pragma once
#include "chat/runtime/chat_conversation.h"
#include "chat/views/chat_message_list_vorn_view.h"
#include "inventory/screen/server/inventory_sources.h"

/// What the screens of both chats need besides the views.
namespace chat {

/// The stickers that the player owns, pinned ones first. Each load asks the server again.
class GeneralPurposeChatStickerInventoryProvider final : public ChatStickerInventoryProvider {
public:
    /// While `canLoad` answers false, a load gives no stickers.
    explicit GeneralPurposeChatStickerInventoryProvider(
        engine::Callback<bool()> canLoad = {},
        inventory::InventorySources sources = inventory::InventorySources::OfServer())
        : canLoad_(std::move(canLoad)), sources_(std::move(sources)) {}
    engine::Task<std::vector<ChatStickerOption>> LoadAsync() override;
    static std::vector<ChatStickerOption> OptionsOf(std::vector<inventory::Sticker> items, int pinItemLimit);

private:
    bool CanLoad() const { return !canLoad_.Alive() || canLoad_(); }
    engine::Callback<bool()> canLoad_;
    inventory::InventorySources sources_;
};

/// Gives a list the reactions of a catalogue, and fetches the icons that the list doesn't have.
class ChatReactionChoices final : public ChatObject {
public:
    ChatReactionChoices(ChatMessageListVornView& list, std::string logTag) : list_(&list), logTag_(std::move(logTag)) {}
    void SetTypes(std::vector<ChatReactionType> types);

private:
    void ApplyReactionChoices();
    engine::Sprite ReactionIconOf(const ChatReactionType& type);
    engine::Task<> LoadReactionIconAsync(std::string url);

    engine::Ref<ChatMessageListVornView> list_;
    std::string logTag_;
    std::vector<ChatReactionType> reactionTypes_;
    std::map<std::string, engine::Sprite> remoteReactionIcons_;  // by URL
    std::set<std::string> requestedUrls_, unreadableSlugs_;
};

enum class ChatDeletionAnswer { Keep, Delete, DeleteForEverybody };
/// Only its two buttons close the popup.
engine::Task<ChatDeletionAnswer> ConfirmChatDeletion(const ChatDeletionQuestion& question);
/// Says that chatting needs a phone number, and offers to link one. `host` gets the component of that flow.
void ShowPhoneRegistrationPrompt(engine::Node& host);

}  // namespace chat
