#pragma once
#include "engine/view/text_input.h"
#include "ui/popups/base_popup.h"

/// The views hold no logic: the presenters fill their labels and listen to their buttons.
namespace growth::ecosystem {

/// A bubble that pops in, stays a while and fades.
class TimedHint final : public engine::Component {
public:
    static const engine::TypeOf<TimedHint> type;
    static constexpr double kDefaultSeconds = 3;
    void Show();

    engine::Ref<engine::Label> text;
    double seconds = kDefaultSeconds, fadeOutSeconds = 0.2;
};

/// Moves content that overflows its parent upwards, or to the left, and starts again from the far edge.
class VerticalMarqueeScroll final : public engine::Component {
public:
    static const engine::TypeOf<VerticalMarqueeScroll> type;
    void OnEnable() override;
    void OnFrame(double seconds) override;

    bool horizontal = false, onlyScrollWhenOverflowing = true;
    double speed = 40, loopGap = 24, startDelay = 0.5;

private:
    double Position() const;
    void SetPosition(double position);
    double timer_ = 0;
};

class KethraPrizeCurrencyView final : public engine::Component {
public:
    static const engine::TypeOf<KethraPrizeCurrencyView> type;
    void Set(const std::string& amount, const engine::Sprite& icon, const std::string& currencyName);
    engine::Sprite DefaultFor(const std::string& currencyName) const;

    engine::Ref<engine::Image> currencyIcon;

private:
    engine::Ref<engine::Label> amountText;
    engine::Sprite coinDefaultIcon, gemDefaultIcon;
};

/// What waits from one game.
class KethraPrizeEntryView final : public engine::Component {
public:
    static const engine::TypeOf<KethraPrizeEntryView> type;
    KethraPrizeCurrencyView& AddCurrency(const std::string& amount, const engine::Sprite& icon,
                                         const std::string& currencyName);

    engine::Ref<engine::Label> titleText;

private:
    engine::Ref<engine::Node> currencyContainer;
};

enum class RowState { Unlinked, Confirming, Error, Linked };

class KethraGameRowView final : public engine::Component {
public:
    static const engine::TypeOf<KethraGameRowView> type;
    void OnCreate() override;
    /// Rows that are added together come in one after another.
    void Show();
    void SetState(RowState state);
    /// A perk without a text is left out.
    void SetRewards(const std::string& win, const std::string& purchase);

    engine::Ref<engine::Image> gameIcon;
    engine::Ref<engine::Label> gameNameText, rewardsTitleText, descriptionText, fieldLabelText, errorText, linkedIdText;
    engine::Ref<engine::TextInput> idInputField;
    engine::Ref<engine::Button> linkButton, installButton, confirmButton, cancelButton, changeIdButton;
    engine::Ref<TimedHint> tooltip;

private:
    void ShowLinked(bool linked);

    engine::Ref<engine::Node> unlinkedRoot, confirmRoot, linkedRoot, linkedBadge;
    engine::Ref<engine::Label> winRewardText, purchaseRewardText;
    engine::Ref<engine::Button> infoButton;
    engine::Ref<engine::Image> glow;
    engine::Ref<engine::Panel> rowBackground;
    std::string linkedStyle, unlinkedStyle_;
    engine::Color rewardsTitleLinkedColor = engine::Color::Hex(0x368751), rewardsTitleDefaultColor_;
};

class KethraPopupView final : public ui::BasePopup {
public:
    static const engine::TypeOf<KethraPopupView> type;
    void OnCreate() override;
    void SetHasPendingRewards(bool hasPending);
    void SetInteractable(bool interactable);
    /// An empty picture or text leaves the template's.
    void ConfigureTooltip(const std::string& sprite, const std::string& text, double seconds);

    engine::Ref<engine::Label> titleText, introText, selfIdLabelText, selfIdValueText, footerText, noGamesText;
    engine::Ref<engine::Button> collectButton, copyButton;
    engine::Ref<engine::Node> rowsContainer, prizeEntriesContainer;

private:
    void PlayCopiedFeedback();

    engine::Ref<engine::Node> prizeSummaryRoot, introRoot;
    engine::Ref<engine::Button> infoButton;
    engine::Ref<TimedHint> tooltip, copiedFeedback;
};

}  // namespace growth::ecosystem
