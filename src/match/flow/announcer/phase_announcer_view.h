#pragma once
#include "assets/kinds/base_asset.h"
#include "engine/motion/skeleton_graphic.h"
#include "match/core/assets/match_assets.h"
#include "match/core/views/match_screen.h"

namespace match {

/// A banner over the whole screen: a title that is typed, and a picture or a figure that moves.
class PhaseAnnouncerView : public VornView {
public:
    static const engine::TypeOf<PhaseAnnouncerView> type;
    static constexpr auto place = &MatchScreen::announcer;

    /// Done when the banner is hidden again. A later call takes the banner over, and it is that one which hides it.
    engine::Task<> Show(std::string title, double secondsPerLetter, double seconds);
    void GiveWay();                                     // goes now, and quickly
    void SetContent(const PhaseAnnouncerAsset* asset);  // null: only the title
    void ResetView() override;
    void OnCreate() override { ResetView(); }

protected:
    virtual void AfterHide() {}

private:
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Graphic> backgroundImage;
    engine::Ref<engine::Image> sprite;
    engine::Ref<engine::SkeletonGraphic> skeletonGraphic;
    double openPopupAnimationDuration = 0.5;
    std::optional<engine::Task<>> typing_;
    int turn_ = 0;
};

/// One of the players whom a banner is about.
class AnnouncedPlayerView final : public VornView {
public:
    static const engine::TypeOf<AnnouncedPlayerView> type;
    void TurnIntoGrave(const assets::CosmeticVisual& look);
    engine::Ref<engine::Image> portrait, avatarFrame, grave;
    engine::Ref<engine::SkeletonGraphic> graveFigure;
    engine::Ref<engine::Label> playerName, playerNumber;
    engine::Ref<engine::Node> role;  // for its RevealedRoleView
};

/// A banner about players.
class PlayerVisualPhaseAnnouncerView final : public PhaseAnnouncerView {
public:
    static const engine::TypeOf<PlayerVisualPhaseAnnouncerView> type;
    AnnouncedPlayerView& AddPlayer();
    void RemovePlayers();

private:
    void AfterHide() override { RemovePlayers(); }
    engine::Ref<engine::Node> players;
};

}  // namespace match
