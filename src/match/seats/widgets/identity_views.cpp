#include "match/seats/widgets/identity_views.h"

#include "assets/avatars/avatar_image.h"
#include "engine/motion/tween.h"
#include "ui/util/number_text.h"
#include "ui/util/player_golden_name.h"

using namespace engine;

namespace match {

const TypeOf<GreyingView> GreyingView::type{"Vorn.GreyingView", {Base<VornView>()}};
const TypeOf<AvatarIconView> AvatarIconView::type{"Vorn.AvatarIconView",
    {Base<GreyingView>(), Field("avatarIcon", &AvatarIconView::avatarIcon), Field("avatarFrameIcon", &AvatarIconView::avatarFrameIcon),
     Field("button", &AvatarIconView::button), Field("vipShineRoot", &AvatarIconView::vipShineRoot)}};
const TypeOf<PlayerNameView> PlayerNameView::type{"Vorn.PlayerNameView",
    {Base<GreyingView>(), Field("playerNameText", &PlayerNameView::playerNameText), Field("nameBackground", &PlayerNameView::nameBackground)}};
const TypeOf<PlayerNumberView> PlayerNumberView::type{"Vorn.PlayerNumberView",
    {Base<GreyingView>(), Field("playerNumberText", &PlayerNumberView::playerNumberText), Field("backgroundImage", &PlayerNumberView::backgroundImage),
     Field("citizenColor", &PlayerNumberView::citizenColor), Field("vavuzColor", &PlayerNumberView::vavuzColor), Field("grayColor", &PlayerNumberView::grayColor)}};
const TypeOf<PlayerTagView> PlayerTagView::type{"Vorn.PlayerTagView",
    {Base<VornView>(), Field("tagCrown", &PlayerTagView::tagCrown), Field("tagName", &PlayerTagView::tagName)}};
const TypeOf<PlayerRoleCosmeticView> PlayerRoleCosmeticView::type{"Vorn.PlayerRoleCosmeticView",
    {Base<VornView>(), Field("cosmeticImage", &PlayerRoleCosmeticView::cosmeticImage), Field("NormalVavuzHat", &PlayerRoleCosmeticView::NormalVavuzHat),
     Field("DoctorLecterHat", &PlayerRoleCosmeticView::DoctorLecterHat), Field("GodFatherHat", &PlayerRoleCosmeticView::GodFatherHat)}};

void GreyingView::SetGrayScale() {
    Tween::Number(*this, grey_, 1, 0.5, [this](double share) { Grey(grey_ = share); });
}

void GreyingView::SetGrayScaleWithFastForward() {
    Tween::Kill(*this);
    Grey(grey_ = 1);
}

void AvatarIconView::SetAvatarIcon(const std::string& avatarId) { assets::AvatarImage::SetAvatarIcon(*avatarIcon, avatarId); }

void AvatarIconView::SetAvatarFrame(const Sprite& frame) {
    avatarFrameIcon->sprite = frame;
    avatarFrameIcon->GetNode().SetActive(bool(frame));
}

void AvatarIconView::SetOnClickAction(Callback<void()> action) {
    button->interactable = button->feedback = action.Alive();
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

void AvatarIconView::SetSeat(int logicalId, bool own) {
    static constexpr std::array<std::array<unsigned, 2>, 11> kLights{{
        {0xFFE08A, 0xFF9A3D}, {0x8CF0FF, 0x3A8DFF}, {0xFFB3C7, 0xF2557F}, {0xC9FFB0, 0x35C26B}, {0xD9C6FF, 0x8557F0}, {0xB8F0E0, 0x2FB39A},
        {0xFFD7A8, 0xF0803C}, {0xFFC7F2, 0xD453C0}, {0xA8D5FF, 0x4A6BF0}, {0xFFF0A8, 0xE8A82C}, {0xE6DEFF, 0x6B5BC8}}};
    const auto& light = kLights[std::size_t(std::max(logicalId, 0)) % kLights.size()];
    avatarIcon->top = Color::Hex(light[0]);
    avatarIcon->bottom = Color::Hex(light[1]);
    avatarIcon->ring = ring_ = Color::Hex(own ? 0xFFCB45 : 0xF1ECFF);
}

void AvatarIconView::Grey(double share) {
    avatarIcon->grey = avatarFrameIcon->grey = share;
    avatarIcon->ring = Color::Mix(ring_, Color::Hex(0x5B4A94), share);
}

void AvatarIconView::PlayVipShine() {
    vipShineRoot->SetActive(true);
    vipShineRoot->rect.scale = {0.6, 0.6};
    Tween::Scale(*vipShineRoot, {1, 1}, 0.35).SetEase(Ease::OutBack);
}

void PlayerNameView::SetPlayerName(const std::string& playerName, const std::string& profileTheme) {
    playerNameText->SetText(playerName);
    ui::PlayerGoldenNameTheme::Apply(*playerNameText, profileTheme);
}

void PlayerNameView::SetSpeaking(bool speaks) {
    speaks_ = speaks;
    Paint();
}

void PlayerNameView::SetBackground(std::string style) {
    background_ = std::move(style);
    Paint();
}

void PlayerNameView::Grey(double share) {
    grey_ = share;
    Paint();
}

void PlayerNameView::Paint() {
    const bool out = grey_ > 0.5, gold = background_ == "name.own" && !speaks_ && !out;
    nameBackground->style = out ? "name.out" : speaks_ ? "name.speaking" : background_;
    playerNameText->color = Color::Hex(out ? 0x9C8BDD : gold ? 0x4F2300 : 0xFFFFFF);
}

void PlayerNumberView::SetPlayerNumber(int number) { playerNumberText->SetText(ui::NumberText(number)); }

void PlayerNumberView::Grey(double share) {
    if (share > 0.5) backgroundImage->style = "number.out", playerNumberText->color = grayColor;
}

void PlayerRoleCosmeticView::Show(const Sprite& hat) {
    GetNode().SetActive(true);
    cosmeticImage->sprite = hat;
    cosmeticImage->render_alpha = 0;
    Tween::FadeRender(*cosmeticImage, 1, 0.5);
}

}  // namespace match
