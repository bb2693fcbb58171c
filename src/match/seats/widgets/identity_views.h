#pragma once
#include "engine/view/button.h"
#include "engine/view/portrait.h"
#include "match/core/views/seat_views.h"

namespace match {

// Who sits at a seat: portrait, name, number and clan. They stay for the whole match, so there is nothing to put back.

/// Turns grey when its player is out of the game.
class GreyingView : public VornView {
public:
    static const engine::TypeOf<GreyingView> type;
    void SetGrayScale();
    void SetGrayScaleWithFastForward();
    void RestoreColors();
    void ResetView() override {}

protected:
    /// Shows the view as it is to be now.
    virtual void Paint() = 0;
    double Greyness() const { return grey_; }  // 0 to 1

private:
    void SetGreyness(double share);
    double greyingDuration = 0.5;
    double grey_ = 0;
};

class AvatarIconView final : public GreyingView {
public:
    static const engine::TypeOf<AvatarIconView> type;
    static constexpr int layer = 3;
    void SetAvatarIcon(const std::string& avatarId);
    void SetAvatarFrame(const engine::Sprite& frame);
    /// What a tap on the seat does, in place of what it did. Without an action it does nothing.
    void SetOnClickAction(engine::Callback<void()> action);
    /// Each seat has another light behind the face; the player's own a golden ring.
    void SetSeat(int logicalId, bool own);
    void PlayVipShine();
    void OnCreate() override { SetOnClickAction({}); }

private:
    void Paint() override;
    engine::Ref<engine::Portrait> avatarIcon;
    engine::Ref<engine::Image> avatarFrameIcon;
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Node> vipShineRoot;
    engine::Color ring_;
};

class PlayerNameView final : public GreyingView {
public:
    static const engine::TypeOf<PlayerNameView> type;
    static constexpr int layer = 9;
    void SetPlayerName(const std::string& playerName, const std::string& profileTheme);
    void SetPlayerNameBackgroundAsCitizen() { Set(vavuz_, false); }
    void SetPlayerNameBackgroundAsVavuz() { Set(vavuz_, true); }
    void SetPlayerNameBackgroundAsOwn() { Set(own_, true); }
    void SetPlayerNameBackgroundAsGameMaster() { Set(master_, true); }
    /// For a plate without a number.
    void UseWholePlate();
    /// Green for as long as the player speaks.
    void SetSpeaking(bool speaks) { Set(speaks_, speaks); }

private:
    void Set(bool& state, bool value);
    std::string PlateStyle() const;
    void Paint() override;
    engine::Ref<engine::Label> playerNameText;
    engine::Ref<engine::Panel> nameBackground;
    std::string theme_;
    bool own_ = false, master_ = false, vavuz_ = false, speaks_ = false;
};

class PlayerNumberView final : public GreyingView {
public:
    static const engine::TypeOf<PlayerNumberView> type;
    static constexpr int layer = 16;
    void SetPlayerNumber(int number);
    /// At a seat it shows only if the player wants that. Otherwise the name has the plate for itself.
    void SetSeatNumber(int number, PlayerNameView& name);
    void SetPlayerNumberIconCitizen();
    void SetPlayerNumberIconAsVavuz();

private:
    void Paint() override;
    engine::Ref<engine::Label> playerNumberText;
    engine::Ref<engine::Panel> backgroundImage;
    std::string citizenStyle = "number", vavuzStyle = "number", grayStyle = "number.out";
    engine::Color citizenColor = engine::Color::Hex(0x3A2690), vavuzColor = engine::Color::Hex(0xC01E44),
                  grayColor = engine::Color::Hex(0xB5A6E8);
    bool vavuz_ = false;
};

/// The player's clan. Its owner has a crown.
class PlayerTagView final : public VornView {
public:
    static const engine::TypeOf<PlayerTagView> type;
    static constexpr int layer = 6;
    void SetTagName(const std::string& text) { tagName->SetText(text); }
    void SetTagCrown(bool shown) { tagCrown->SetActive(shown); }
    void ResetView() override {}

private:
    engine::Ref<engine::Node> tagCrown;
    engine::Ref<engine::Label> tagName;
};

/// A hat by which the Vavuz know each other at night.
class PlayerRoleCosmeticView final : public VornView {
public:
    static const engine::TypeOf<PlayerRoleCosmeticView> type;
    static constexpr int layer = 11;
    void SetPlayerRoleCosmeticAsNormalVavuz() { Show(NormalVavuzHat); }
    void SetPlayerRoleCosmeticAsDoctorLecter() { Show(DoctorLecterHat); }
    void SetPlayerRoleCosmeticAsGodFather() { Show(GodFatherHat); }
    void HideRoleCosmetic() { ResetView(); }

private:
    void Show(const engine::Sprite& hat);
    engine::Ref<engine::Image> cosmeticImage;
    engine::Sprite NormalVavuzHat, DoctorLecterHat, GodFatherHat;
};

}  // namespace match
