/*
 * Paints who sits at a seat from a few stored facts. The greying views hold a share from 0, full
 * colour, to 1, grey, next to flags and colours of their own. Setters that touch these facts store
 * them and call Paint, which works out the look afresh, so such setters may come in different
 * orders. The clan tag and the hat stand apart from this and do not grey.
 */
#include "match/seats/widgets/identity_views.h"

#include "assets/avatars/avatar_image.h"
#include "engine/motion/tween.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/settings/setting_data.h"
#include "ui/util/number_text.h"
#include "ui/util/player_golden_name.h"

using namespace engine;

namespace match {

const TypeOf<GreyingView> GreyingView::type{
    "Vorn.GreyingView", {Base<VornView>(), Field("greyingDuration", &GreyingView::greyingDuration)}};
const TypeOf<AvatarIconView> AvatarIconView::type{
    "Vorn.AvatarIconView",
    {Base<GreyingView>(), Field("avatarIcon", &AvatarIconView::avatarIcon),
     Field("avatarFrameIcon", &AvatarIconView::avatarFrameIcon), Field("button", &AvatarIconView::button),
     Field("vipShineRoot", &AvatarIconView::vipShineRoot)}};
const TypeOf<PlayerNameView> PlayerNameView::type{
    "Vorn.PlayerNameView",
    {Base<GreyingView>(), Field("playerNameText", &PlayerNameView::playerNameText),
     Field("nameBackground", &PlayerNameView::nameBackground)}};
const TypeOf<PlayerNumberView> PlayerNumberView::type{
    "Vorn.PlayerNumberView",
    {Base<GreyingView>(), Field("playerNumberText", &PlayerNumberView::playerNumberText),
     Field("backgroundImage", &PlayerNumberView::backgroundImage),
     Field("citizenStyle", &PlayerNumberView::citizenStyle), Field("vavuzStyle", &PlayerNumberView::vavuzStyle),
     Field("grayStyle", &PlayerNumberView::grayStyle), Field("citizenColor", &PlayerNumberView::citizenColor),
     Field("vavuzColor", &PlayerNumberView::vavuzColor), Field("grayColor", &PlayerNumberView::grayColor)}};
const TypeOf<PlayerTagView> PlayerTagView::type{
    "Vorn.PlayerTagView",
    {Base<VornView>(), Field("tagCrown", &PlayerTagView::tagCrown), Field("tagName", &PlayerTagView::tagName)}};
const TypeOf<PlayerRoleCosmeticView> PlayerRoleCosmeticView::type{
    "Vorn.PlayerRoleCosmeticView",
    {Base<VornView>(), Field("cosmeticImage", &PlayerRoleCosmeticView::cosmeticImage),
     Field("NormalVavuzHat", &PlayerRoleCosmeticView::NormalVavuzHat),
     Field("DoctorLecterHat", &PlayerRoleCosmeticView::DoctorLecterHat),
     Field("GodFatherHat", &PlayerRoleCosmeticView::GodFatherHat)}};

void GreyingView::SetGrayScale() {
    // Without a duration there is nothing to tween, so the view turns grey at once.
    if (greyingDuration <= 0) return SetGrayScaleWithFastForward();
    // Starts from the present greyness and repaints at each step.
    Tween::Number(*this, grey_, 1, greyingDuration, [this](double share) { SetGreyness(share); });
}

void GreyingView::SetGrayScaleWithFastForward() {
    // A fade still under way would overwrite the final value with its next step.
    Tween::Kill(*this);
    SetGreyness(1);
}

void GreyingView::RestoreColors() {
    // Otherwise a fade to grey that is still running would turn the view grey again.
    Tween::Kill(*this);
    SetGreyness(0);
}

// The one place where grey_ changes after construction, so the look cannot fall behind it. Paint
// is the subclass's own.
void GreyingView::SetGreyness(double share) {
    grey_ = share;
    Paint();
}

void AvatarIconView::SetAvatarIcon(const std::string& avatarId) {
    assets::AvatarImage::SetAvatarIcon(*avatarIcon, avatarId);
}

void AvatarIconView::SetAvatarFrame(const Sprite& frame) {
    avatarFrameIcon->sprite = frame;
    // An empty sprite switches the frame's node off, so no blank image is drawn over the face.
    avatarFrameIcon->GetNode().SetActive(bool(frame));
}

void AvatarIconView::SetOnClickAction(Callback<void()> action) {
    // Must come before the move below, which may leave `action` empty. Without a live action the
    // button neither reacts nor gives feedback; OnCreate passes an empty one, so a seat starts
    // that way.
    button->interactable = button->feedback = action.Alive();
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

void AvatarIconView::SetSeat(int logicalId, bool own) {
    static constexpr std::array<std::array<unsigned, 2>, 11> kLights{{{0xFFE08A, 0xFF9A3D},
                                                                      {0x8CF0FF, 0x3A8DFF},
                                                                      {0xFFB3C7, 0xF2557F},
                                                                      {0xC9FFB0, 0x35C26B},
                                                                      {0xD9C6FF, 0x8557F0},
                                                                      {0xB8F0E0, 0x2FB39A},
                                                                      {0xFFD7A8, 0xF0803C},
                                                                      {0xFFC7F2, 0xD453C0},
                                                                      {0xA8D5FF, 0x4A6BF0},
                                                                      {0xFFF0A8, 0xE8A82C},
                                                                      {0xE6DEFF, 0x6B5BC8}}};
    // Ids beyond the table wrap round and negative ones count as 0: 12 gives row 1, -3 gives row
    // 0. Each row holds the top colour, then the bottom one.
    const auto& light = kLights[std::size_t(std::max(logicalId, 0)) % kLights.size()];
    avatarIcon->top = Color::Hex(light[0]);
    avatarIcon->bottom = Color::Hex(light[1]);
    // Kept in a field and not set on the portrait directly, because Paint mixes it with the grey
    // ring colour.
    ring_ = Color::Hex(own ? 0xFFCB45 : 0xF1ECFF);
    Paint();
}

void AvatarIconView::Paint() {
    avatarIcon->grey = avatarFrameIcon->grey = Greyness();
    avatarIcon->ring = Color::Mix(ring_, Color::Hex(0x5B4A94), Greyness());
}

void AvatarIconView::PlayVipShine() {
    vipShineRoot->SetActive(true);
    vipShineRoot->rect.scale = {0.6, 0.6};
    // Grows from 0.6, and OutBack carries it a little past full size before it settles. The root
    // stays active afterwards.
    Tween::Scale(*vipShineRoot, {1, 1}, 0.35).SetEase(Ease::OutBack);
}

void PlayerNameView::SetPlayerName(const std::string& playerName, const std::string& profileTheme) {
    playerNameText->SetText(foundation::DisplayName(playerName));
    // Stored and not applied here, since Paint decides whether the present plate lets the theme
    // show.
    theme_ = profileTheme;
    Paint();
}

void PlayerNameView::UseWholePlate() {
    constexpr double kMargin = 12;
    playerNameText->GetNode().rect.SetOffsets({kMargin, 0}, {-kMargin, 0});
}

// `state` refers to one of the view's own flags. All the flag setters come through here, so none
// can forget to repaint.
void PlayerNameView::Set(bool& state, bool value) {
    state = value;
    Paint();
}

// The first match wins: out, speaking, Vavuz, own, master. The player's own plate, if marked
// Vavuz, is "name.speaking" during speech and "name.vavuz" after it. The plate switches to
// "name.out" once greyness passes 0.5, halfway through the fade.
std::string PlayerNameView::PlateStyle() const {
    if (Greyness() > 0.5) return "name.out";
    if (speaks_) return "name.speaking";
    if (vavuz_) return "name.vavuz";
    // A golden name is unreadable on the golden plate.
    if (own_) return ui::PlayerGoldenNameTheme::IsGolden(theme_) ? "name.own.dark" : "name.own";
    return master_ ? "name.master" : "name";
}

void PlayerNameView::Paint() {
    const std::string plate = PlateStyle();
    nameBackground->style = plate;
    // Plates of speaking players and of those who are out show the name without its theme.
    const bool shines = plate != "name.out" && plate != "name.speaking";
    ui::PlayerGoldenNameTheme::Apply(*playerNameText, shines ? theme_ : "");
    // Set after the theme, so this is the colour the label ends with. Only "name.own" needs dark
    // text; the others get white. Unlike the plate, the text changes gradually: at greyness 0.4 it
    // is already 40 percent of the way to grey.
    playerNameText->color =
        Color::Mix(Color::Hex(plate == "name.own" ? 0x4F2300 : 0xFFFFFF), Color::Hex(0x9C8BDD), Greyness());
}

void PlayerNumberView::SetPlayerNumber(int number) {
    playerNumberText->SetText(ui::NumberText(number));
    Paint();
}

// The number is set even when hidden. The name view comes along because it takes over the space
// when the setting turns the number off.
void PlayerNumberView::SetSeatNumber(int number, PlayerNameView& name) {
    SetPlayerNumber(number);
    const bool shown = foundation::SettingData::Stored().showPlayerRandomName;
    GetNode().SetActive(shown);
    if (!shown) name.UseWholePlate();
}

void PlayerNumberView::SetPlayerNumberIconCitizen() {
    vavuz_ = false;
    Paint();
}

void PlayerNumberView::SetPlayerNumberIconAsVavuz() {
    vavuz_ = true;
    Paint();
}

void PlayerNumberView::Paint() {
    // Changes at the same halfway point as the name plate. Both team styles are "number" by
    // default, so unless other styles are set, only the text colour tells them apart.
    backgroundImage->style = Greyness() > 0.5 ? grayStyle : vavuz_ ? vavuzStyle : citizenStyle;
    playerNumberText->color = Color::Mix(vavuz_ ? vavuzColor : citizenColor, grayColor, Greyness());
}

void PlayerRoleCosmeticView::Show(const Sprite& hat) {
    GetNode().SetActive(true);
    cosmeticImage->sprite = hat;
    // An earlier hat may still be fading in. Its tween has to go before the alpha is set to 0, or
    // it would compete with the new fade.
    Tween::Kill(*cosmeticImage);
    cosmeticImage->render_alpha = 0;
    Tween::FadeRender(*cosmeticImage, 1, 0.5);
}

}  // namespace match
