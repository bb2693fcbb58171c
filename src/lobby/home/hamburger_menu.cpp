#include "lobby/home/hamburger_menu.h"

#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "engine/view/button.h"
#include "ui/home/home_board.h"

using namespace engine;

namespace lobby {

using Item = ui::HamburgerMenuItems;

const TypeOf<HamburgerMenu> HamburgerMenu::type{
    "Features.HUD.HamburgerMenu",
    {Base<foundation::Page>(), Field("contentTransform", &HamburgerMenu::contentTransform),
     Field("itemsParent", &HamburgerMenu::itemsParent), Field("offsetFromButton", &HamburgerMenu::offsetFromButton),
     Field("panelOpenDuration", &HamburgerMenu::panelOpenDuration), Field("itemDelay", &HamburgerMenu::itemDelay),
     Field("itemDuration", &HamburgerMenu::itemDuration), Field("closeDuration", &HamburgerMenu::closeDuration)}};

namespace {

/// From the top. The texts are home.menu.NAME.
constexpr std::pair<Item, const char*> kEntries[] = {
    {Item::INBOX, "ph_mail"},         {Item::MATCH_HISTORY, "ph_clock"},      {Item::GROUP, "ph_users_three"},
    {Item::GIFT_CODE, "ph_ticket"},   {Item::SOCIAL_MEDIA_LINKS, "ph_share"}, {Item::RULES, "ph_gavel"},
    {Item::TEXT_TUTORIAL, "ph_book"}, {Item::VIDEO_TUTORIAL, "ph_video"},     {Item::GAME_TUTORIAL, "ph_gamepad"},
    {Item::FEEDBACK, "ph_headset"},   {Item::REPORT_REASONS, "ph_flag"},      {Item::UPDATE_DATA, "ph_refresh"},
    {Item::SETTINGS, "ph_settings"},  {Item::LOGOUT, "ph_sign_out"},
};

bool IsActive(Item item) {
    auto* activation = foundation::ServiceLocator::TryFind<ui::FeatureActivationService>();
    return !activation || activation->IsHamburgerMenuItemActive(item);
}

}  // namespace

HamburgerMenu& HamburgerMenu::Setup(Node& openedFrom) {
    ui::HomeBoard& board = foundation::ServiceLocator::Find<ui::HomeBoard>();
    for (auto& [item, picture] : kEntries) {
        if (!board.Serves(item) || !IsActive(item)) continue;
        Node& row = Templates::Build("Hamburger_Menu_Row", *itemsParent);
        row.name = EnumName(item);
        row.At("Icon").Find<Image>()->sprite = Sprite::Named(picture);
        row.At("Text").Find<Label>()->SetKey("home.menu." + row.name);
        const std::string badge = board.Badge(item);
        row.At("Badge").SetActive(!badge.empty());
        row.At("Badge/Text").Find<Label>()->SetText(utf8::PersianDigits(badge));
        row.Find<Button>()->clicked.Add(this, [this, item = item, &board] {
            Close();
            board.Press(item);
        });
    }
    const Vec2 corner = openedFrom.rect.WorldCorners()[3];
    contentTransform->rect.SetLocalPosition(contentTransform->Parent()->rect.FromWorld(corner) + offsetFromButton);
    AnimationOpen(panelOpenDuration);
    return *this;
}

void HamburgerMenu::Close() {
    AnimationClose(closeDuration);
    SetPreCloseDelay(closeDuration);
    Page::Close();
}

std::vector<CanvasGroup*> HamburgerMenu::VisibleItems() const {
    std::vector<CanvasGroup*> items;
    for (auto& child : itemsParent->Children())
        if (child->ActiveSelf()) items.push_back(&child->FindOrAdd<CanvasGroup>());
    return items;
}

void HamburgerMenu::AnimationOpen(double seconds) {
    contentTransform->rect.scale = {1, 0};
    Sequence opening(*this);
    opening.Append(Tween::Scale(*contentTransform, {1, 1}, seconds).SetEase(Ease::OutCubic));
    double at = seconds * 0.5;
    for (CanvasGroup* item : VisibleItems()) {
        item->alpha = 0;
        item->GetNode().rect.scale = {0.8, 0.8};
        opening.Insert(at, Tween::Fade(*item, 1, itemDuration))
            .Insert(at, Tween::Scale(item->GetNode(), {1, 1}, itemDuration).SetEase(Ease::OutBack));
        at += itemDelay;
    }
    isAnimation = true;
    opening.OnEnd(this, [this] { isAnimation = false; });
    menuSequence = opening;
}

void HamburgerMenu::AnimationClose(double seconds) {
    menuSequence.Kill();
    isAnimation = true;
    Sequence closing(*this);
    closing.Append(Tween::Scale(*contentTransform, {1, 0}, seconds).SetEase(Ease::InCubic));
    for (CanvasGroup* item : VisibleItems()) {
        item->interactable = false;
        closing.Insert(0, Tween::Fade(*item, 0, seconds * 0.6));
    }
    menuSequence = closing;
}

}  // namespace lobby
