#pragma once
#include "engine/view/layout.h"
#include "seasons/pass/model/season_pass_data_generator.h"

/// The pictures of rewards on cards, in offers and in chests. configuration/reward_views.json names their templates.
namespace seasons {

struct RewardViewOptions {
    std::string chestSpriteKey = "premiumchest";
    bool isPaidColumn = true;  // the side to which a chest's bubble opens
    bool showsLoan = false;
};

struct SeasonPassTicketRewardSpawner {
    /// Draws a reward into the container. False, with nothing left behind, for one that can't be drawn.
    static bool Spawn(const SeasonPassRewardData& data, engine::Node& container, const RewardViewOptions& options = {});
};

/// Hides the node at once and destroys it.
void RemoveView(engine::Node& view);
void RemoveViewsOf(engine::Node& container);

/// Reads "days.hours:minutes:seconds", with or without the days, or a number of days alone.
std::optional<foundation::TimeSpan> ParseLoanDuration(const std::string& text);

class CurrencyTypePresentation : public engine::Component {
public:
    static const engine::TypeOf<CurrencyTypePresentation> type;
    virtual void Setup(const std::string& currencyName);

protected:
    engine::Ref<engine::Image> icon;
};

class SeasonPassEmoteCouponPresentation final : public CurrencyTypePresentation {
public:
    static const engine::TypeOf<SeasonPassEmoteCouponPresentation> type;
    void Setup(const std::string& id) override;
};

class CurrencyItem final : public engine::Component {
public:
    static const engine::TypeOf<CurrencyItem> type;
    /// False for a currency that has no template.
    bool Setup(const std::string& currencyName, int count);

private:
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Label> amount;
};

/// The view of an asset, which also tells how long a loan lasts.
class SeasonPassAssetItem : public engine::Component {
public:
    static const engine::TypeOf<SeasonPassAssetItem> type;
    void Setup(const std::string& imageId, const std::string& loanItemExpirationTime);

protected:
    virtual void SetupItem(const std::string& imageId) = 0;
    engine::Ref<engine::Image> icon;

private:
    engine::Ref<engine::Label> loanText;
};

class AvatarItem final : public SeasonPassAssetItem {
public:
    static const engine::TypeOf<AvatarItem> type;

private:
    void SetupItem(const std::string& avatarId) override;
};

class StickerItem final : public SeasonPassAssetItem {
public:
    static const engine::TypeOf<StickerItem> type;

private:
    void SetupItem(const std::string& stickerId) override;
};

class SeasonPassRemoteImageItem final : public SeasonPassAssetItem {
public:
    static const engine::TypeOf<SeasonPassRemoteImageItem> type;

private:
    void SetupItem(const std::string& imageUrl) override;
};

class ChestBubble final : public engine::Component {
public:
    static const engine::TypeOf<ChestBubble> type;
    void AddItem(const Reward& reward);
    /// Draws it over the canvas that it lies in, where no mask cuts it.
    void RaiseBy(int sortingOffset);

private:
    engine::Ref<engine::GridGroup> itemsContainer;
    engine::Ref<engine::Canvas> canvas;
};

/// A chest that shows its contents for a while when it is tapped.
class ChestItem final : public engine::Component {
public:
    static const engine::TypeOf<ChestItem> type;
    void Setup(std::vector<Reward> contents, const RewardViewOptions& options);
    void OpenBubble();

private:
    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Node> bubbleParent;
    std::string leftBubble, rightBubble;  // templates, named by the side of their tail
    int openBubbleSortingOffset = 10;

    std::vector<Reward> contents_;
    bool isRight_ = false;
    engine::Ref<ChestBubble> bubble_;  // only while it is open
};

}  // namespace seasons
