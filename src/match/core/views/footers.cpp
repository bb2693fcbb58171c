#include "match/core/views/footers.h"

#include "engine/motion/tween.h"
#include "engine/view/selectable.h"
#include "match/core/entry/match_objects.h"

using namespace engine;

namespace match {

static bool IsShown(const Own<Node>& node) {
    const auto* group = node->Find<CanvasGroup>();
    return node->ActiveSelf() && (!group || group->alpha > 0);
}

const TypeOf<FooterBand> FooterBand::type{
    "Vorn.FooterBand",
    {Field("panel", &FooterBand::panel), Field("carriesPanel", &FooterBand::carriesPanel),
     Field("rest", &FooterBand::rest), Field("hintPicture", &FooterBand::hintPicture),
     Field("hintText", &FooterBand::hintText), Field("hintDelay", &FooterBand::hintDelay)}};
const TypeOf<PlayerFooterView> PlayerFooterView::type{
    "Vorn.PlayerFooterView",
    {Base<VornView>(), Field("bottomActionAnimationDuration", &PlayerFooterView::bottomActionAnimationDuration),
     Field("collapsedExtensionY", &PlayerFooterView::collapsedExtensionY),
     Field("expandedExtensionY", &PlayerFooterView::expandedExtensionY)}};
const TypeOf<GameMasterFooterView> GameMasterFooterView::type{
    "Vorn.GameMasterFooterView",
    {Base<VornView>(), Field("content", &GameMasterFooterView::content),
     Field("abilityPanelViewPlacement", &GameMasterFooterView::abilityPanelViewPlacement),
     Field("speakPanelViewPlacement", &GameMasterFooterView::speakPanelViewPlacement),
     Field("footerBackgroundImage", &GameMasterFooterView::footerBackgroundImage),
     Field("normalStyle", &GameMasterFooterView::normalStyle), Field("speechStyle", &GameMasterFooterView::speechStyle),
     Field("showAnimationDuration", &GameMasterFooterView::showAnimationDuration),
     Field("hideAnimationDuration", &GameMasterFooterView::hideAnimationDuration)}};

void FooterBand::AfterFrame(double seconds) {
    const double top = GetNode().rect.OffsetMax().y;
    if (carriesPanel)
        panel->rect.position.y = top;
    else
        panel->rect.SetOffsets({panel->rect.OffsetMin().x, top}, panel->rect.OffsetMax());
    panel->Find<Panel>()->SetEnabled(std::ranges::any_of(panel->Children(), IsShown));

    constexpr double kFade = 0.2;
    rested_ = HasButtons() ? 0 : rested_ + seconds;
    rest->alpha = std::clamp((rested_ - hintDelay) / kFade, 0.0, 1.0);
    if (rest->alpha > 0) ChooseHint();
}

bool FooterBand::HasButtons() const {
    const Area row = rest->GetNode().rect.WorldBounds();
    bool found = false;
    GetNode().Visit(false, [&](Node& node) {
        found = found || (node.Find<Selectable>() && row.Contains(node.rect.WorldPosition()));
    });
    return found;
}

void FooterBand::ChooseHint() {
    if (!model_) model_ = MatchObjects::TryFind<GameModel>();
    if (!model_) return;
    const Phase phase = model_->Phase;  // the section remains a night until the table is light
    const bool night = phase == Phase::IntroNight || phase == Phase::Night;
    const bool isFirstNight = phase == Phase::IntroNight && !model_->IsGameMaster();
    const bool isOut = !model_->IsAlive(model_->MyLogicalId) && phase != Phase::LastMoveCard;  // it may be theirs
    const auto [key, picture] = model_->IsSpectator ? std::pair("watching", "popcorn")
                                : isOut             ? std::pair("out", "ghost")
                                : isFirstNight      ? std::pair("first_night", "speech")
                                : night             ? std::pair("night", "sleep")
                                                    : std::pair("day", "eyes");
    if (std::exchange(hint_, key) == key) return;
    hintText->SetKey("match_reactions.rest." + hint_);
    hintPicture->sprite = Sprite::Named(picture);
}

void PlayerFooterView::AttachBottomActionExtension(Node& extension, Node* handle) {
    if (!extension_) collapsedParentY = SharedFooterParent().rect.position.y;
    extension_ = &extension;
    handle_ = handle;
    extension.MoveTo(SharedFooterParent());
    extension.rect.position.y = collapsedExtensionY;
    SetBottomActionExtensionExpanded(false, Motion::AtOnce);
}

void PlayerFooterView::SetBottomActionExtensionExpanded(bool isExpanded, Motion motion) {
    if (!extension_) return;
    const double seconds = motion == Motion::Animated ? bottomActionAnimationDuration : 0;
    const double y = collapsedParentY + (isExpanded ? expandedExtensionY - collapsedExtensionY : 0);
    Tween::Kill(SharedFooterParent());
    Tween::MoveY(SharedFooterParent(), y, seconds).SetEase(Ease::OutQuad);
    if (!handle_) return;
    Tween::Kill(*handle_);
    Tween::Turn(*handle_, isExpanded ? 0 : 180, seconds).SetEase(Ease::OutQuad);
}

void GameMasterFooterView::Show(bool speech) {
    footerBackgroundImage->style = speech ? speechStyle : normalStyle;
    speakPanelViewPlacement->SetActive(speech);
    abilityPanelViewPlacement->SetActive(!speech);
    content->SetActive(true);
    Tween::Kill(*content);
    Tween::Scale(*content, {1, 1}, showAnimationDuration).SetEase(Ease::OutBack);
}

void GameMasterFooterView::Hide() {
    Tween::Kill(*content);
    Tween::Scale(*content, {0, 0}, hideAnimationDuration).SetEase(Ease::InBack).OnComplete(this, [this] {
        content->SetActive(false);
    });
}

void GameMasterFooterView::ResetView() {
    Tween::Kill(*content);
    for (auto& node : {content, abilityPanelViewPlacement, speakPanelViewPlacement})
        node->SetActive(false);
    content->rect.scale = {0, 0};
}

}  // namespace match
