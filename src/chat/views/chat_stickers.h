#pragma once
#include "chat/application/message_use_cases.h"
#include "chat/views/chat_view_helpers.h"
#include "engine/view/button.h"

namespace chat {

/// A sticker that the player may send.
struct ChatStickerOption {
    ChatStickerOption(int currencyId, std::string currencyName, std::string stickerSlug, bool isPinned = false)
        : CurrencyId(currencyId),
          CurrencyName(std::move(currencyName)),
          StickerSlug(std::move(stickerSlug)),
          IsPinned(isPinned) {
        RequireSendableSticker(CurrencyId, CurrencyName, StickerSlug);
    }
    int CurrencyId;
    std::string CurrencyName, StickerSlug;
    bool IsPinned;
};

struct ChatStickerInventoryProvider : ChatObject {
    virtual engine::Task<std::vector<ChatStickerOption>> LoadAsync() = 0;
};

struct ChatStickerRenderer : ChatObject {
    virtual bool CanRender(const std::string& stickerId) const = 0;
    virtual bool IsBroken(const std::string& stickerId) const = 0;
    virtual bool RenderInto(const std::string& stickerId, engine::Node& container) = 0;
    virtual void ReleaseFrom(engine::Node& container) = 0;
};

/// Checks the build's stickers before they are drawn. One that can't be is logged once, and stays broken.
class ChatStickerAssetProvider {
public:
    bool IsBroken(const std::string& stickerId) const { return brokenIds_.contains(stickerId); }
    /// False for a broken one. Those of the server's catalogue are checked when they are downloaded.
    bool Validate(const std::string& stickerId);
    void MarkBroken(const std::string& stickerId, const std::string& assetName, const std::string& reason);

private:
    std::set<std::string> brokenIds_, validatedIds_;
};

/// Draws the stickers of the build and of the server's catalogue, still or animated.
class ShopChatStickerRenderer final : public ChatStickerRenderer {
public:
    bool CanRender(const std::string& stickerId) const override;
    bool IsBroken(const std::string& stickerId) const override { return assetProvider_.IsBroken(stickerId); }
    bool RenderInto(const std::string& stickerId, engine::Node& container) override;
    void ReleaseFrom(engine::Node& container) override;

private:
    ChatStickerAssetProvider assetProvider_;
};

struct ChatBrokenStickerReporter {
    /// Logs each sticker once in a run.
    static void ReportOnce(const std::string& stickerId, const std::string& assetName, const std::string& reason);
};

/// Where a message or a picker's cell shows its sticker, or the sign that it can't be drawn.
class ChatStickerSlot final : public engine::Component {
public:
    static const engine::TypeOf<ChatStickerSlot> type;
    void Show(const std::string& stickerId, ChatStickerRenderer* renderer);
    void Release();
    bool IsBroken() const { return isBroken_; }

private:
    engine::Ref<engine::Node> stickerContainer, brokenStickerIcon;
    engine::Ref<ChatStickerRenderer> renderer_;
    std::string renderedStickerId_;
    bool isBroken_ = false;
};

class ChatStickerCellVornView final : public engine::Component, public ChatPooledView {
public:
    static const engine::TypeOf<ChatStickerCellVornView> type;
    void Bind(const ChatStickerOption& option, ChatStickerRenderer* renderer);
    engine::Event<const ChatStickerOption&> Clicked;
    void OnReleaseToPool() override;

private:
    void OnClick();
    engine::Ref<ChatStickerSlot> sticker;
    engine::Ref<engine::Node> pin;
    std::optional<ChatStickerOption> option_;
};

/// The grid of the player's stickers. It hides after a choice and on a tap beside it.
class ChatStickerPickerVornView final : public engine::Component {
public:
    static const engine::TypeOf<ChatStickerPickerVornView> type;
    void Setup(ChatStickerRenderer& renderer) { stickerRenderer_ = &renderer; }
    void SetStickers(const std::vector<ChatStickerOption>& options);
    void Show();
    void Hide();
    void Toggle() { IsVisible() ? Hide() : Show(); }
    bool IsVisible() const { return panelRoot->ActiveSelf(); }
    engine::Event<const ChatStickerOption&> StickerSelected;

private:
    void OnCellClicked(ChatStickerOption option);

    engine::Ref<engine::Node> panelRoot, gridRoot, backdrop, noStickers, chatStickerCellPool;
    std::string cellPrefab = "Chat_Sticker_Cell";
    int prewarmCount = 8;
    double openFromScale = 0.7, openSeconds = 0.26;

    engine::Ref<ChatStickerRenderer> stickerRenderer_;
    std::optional<ChatComponentPool<ChatStickerCellVornView>> cellPool_;
    std::vector<engine::Ref<ChatStickerCellVornView>> activeCells_;
};

}  // namespace chat
