#include "match/roles/cards/card_views.h"

#include "foundation/util/utility.h"
#include "match/core/views/card_face.h"

using namespace engine;

namespace match {
namespace {

// A dealt card's flight, in layout units, degrees and seconds
constexpr double ArcHeight = 58, ArcHorizontalVariance = 58, ArcVerticalVariance = 10;
constexpr double FinalRotationVariance = 15, RotationDuringFlightVariance = 90;
constexpr double FinalRotationDuration = 0.3, kFlightVariance = 0.1, kSpinShareOfFlight = 0.8;
constexpr double CARD_TRANSFORM_SCALE_END_VALUE = 12;
constexpr double kSecondsToBounce = 0.5, kSecondsToFirstBounce = kSecondsToBounce / 2.75, kSecondsToFade = 0.4,
                 kSecondsPerSwirl = 1.6;
constexpr double kSecondsToTurnUnknownFigure = 3;

double RandomWithin(double variance) { return foundation::Utility::GetRandomNumber(-variance, variance); }

}  // namespace

const TypeOf<LocalizedCardSpine> LocalizedCardSpine::type{
    "Vorn.LocalizedCardSpine",
    {Field("locale", &LocalizedCardSpine::locale), Field("skeletonGraphic", &LocalizedCardSpine::skeletonGraphic),
     Field("revealCardAnimationName", &LocalizedCardSpine::revealCardAnimationName),
     Field("endRevealCardAnimationName", &LocalizedCardSpine::endRevealCardAnimationName)}};
const TypeOf<TurningCardView> TurningCardView::type{"Vorn.TurningCardView", {Base<VornView>()}};
const TypeOf<SelectLastMoveCardIntentView> SelectLastMoveCardIntentView::type{
    "Vorn.SelectLastMoveCardIntentView",
    {Base<TurningCardView>(), Field("cardButton", &SelectLastMoveCardIntentView::cardButton)}};
const TypeOf<LastMoveCardPickerView> LastMoveCardPickerView::type{
    "Vorn.LastMoveCardPickerView",
    {Base<PopupView>(), Field("cardsContainerTransform", &LastMoveCardPickerView::cardsContainerTransform)}};
const TypeOf<LastMoveDistributeCardView> LastMoveDistributeCardView::type{
    "Vorn.LastMoveDistributeCardView", {Base<TurningCardView>(), Field("group", &LastMoveDistributeCardView::group)}};
const TypeOf<LastMoveCardCaptionView> LastMoveCardCaptionView::type{
    "Vorn.LastMoveCardCaptionView",
    {Base<VornView>(), Field("group", &LastMoveCardCaptionView::group), Field("words", &LastMoveCardCaptionView::words),
     Field("cardName", &LastMoveCardCaptionView::cardName), Field("cardRule", &LastMoveCardCaptionView::cardRule)}};
const TypeOf<VertigoActivationView> VertigoActivationView::type{
    "Vorn.VertigoActivationView",
    {Base<VornView>(), Field("content", &VertigoActivationView::content),
     Field("swirls", &VertigoActivationView::swirls)}};

std::string CardText(LastMoveCardType card, const std::string& part) {
    return Texts::Get("match_cards." + part + "." + EnumName(card));
}

void TurningCardView::OnCreate() {
    for (auto* spine : GetNode().FindAll<LocalizedCardSpine>()) {
        const bool selected = spine->locale == Texts::Locale();
        spine->GetNode().SetActive(selected);
        if (selected || !CurrentSpine) CurrentSpine = spine;
    }
}

double TurningCardView::TurnOver(LastMoveCardType card) {
    CurrentSpine->GetNode().SetActive(true);
    SkeletonGraphic& figure = *CurrentSpine->skeletonGraphic;
    PutFaceOnCard(figure, GetAsset(card).texture.Texture());
    const std::string& animation = CurrentSpine->revealCardAnimationName;
    return figure.Play(animation, false) ? figure.Data()->Length(animation) : kSecondsToTurnUnknownFigure;
}

void SelectLastMoveCardIntentView::SetOnSelectLastMoveCardIntent(Intent action) {
    cardButton->clicked.Clear();
    cardButton->clicked.Add(this, [this, action] { action(*this); });
}

void LastMoveCardPickerView::Show(double duration) {
    OpenPopup();
    Tween::Wait(*this, duration).SetRealTime().OnComplete(this, [this] { ClosePopup(); });
}

Task<> LastMoveDistributeCardView::MoveToTarget(const Node& target, double duration) {
    Node& node = GetNode();
    const Vec2 start = node.rect.LocalPosition();
    const Vec2 end = node.Parent()->rect.FromWorld(target.rect.WorldPosition());
    const Vec2 middle =
        (start + end) * 0.5 + Vec2{RandomWithin(ArcHorizontalVariance), ArcHeight + RandomWithin(ArcVerticalVariance)};
    const Area texts = MatchScreen::kTexts.Grown(node.rect.Size().x);
    const Vec2 table = node.Parent()->rect.FromWorld(node.FindAbove<MatchScreen>()->table->rect.WorldPosition());
    std::vector<Vec2> way{middle, end};
    if (texts.Contains(middle - table)) {
        const double beside = std::copysign(texts.Right(), end.x);
        way = {table + Vec2{beside, MatchScreen::kTexts.Top()}, table + Vec2{beside, texts.Center().y}, end};
    }
    const double flight = duration + RandomWithin(kFlightVariance);
    const double spin = RandomWithin(RotationDuringFlightVariance), tilt = RandomWithin(FinalRotationVariance);
    return Sequence(node)
        .Append(Tween::Path(node, way, flight).SetEase(Ease::InOutQuad))
        .Join(Tween::Turn(node, spin, flight * kSpinShareOfFlight).SetEase(Ease::OutSine))
        .Append(Tween::Turn(node, tilt, FinalRotationDuration).SetEase(Ease::OutQuad))
        .Finished();
}

void LastMoveDistributeCardView::ShowCard(LastMoveCardType card, double duration) {
    constexpr Vec2 kFullSize{CARD_TRANSFORM_SCALE_END_VALUE, CARD_TRANSFORM_SCALE_END_VALUE};
    Node& node = GetNode();
    Tween::Kill(node);
    node.MakeLast();
    node.rect.rotation = 0;
    Sequence(node)
        .Append(Tween::Move(node, {0, 0}, CARD_TRANSFORM_MOVE_DURATION).SetEase(Ease::OutQuad))
        .Append(Tween::Scale(node, kFullSize, CARD_TRANSFORM_SCALE_DURATION).SetEase(Ease::OutQuad))
        .Call(this, [this, card] { TurnOver(card); })
        .AppendWait(std::max(0.0, duration - kSecondsUntilTurn))
        .Call(this, [this] { CurrentSpine->skeletonGraphic->Play(CurrentSpine->endRevealCardAnimationName, false); });
}

/// It is gone when it has shrunk for the first time: a card that bounces back covers what the table says by then.
void LastMoveDistributeCardView::ResetView() {
    Tween::Kill(GetNode());
    Tween::Fade(*group, 0, kSecondsToFirstBounce);
    Tween::Scale(GetNode(), {0, 0}, kSecondsToBounce).SetEase(Ease::OutBounce).OnComplete(this, [this] {
        GetNode().Destroy();
    });
}

void LastMoveCardCaptionView::Show(LastMoveCardType card) {
    cardName->SetText(GetText(card));
    cardRule->SetText(CardText(card, "rule"));
    group->alpha = 0;
    words->GetNode().SetActive(false);
    Tween::Fade(*group, 1, LastMoveDistributeCardView::CARD_TRANSFORM_MOVE_DURATION).SetEase(Ease::InQuad);
    Tween::Wait(*this, LastMoveDistributeCardView::kSecondsUntilTurn + kSecondsToFade).OnComplete(this, [this] {
        words->GetNode().SetActive(true);
        words->alpha = 0;
        Tween::Fade(*words, 1, kSecondsToFade);
    });
}

void LastMoveCardCaptionView::ResetView() {
    Tween::Kill(*group);
    Tween::Fade(*group, 0, kSecondsToFade).OnComplete(this, [this] { GetNode().Destroy(); });
}

void VertigoActivationView::Show() {
    content->SetActive(true);
    ScaleTo(1);
    for (auto& swirl : swirls->Children())
        if (!Tween::Moves(*swirl)) Tween::TurnBy(*swirl, 360, kSecondsPerSwirl).SetLoops(-1);
}

void VertigoActivationView::Hide() {
    ScaleTo(0).OnComplete(this, [this] {
        content->SetActive(false);
        for (auto& swirl : swirls->Children())
            Tween::Kill(*swirl);
    });
}

Tween VertigoActivationView::ScaleTo(double size) {
    Tween::Kill(*content);
    return Tween::Scale(*content, {size, size}, kSecondsToBounce).SetEase(Ease::OutBounce);
}

}  // namespace match
