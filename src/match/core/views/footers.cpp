#include "match/core/views/footers.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<PlayerFooterView> PlayerFooterView::type{"Vorn.PlayerFooterView",
    {Base<VornView>(), Field("bottomActionAnimationDuration", &PlayerFooterView::bottomActionAnimationDuration),
     Field("collapsedExtensionY", &PlayerFooterView::collapsedExtensionY), Field("expandedExtensionY", &PlayerFooterView::expandedExtensionY)}};
const TypeOf<GameMasterFooterView> GameMasterFooterView::type{"Vorn.GameMasterFooterView",
    {Base<VornView>(), Field("content", &GameMasterFooterView::content),
     Field("abilityPanelViewPlacement", &GameMasterFooterView::abilityPanelViewPlacement),
     Field("speakPanelViewPlacement", &GameMasterFooterView::speakPanelViewPlacement),
     Field("footerBackgroundImage", &GameMasterFooterView::footerBackgroundImage), Field("normalStyle", &GameMasterFooterView::normalStyle),
     Field("speechStyle", &GameMasterFooterView::speechStyle), Field("showAnimationDuration", &GameMasterFooterView::showAnimationDuration),
     Field("hideAnimationDuration", &GameMasterFooterView::hideAnimationDuration)}};

void PlayerFooterView::AttachBottomActionExtension(Node& extension, Node* handle) {
    if (!extension_) collapsed_y_ = GetNode().rect.position.y;
    extension_ = &extension;
    handle_ = handle;
    extension.MoveTo(GetNode());
    extension.rect.position.y = collapsedExtensionY;
    SetBottomActionExtensionExpanded(false, false);
}

void PlayerFooterView::SetBottomActionExtensionExpanded(bool isExpanded, bool animate) {
    if (!extension_) return;
    const double seconds = animate ? bottomActionAnimationDuration : 0;
    const double y = collapsed_y_ + (isExpanded ? expandedExtensionY - collapsedExtensionY : 0);
    Tween::Kill(GetNode());
    Tween::MoveY(GetNode(), y, seconds).SetEase(Ease::OutQuad);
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
    Tween::Scale(*content, {0, 0}, hideAnimationDuration).SetEase(Ease::InBack).OnComplete(this, [this] { content->SetActive(false); });
}

void GameMasterFooterView::ResetView() {
    Tween::Kill(*content);
    for (auto& node : {content, abilityPanelViewPlacement, speakPanelViewPlacement}) node->SetActive(false);
    content->rect.scale = {0, 0};
}

}  // namespace match
