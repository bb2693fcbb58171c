/*
 * Plays a banner from opening to closing. Show opens the content, types the title and waits;
 * GiveWay ends that wait early, and ResetView hides everything at once. The view can be shown
 * again while an older Show is still suspended, so `turn_` tells each call whether the banner is
 * still its own. SetContent chooses the picture and ribbon, and belongs before Show. The player
 * variant adds cards, which can turn into graves.
 */
#include "match/flow/announcer/phase_announcer_view.h"

#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "match/flow/header/typed_text.h"

using namespace engine;

namespace match {
namespace {
constexpr double kSecondsToGiveWay = 0.15;
}

const TypeOf<PhaseAnnouncerView> PhaseAnnouncerView::type{
    "Vorn.PhaseAnnouncerView",
    {Base<VornView>(), Field("content", &PhaseAnnouncerView::content),
     Field("titleText", &PhaseAnnouncerView::titleText), Field("backgroundImage", &PhaseAnnouncerView::backgroundImage),
     Field("sprite", &PhaseAnnouncerView::sprite), Field("skeletonGraphic", &PhaseAnnouncerView::skeletonGraphic),
     Field("openPopupAnimationDuration", &PhaseAnnouncerView::openPopupAnimationDuration)}};
const TypeOf<AnnouncedPlayerView> AnnouncedPlayerView::type{
    "Vorn.AnnouncedPlayerView",
    {Base<VornView>(), Field("portrait", &AnnouncedPlayerView::portrait),
     Field("avatarFrame", &AnnouncedPlayerView::avatarFrame), Field("grave", &AnnouncedPlayerView::grave),
     Field("graveFigure", &AnnouncedPlayerView::graveFigure), Field("playerName", &AnnouncedPlayerView::playerName),
     Field("playerNumber", &AnnouncedPlayerView::playerNumber), Field("role", &AnnouncedPlayerView::role)}};
const TypeOf<PlayerVisualPhaseAnnouncerView> PlayerVisualPhaseAnnouncerView::type{
    "Vorn.PlayerVisualPhaseAnnouncerView",
    {Base<PhaseAnnouncerView>(), Field("players", &PlayerVisualPhaseAnnouncerView::players)}};

Task<> PhaseAnnouncerView::Show(std::string title, double secondsPerLetter, double seconds) {
    // A later Show or ResetView raises `turn_`, and this call then leaves the banner alone when it
    // resumes.
    const int turn = ++turn_;
    const double opening = openPopupAnimationDuration;
    // Otherwise the previous title would go on typing into the text cleared next.
    if (typing_) typing_->Stop();
    titleText->SetText("");
    content->SetActive(true);
    // Closing tweens of an earlier turn may still be running on these two and would pull against
    // the opening.
    Tween::Kill(*content);
    Tween::Kill(*backgroundImage);
    Tween::FadeRender(*backgroundImage, 1, opening).SetEase(Ease::InOutQuad);
    // Typing starts when the content has reached full size.
    Tween::Scale(*content, {1, 1}, opening).SetEase(Ease::OutBack).OnComplete(this, [this, title, secondsPerLetter] {
        typing_ = TypeText(title, secondsPerLetter,
                           {this, [this](std::string typed) { titleText->SetText(std::move(typed)); }});
    });
    // Runs alongside the opening and typing, so `seconds` includes them. With an opening of 0.3
    // and 3 seconds, typing starts at 0.3, closing at 3, and the banner is gone at 3.3. The wait
    // belongs to the view itself, not to `content`, so GiveWay can end it without touching the
    // other tweens.
    const Tween stay = Tween::Wait(*this, seconds);
    co_await stay.Finished();

    // A wait that was killed has not completed, which means the banner had to give way and closes
    // in the shorter time.
    const double closing = stay.Completed() ? opening : kSecondsToGiveWay;
    if (turn == turn_) {
        Tween::Kill(*content);
        Tween::Kill(*backgroundImage);
        Tween::FadeRender(*backgroundImage, 0, closing).SetEase(Ease::InOutQuad);
        Tween::Scale(*content, {0, 0}, closing).SetEase(Ease::InQuad);
    }
    co_await Seconds(closing);
    // Checked again, because a new Show may have begun during the closing, and the reset would
    // hide it.
    if (turn == turn_) ResetView();
}

void PhaseAnnouncerView::GiveWay() { Tween::Kill(*this); }

void PhaseAnnouncerView::SetContent(const PhaseAnnouncerAsset* asset) {
    // A figure takes precedence over a sprite, and without an asset both are off.
    const bool figure = asset && asset->skeletonDataAsset, picture = asset && !figure && asset->sprite;
    // Templates without this node keep their ribbon as it is.
    if (Node* sober = content->Look("SoberRibbon")) {  // a bare title is never good news
        sober->SetActive(!asset);
        content->At("Ribbon").SetActive(asset);
    }
    sprite->GetNode().SetActive(picture);
    if (picture) sprite->sprite = asset->sprite;
    skeletonGraphic->GetNode().SetActive(figure);
    // Null data clears the figure left by an earlier banner.
    skeletonGraphic->SetData(figure ? asset->skeletonDataAsset : nullptr, figure ? asset->spineAnimation : "");
}

void PhaseAnnouncerView::ResetView() {
    // Tells a Show that is still waiting that its turn is over.
    ++turn_;
    if (typing_) typing_->Stop();
    Tween::Kill(*content);
    Tween::Kill(*backgroundImage);
    content->SetActive(false);
    // Zero scale and zero alpha are where the next Show starts its opening from.
    content->rect.scale = {0, 0};
    backgroundImage->render_alpha = 0;
    AfterHide();
}

void AnnouncedPlayerView::TurnIntoGrave(const assets::CosmeticVisual& look) {
    grave->sprite = look.Sprite;
    graveFigure->SetData(look.SkeletonDataAsset, look.Animation);
    for (Graphic* shown : std::initializer_list<Graphic*>{grave.Get(), graveFigure.Get()}) {
        Node& node = shown->GetNode();
        // The still picture needs a sprite and the figure needs spine data; whichever the look
        // lacks stays hidden.
        node.SetActive(shown == grave.Get() ? bool(look.Sprite) : look.IsSpine());
        node.rect.scale = {0, 0};
        Tween::Scale(node, {1, 1}, 0.4).SetEase(Ease::OutBack);
    }
    // The portrait remains, faded to 35 percent in the same 0.4 seconds in which the grave grows.
    Tween::Fade(*portrait, 0.35, 0.4);
}

AnnouncedPlayerView& PlayerVisualPhaseAnnouncerView::AddPlayer() {
    return Templates::Build<AnnouncedPlayerView>(*players);
}

void PlayerVisualPhaseAnnouncerView::RemovePlayers() { players->DestroyChildren(); }

}  // namespace match
