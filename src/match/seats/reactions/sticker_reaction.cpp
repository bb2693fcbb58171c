/*
 * Pops up a bubble with a sticker at the sender's seat and takes it away again. The presenter
 * drops what can't be shown, then shows the bubble, waits and hides it. In the view, showing and
 * hiding share Pop, which first kills all running motions and waits, so the latest call wins.
 */
#include "match/seats/reactions/sticker_reaction.h"

#include "engine/motion/tween.h"
#include "match/core/texts/locale_provider.h"

using namespace engine;

namespace match {

const TypeOf<PlayerStickerReactionView> PlayerStickerReactionView::type{
    "Vorn.PlayerStickerReactionView",
    {Base<VornView>(), Field("content", &PlayerStickerReactionView::content),
     Field("sticker", &PlayerStickerReactionView::sticker),
     Field("fadeDuration", &PlayerStickerReactionView::fadeDuration),
     Field("hiddenTurn", &PlayerStickerReactionView::hiddenTurn)}};

void PlayerStickerReactionView::ShowSticker(const std::string& stickerId, std::optional<double> seconds) {
    // Only a hidden bubble starts from the turned position; one that is already up carries on from
    // its present angle.
    if (!GetNode().ActiveSelf()) content->GetNode().rect.rotation = hiddenTurn;
    GetNode().SetActive(true);
    GetNode().Parent()->MakeLast();  // over the bubbles of other seats
    Pop(true);
    // Has to come after Pop, which would kill this wait along with the others on the view.
    if (seconds) Tween::Wait(*this, *seconds).OnComplete(this, [this] { Hide(); });
    sticker->SetSticker(stickerId, {this, [this] { ResetView(); }});
}

void PlayerStickerReactionView::Hide() {
    if (!GetNode().ActiveSelf()) return;
    Pop(false);
    // Leaves the motion its full time before the view is reset.
    Tween::Wait(*this, fadeDuration).OnComplete(this, [this] { ResetView(); });
}

/// Also ends the wait for what was to come next.
void PlayerStickerReactionView::Pop(bool in) {
    Node& bubble = content->GetNode();
    Tween::Kill(*this);
    Tween::Kill(*content);
    Tween::Kill(bubble);
    // The fade takes a third of the time, about 0.17 s of the default 0.5 s, while size and turn
    // use all of it.
    Tween::Fade(*content, in ? 1 : 0, fadeDuration / 3);
    Tween::Scale(bubble, in ? Vec2{1, 1} : Vec2{}, fadeDuration).SetEase(Ease::OutQuad);
    Tween::Turn(bubble, in ? 0 : hiddenTurn, fadeDuration).SetEase(in ? Ease::OutBack : Ease::InBack);
}

// Takes the message by value, since the coroutine lives on after its caller; `sent` refers to that
// copy.
Task<> PlayerStickerReactionPresenter::Present(GeneralResponseModel<PlayerStickerResponse> message) {
    const PlayerStickerResponse& sent = message.response;
    if (LocaleProvider::IsForeignLanguage() || !StickerPicture::IsKnown(sent.StickerId) ||
        !seats_->TryGetView<PlayerInfoParentView>(sent.PlayerId))
        co_return;
    const Ref<PlayerStickerReactionView> bubble = &seats_->GetOrCreateView<PlayerStickerReactionView>(sent.PlayerId);
    bubble->ShowSticker(sent.StickerId);
    co_await Seconds(COOL_DOWN);
    // The bubble may have been destroyed during the wait, hence a Ref that is tested first.
    if (bubble) bubble->Hide();
}

}  // namespace match
