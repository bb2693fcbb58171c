#include "chat/screen/chat_screen_parts.h"

#include "account/signin/linking/sync_account_flow_presenter.h"
#include "assets/images/chat_remote_sprites.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "inventory/screen/model/pin_policies.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace chat {

using engine::Sprite;
using engine::Task;

Task<std::vector<ChatStickerOption>> GeneralPurposeChatStickerInventoryProvider::LoadAsync() {
    if (!CanLoad()) co_return std::vector<ChatStickerOption>();
    sources_.items->InvalidateCache();
    const auto config = co_await sources_.config->GetConfig();
    if (!CanLoad()) co_return std::vector<ChatStickerOption>();

    const auto result = co_await sources_.items->SendRequest(inventory::ItemKind::Sticker);
    if (!result.IsSuccess) throw std::runtime_error("Loading chat sticker inventory failed: " + result.ErrorMessage);
    constexpr int kUsualLimit = 8;  // nothing is saved by it
    co_return OptionsOf(std::get<std::vector<inventory::Sticker>>(result.Data),
                        config ? config->PinItemLimit : kUsualLimit);
}

std::vector<ChatStickerOption> GeneralPurposeChatStickerInventoryProvider::OptionsOf(
    std::vector<inventory::Sticker> items, int pinItemLimit) {
    std::erase_if(items, [](auto& item) {
        return item.Id < 1 || (item.CurrencyId < 1 && IsBlankText(item.CurrencyName)) || IsBlankText(item.Slug);
    });
    std::multimap<int, const inventory::Sticker*> byPriority;  // equal ones keep their order
    for (auto& item : items)
        byPriority.emplace(item.Priority == 0 ? std::numeric_limits<int>::max() : item.Priority, &item);

    inventory::StandardPinPolicy pins(std::max(0, pinItemLimit));
    std::vector<ChatStickerOption> pinned, others;
    for (auto& [order, item] : byPriority) {
        const bool isPinned = pins.ShouldPin(item->Priority);
        (isPinned ? pinned : others).emplace_back(item->CurrencyId, item->CurrencyName, item->Slug, isPinned);
    }
    pinned.insert(pinned.end(), others.begin(), others.end());
    return pinned;
}

void ChatReactionChoices::SetTypes(std::vector<ChatReactionType> types) {
    reactionTypes_ = std::move(types);
    ApplyReactionChoices();
}

void ChatReactionChoices::ApplyReactionChoices() {
    if (!list_) return;
    std::vector<ChatMessageToolTipReaction> choices;
    for (auto& type : reactionTypes_)
        choices.push_back({type.Slug, type.Name, ReactionIconOf(type)});
    list_->SetReactionChoices(std::move(choices));
}

Sprite ChatReactionChoices::ReactionIconOf(const ChatReactionType& type) {
    if (Sprite own = list_->ReactionIcon(type.Slug)) return own;
    const std::string& url = type.IconUrl;
    if (const std::string lower = engine::Lower(url); !lower.starts_with("http://") && !lower.starts_with("https://")) {
        if (unreadableSlugs_.insert(type.Slug).second)
            foundation::LogWarning(
                "{}The reaction '{}' has no picture the game can show, so it reads as its name. The server gave icon='{}'.",
                logTag_, type.Slug, url);
        return {};
    }
    Sprite& icon = remoteReactionIcons_[url];
    if (!icon) icon = assets::ChatRemoteSprites::TryGetReady(url);
    if (!icon && requestedUrls_.insert(url).second) LoadReactionIconAsync(url).Forget();
    list_->AddReactionIcon(type.Slug, icon);
    return icon;
}

Task<> ChatReactionChoices::LoadReactionIconAsync(std::string url) {
    Sprite icon;
    try {
        icon = co_await assets::ChatRemoteSprites::Load(url);
    } catch (const std::exception& error) {
        foundation::LogWarning("{}A reaction's picture was not fetched: {}", logTag_, error.what());
    }
    requestedUrls_.erase(url);
    if (!icon) co_return;
    remoteReactionIcons_[url] = icon;
    ApplyReactionChoices();
}

Task<ChatDeletionAnswer> ConfirmChatDeletion(const ChatDeletionQuestion& question) {
    using Texts = ui::MessagePopupTitleAndContentContainer;
    engine::Completion<ChatDeletionAnswer> answer;  // the popup keeps it; its end cancels the task
    auto& popup = *foundation::Popups().OpenPopup<ui::Popup_Message>();
    const auto confirm = [&popup, answer] {
        answer.Set(popup.OptionIsTicked() ? ChatDeletionAnswer::DeleteForEverybody : ChatDeletionAnswer::Delete);
    };
    popup.Setup({.Title = Texts::title_ChatDelete,
                 .Content = question.Text,
                 .Kind = ui::DialogKind::Deletion,
                 .ConfirmButtonTitle = Texts::confirmButtonTitle_ChatDelete,
                 .CancelButtonTitle = Texts::cancelButtonTitle_ChatDelete,
                 .ConfirmButtonAction = {&popup, confirm},
                 .CancelButtonAction = {&popup, [answer] { answer.Set(ChatDeletionAnswer::Keep); }},
                 .MustDisableBackgroundButton = true});
    popup.DisableBackButton();
    if (!question.ForEverybody.empty()) popup.WithOption(question.ForEverybody);
    return answer.Result();
}

void ShowPhoneRegistrationPrompt(engine::Node& host) {
    auto* flow = &host.FindOrAdd<account::SyncAccountFlowPresenter>();
    auto& popup = ui::Popup_Message::Show(
        {.Title = engine::Texts::Get("chat.phone.title"),
         .Content = engine::Texts::Get("chat.phone.text"),
         .ConfirmButtonTitle = engine::Texts::Get("chat.phone.link"),
         .ConfirmButtonAction = {flow, &account::SyncAccountFlowPresenter::StartSyncMobileFlow}});
    if (engine::Node* close = popup.GetNode().Named("xButton")) close->SetActive(true);
}

}  // namespace chat
