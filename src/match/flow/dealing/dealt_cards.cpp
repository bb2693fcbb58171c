#include "match/flow/dealing/dealt_cards.h"

#include <random>

#include "engine/motion/tween.h"
#include "match/flow/role_mappings.h"

using namespace engine;

namespace match {

const TypeOf<TableDistributionRoleCardView> TableDistributionRoleCardView::type{"Vorn.TableDistributionRoleCardView",
    {Base<VornView>(), Field("roleCard", &TableDistributionRoleCardView::roleCard),
     Field("startingScale", &TableDistributionRoleCardView::startingScale), Field("endingScale", &TableDistributionRoleCardView::endingScale),
     Field("startingAlpha", &TableDistributionRoleCardView::startingAlpha), Field("rotateDuration", &TableDistributionRoleCardView::rotateDuration),
     Field("scaleDuration", &TableDistributionRoleCardView::scaleDuration), Field("moveDuration", &TableDistributionRoleCardView::moveDuration),
     Field("fadeInDuration", &TableDistributionRoleCardView::fadeInDuration)}};
const TypeOf<RevealedRoleCardView> RevealedRoleCardView::type{"Vorn.RevealedRoleCardView",
    {Base<VornView>(), Field("card", &RevealedRoleCardView::card), Field("words", &RevealedRoleCardView::words),
     Field("roleName", &RevealedRoleCardView::roleName), Field("roleSide", &RevealedRoleCardView::roleSide), Field("dark", &RevealedRoleCardView::dark),
     Field("animationName", &RevealedRoleCardView::animationName), Field("revealRoleCardDuration", &RevealedRoleCardView::revealRoleCardDuration),
     Field("closeRoleCardDuration", &RevealedRoleCardView::closeRoleCardDuration), Field("closeDelayDuration", &RevealedRoleCardView::closeDelayDuration)}};

/// No two cards come to lie alike.
Task<> TableDistributionRoleCardView::FlyTo(Vec2 world) {
    static std::mt19937 chance{std::random_device{}()};
    Node& node = GetNode();
    roleCard->color.a = startingAlpha;
    node.rect.scale = {startingScale, startingScale};
    Tween::Scale(node, {endingScale, endingScale}, scaleDuration).SetEase(Ease::InOutSine);
    Tween::Fade(*roleCard, 1, fadeInDuration).SetEase(Ease::OutSine);
    Tween::Turn(node, std::uniform_int_distribution(-359, 358)(chance), rotateDuration).SetEase(Ease::OutQuad);
    return Tween::MoveWorld(node, world, moveDuration).SetEase(Ease::OutQuad).Finished();
}

void TableDistributionRoleCardView::DestroyRoleCard() {
    Tween::Fade(*roleCard, 0, 1).OnComplete(this, [this] { GetNode().Destroy(); });
}

Task<> RevealedRoleCardView::Reveal(RoleType role, Vec2 dealt_at, double dealt_turn, Vec2 leaves_to) {
    Node& node = card->GetNode();
    const Vec2 middle = node.rect.position;
    const double size = node.rect.scale.x;
    const auto data = SkeletonData::Named("card");
    card->SetData(data);
    for (std::size_t slot = 0; slot < data->slots.size(); ++slot)
        if (auto* face = data->skins.empty() ? nullptr : data->Find(&data->skins[0], int(slot), "face")) card->SetTexture(std::size_t(face->page), GetAsset(role).roleTexture);
    roleName->SetText(RoleMappings::GetRoleName(role));
    roleSide->SetText(GetText(RoleMappings::GetSide(role)));
    words->SetActive(false);

    // Exactly over the card that was dealt.
    node.rect.SetWorldPosition(dealt_at);
    node.rect.rotation = dealt_turn;
    node.rect.scale = {0.3, 0.3};
    const double there = dark->color.a;
    dark->color.a = 0;
    Tween::Fade(*dark, there, revealRoleCardDuration);
    Tween::Scale(node, {size, size}, revealRoleCardDuration).SetEase(Ease::InSine);
    Tween::Move(node, middle, revealRoleCardDuration).SetEase(Ease::InSine);
    co_await Tween::Turn(node, 0, revealRoleCardDuration).SetEase(Ease::InSine).Finished();

    card->Play(animationName, false);
    co_await Seconds(data->Length(animationName));
    words->SetActive(true);
    words->rect.scale = {0.6, 0.6};
    Tween::Scale(*words, {1, 1}, 0.3).SetEase(Ease::OutBack);
    co_await Seconds(closeDelayDuration);

    words->SetActive(false);
    Tween::Fade(*dark, 0, closeRoleCardDuration);
    Tween::MoveWorld(node, leaves_to, closeRoleCardDuration).SetEase(Ease::InSine);
    co_await Tween::Scale(node, {0, 0}, closeRoleCardDuration).SetEase(Ease::InSine).Finished();
    GetNode().Destroy();
}

}  // namespace match
