#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "shop/package/model/player_info_model.h"
#include "shop/package/model/ports.h"
#include "shop/package/views/view_animators.h"
#include "ui/popups/answers.h"
#include "ui/popups/base_popup.h"
#include "ui/rtl/rtl_input_field.h"

namespace shop {

/// The card of a gift's giver or recipient.
class PlayerInfoVornView final : public engine::Component {
public:
    static const engine::TypeOf<PlayerInfoVornView> type;
    void SetProfileNameText(const std::string& name) { profileNameText->SetText(name); }
    void SetZolvaneIdText(const std::string& id) { zolvaneIdText->SetText(id); }
    /// An empty id gives the default avatar.
    void SetAvatarIcon(const std::string& avatarId);
    /// Does nothing for a card without a button.
    void SetOnOpenProfileAction(engine::Callback<void()> action);

private:
    engine::Ref<engine::Image> avatarImage;
    engine::Ref<engine::Label> profileNameText, zolvaneIdText;
    engine::Ref<engine::Button> openProfileButton;  // optional
};

struct PlayerInfoViewManager {
    /// Fills a card with a player, whose profile a tap opens.
    static void DisplayPlayerInfo(const PlayerInfoModel& player, PlayerInfoVornView& view);
};

/// Names the recipient above the shop while gifts are bought.
class GiftedPlayerPanelVornView final : public engine::Component {
public:
    static const engine::TypeOf<GiftedPlayerPanelVornView> type;

    engine::Ref<engine::Label> titleText, cancelButtonText;
    engine::Ref<engine::Button> cancelButton;
    engine::Ref<PlayerInfoVornView> playerInfo;
};

struct GiftedPlayerPanelPresenter {
    static void Present(const PlayerInfoModel& recipient, GiftedPlayerPanelVornView& panel, const TextProvider& texts,
                        engine::Callback<void()> onCancelGifting);
};

/// Asks for the recipient's public ID, and keeps the player it finds in the GiftedPlayer data fields.
class Popup_FindPlayertoSendGift final : public ui::BasePopup, public ui::Answers<std::optional<PlayerInfoModel>> {
public:
    static const engine::TypeOf<Popup_FindPlayertoSendGift> type;
    void OnConfirmButtonClicked();

private:
    engine::Task<> FindPlayer(std::string id);

    engine::Ref<ui::FixedCustomRTLInputField> zolvaneIdInputField;
    std::optional<engine::Task<>> search_;
};

/// A gift flies from its giver to its recipient.
class Popup_ShowSentGiftSuccessfully final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_ShowSentGiftSuccessfully> type;
    void Setup(const PlayerInfoModel& gifterInfo, const PlayerInfoModel& gifteeInfo);

private:
    engine::Task<> PlaySequence();
    engine::Task<> FlyGift();
    engine::Task<> Reveal(engine::Node& node, double seconds);

    engine::Ref<PlayerInfoVornView> gifter, giftee;
    engine::Ref<ReavilngItemAnimator> gifterAnimator, gifteeAnimator;
    engine::Ref<engine::Node> firework, hollow, giftIcon, heartParticle;
    engine::Ref<engine::Node> successfullySentTextTransform, continueTextTransform;
    double giftRevealDuration = 0.3;
    double giftTravelDuration = 0.8;
    double giftJumpPower = 300;
    double textRevealDuration = 0.4;
};

}  // namespace shop
