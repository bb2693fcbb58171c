#pragma once
#include "engine/kernel/type.h"
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "matchside/tv/reduv_od_model.h"

namespace matchside {

/// A player in a row: face, name and cups.
class ReduvOdPlayerAvatarItem final : public engine::Component {
public:
    static const engine::TypeOf<ReduvOdPlayerAvatarItem> type;
    void Set(const ReduvOdPlayer& player);

private:
    engine::Ref<engine::Image> avatarImage;
    engine::Ref<engine::Label> nameText, cupText;
};

/// One live match: its game master, its three best players, and a block with the others that folds out.
class ReduvOdMatchRowView final : public engine::Component {
public:
    static const engine::TypeOf<ReduvOdMatchRowView> type;

    engine::Event<> watchClicked;
    engine::Event<bool> othersToggled;  // true when expanded

    /// Shows the match at once, with the block collapsed.
    void Configure(const ReduvOdMatch& match);
    const std::string& MatchGuid() const { return matchGuid_; }
    void RestoreOthersExpanded();

    /// Invisible until `PlayIn`.
    void PrepareHidden();
    bool IsHidden() const { return hidden_; }
    void PlayIn(double delay);

private:
    void Watch();
    void ToggleOthers();
    void BuildOthers();
    void PlayOthersReveal();
    void ApplyExpansion(double height);
    double ExpandedHeight() const;
    void ShowTotalCups(double cups);
    void StopMotions();

    engine::Ref<engine::CanvasGroup> group;
    engine::Ref<engine::Panel> background;
    engine::Ref<engine::Label> titleText, ageText, timeText, spectatorCountText, totalCupText;
    engine::Ref<engine::Node> vipBadge, ageRoot, godRoot, godDivider, topPlayersParent, otherPlayersParent, arrow;
    engine::Ref<ReduvOdPlayerAvatarItem> godItem;
    engine::Ref<engine::LayoutElement> othersRoot;
    engine::Ref<engine::Button> toggleOthersButton, watchButton;

    std::string matchGuid_;
    int totalCups_ = 0;
    bool hidden_ = false, othersExpanded_ = false;
    std::vector<ReduvOdPlayer> unbuiltOthers_;  // their items are built when the block first opens
    std::optional<engine::Tween> entrance_, expansion_;
};

}  // namespace matchside
