/*
 * Draws chat stickers into slots and runs the grid in which the player picks one. A slot asks its
 * renderer to draw, and the renderer first checks the id with its asset provider, which remembers
 * the broken ones. The picker fills pooled cells with options, and a tap travels from a cell's
 * Clicked through OnCellClicked to StickerSelected. The picker needs Setup before SetStickers,
 * since each cell is given the renderer while it is bound.
 */
#include "chat/views/chat_stickers.h"

#include "engine/motion/tween.h"
#include "foundation/services/state_service.h"
#include "inventory/cosmetics/cosmetic_views.h"

namespace chat {

using namespace engine;

namespace {
// Kept outside the providers, because each renderer owns one with its own broken ids. Two
// renderers that meet the same broken sticker still log it once.
struct ReportedChatStickers final : foundation::StateService<ReportedChatStickers> {
    std::set<std::string> ids;
};

}  // namespace

void ChatBrokenStickerReporter::ReportOnce(const std::string& stickerId, const std::string& assetName,
                                           const std::string& reason) {
    // The second part of insert's result is false for an id that is already there, so the first
    // reason is logged and later ones are dropped.
    if (!ReportedChatStickers::Get().ids.insert(stickerId).second) return;
    errorLog("Broken chat sticker: identifier '" + stickerId + "', asset '" +
             (assetName.empty() ? "<unknown>" : assetName) + "'. " + reason);
}

bool ChatStickerAssetProvider::Validate(const std::string& stickerId) {
    // The id counts as checked before its check runs, so the built-in assets are examined once for
    // each id. Later calls answer from brokenIds_, which also holds stickers that passed here but
    // failed while they were drawn.
    if (!validatedIds_.insert(stickerId).second) return !IsBroken(stickerId);
    if (const auto fault = inventory::StickerView::FaultOfBuiltIn(stickerId))
        MarkBroken(stickerId, "StickerAssets", *fault);
    return !IsBroken(stickerId);
}

void ChatStickerAssetProvider::MarkBroken(const std::string& stickerId, const std::string& assetName,
                                          const std::string& reason) {
    brokenIds_.insert(stickerId);
    ChatBrokenStickerReporter::ReportOnce(stickerId, assetName, reason);
}

// A missing service and an unknown kind both give false without marking the sticker as broken, so
// a later call may succeed.
bool ShopChatStickerRenderer::CanRender(const std::string& stickerId) const {
    auto* stickers = foundation::ServiceLocator::TryFind<assets::StickerAssetService>();
    return stickers && stickers->KindOf(stickerId) != assets::StickerKind::Unknown;
}

bool ShopChatStickerRenderer::RenderInto(const std::string& stickerId, Node& container) {
    if (!assetProvider_.Validate(stickerId)) {
        ReleaseFrom(container);
        return false;
    }
    // The container is left as it is here. ChatStickerSlot::Show has already released what it drew
    // before.
    if (!CanRender(stickerId)) return false;
    ReleaseFrom(container);
    try {
        auto& image = container.AddChild("Art").Add<Image>();
        image.GetNode().rect.Stretch();
        image.keep_aspect = true;
        image.catches_touches = false;
        inventory::StickerView::SetSticker(image, stickerId);
        return true;
    } catch (const std::exception& error) {
        // Removes the half-built art, then marks the sticker, so the next Validate refuses it
        // without another attempt.
        ReleaseFrom(container);
        assetProvider_.MarkBroken(stickerId, "", error.what());
        return false;
    }
}

void ShopChatStickerRenderer::ReleaseFrom(Node& container) {
    for (auto& child : container.Children())
        child->SetActive(false);
    container.DestroyChildren();
}

const TypeOf<ChatStickerSlot> ChatStickerSlot::type{"Gloamtide.Features.Chat.ChatStickerSlot",
                                                    {Field("stickerContainer", &ChatStickerSlot::stickerContainer),
                                                     Field("brokenStickerIcon", &ChatStickerSlot::brokenStickerIcon)}};

// A sticker that is unknown isn't broken: the catalogue may still bring it, so the next call tries again.
void ChatStickerSlot::Show(const std::string& stickerId, ChatStickerRenderer* renderer) {
    // The id alone decides: the same id with another renderer changes nothing until Release.
    if (stickerId == renderedStickerId_) return;
    // Must come before renderer_ changes, so that the old art is released by the renderer that
    // drew it.
    Release();
    renderer_ = renderer;
    const bool drawn = renderer && renderer->RenderInto(stickerId, *stickerContainer);
    isBroken_ = renderer && renderer->IsBroken(stickerId);
    brokenStickerIcon->SetActive(!drawn);
    // A broken sticker is remembered too, or each call would try it again. Without a renderer
    // nothing is remembered, so a later call that has one can draw.
    if (drawn || isBroken_) renderedStickerId_ = stickerId;
}

// Forgetting the id lets the next Show draw the same sticker again. The broken sign keeps its
// state until that Show sets it.
void ChatStickerSlot::Release() {
    if (renderer_) renderer_->ReleaseFrom(*stickerContainer);
    renderedStickerId_.clear();
    isBroken_ = false;
}

const TypeOf<ChatStickerCellVornView> ChatStickerCellVornView::type{
    "Gloamtide.Features.Chat.ChatStickerCellVornView",
    {Field("sticker", &ChatStickerCellVornView::sticker), Field("pin", &ChatStickerCellVornView::pin),
     Operation("OnClick", &ChatStickerCellVornView::OnClick)}};

void ChatStickerCellVornView::Bind(const ChatStickerOption& option, ChatStickerRenderer* renderer) {
    option_ = option;
    GetNode().name = "Sticker_" + option.StickerSlug;
    pin->SetActive(option.IsPinned);
    sticker->Show(option.StickerSlug, renderer);
}

// A broken sticker can't be chosen. One that merely isn't drawn yet can, because IsBroken is false
// for it.
void ChatStickerCellVornView::OnClick() {
    if (option_ && !sticker->IsBroken()) Clicked.Raise(*option_);
}

// The listeners must go, since SetStickers adds its own each time it takes a cell: a reused cell
// would otherwise report one tap twice.
void ChatStickerCellVornView::OnReleaseToPool() {
    sticker->Release();
    Clicked.Clear();
    option_.reset();
}

using Picker = ChatStickerPickerVornView;
const TypeOf<Picker> Picker::type{
    "Gloamtide.Features.Chat.ChatStickerPickerVornView",
    {Field("panelRoot", &Picker::panelRoot), Field("gridRoot", &Picker::gridRoot), Field("backdrop", &Picker::backdrop),
     Field("noStickers", &Picker::noStickers), Field("chatStickerCellPool", &Picker::chatStickerCellPool),
     Field("cellPrefab", &Picker::cellPrefab), Field("prewarmCount", &Picker::prewarmCount),
     Field("openFromScale", &Picker::openFromScale), Field("openSeconds", &Picker::openSeconds),
     Operation("Hide", &Picker::Hide)}};

// Returns all cells to the pool before it takes new ones, so they are reused. With prewarmCount at
// 8, ten options use the eight spare cells and build two more; three options afterwards leave
// seven cells waiting.
void ChatStickerPickerVornView::SetStickers(const std::vector<ChatStickerOption>& options) {
    if (!cellPool_) cellPool_.emplace(cellPrefab, *chatStickerCellPool, prewarmCount);
    for (auto& cell : std::exchange(activeCells_, {}))
        cellPool_->Release(*cell);
    for (auto& option : options) {
        auto& cell = cellPool_->Get(*gridRoot);
        // Noted before it is bound, so a cell whose binding fails still returns to the pool at the
        // next call.
        activeCells_.push_back(&cell);
        cell.Clicked.Add(this, &ChatStickerPickerVornView::OnCellClicked);
        Guarded("sticker cell", [&] { cell.Bind(option, stickerRenderer_.Get()); });
    }
    noStickers->SetActive(options.empty());
}

void ChatStickerPickerVornView::Show() {
    // Ends a closing that is still running, whose completion would otherwise switch the reopened
    // panel off.
    Tween::Kill(*panelRoot);
    backdrop->SetActive(true);
    panelRoot->SetActive(true);
    panelRoot->rect.scale = {openFromScale, openFromScale};
    Tween::Scale(*panelRoot, {1, 1}, openSeconds).SetEase(Ease::OutBack, 1.6).SetRealTime();
}

// The backdrop goes off at once, while the panel stays active until it has shrunk, 0.26 * 0.6 =
// 0.156 seconds by default. IsVisible stays true until then.
void ChatStickerPickerVornView::Hide() {
    Tween::Kill(*panelRoot);
    backdrop->SetActive(false);
    if (!IsVisible()) return;
    Tween::Scale(*panelRoot, {openFromScale, openFromScale}, openSeconds * 0.6)
        .SetEase(Ease::InQuad)
        .SetRealTime()
        .OnComplete(this, [this] { panelRoot->SetActive(false); });
}

// The option is a copy, so it outlives the cell's option_ if a listener of StickerSelected refills
// the grid.
void ChatStickerPickerVornView::OnCellClicked(ChatStickerOption option) {
    if (!backdrop->ActiveSelf()) return;  // a second tap while it closes
    Hide();
    StickerSelected.Raise(option);
}

}  // namespace chat
