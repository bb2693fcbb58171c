#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/views/footers.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/seat_marks.h"

namespace match {

/// A player's face, frame and name in the game master's footer, as at the seat.
class GameMasterPlayerVisualView final : public VornView {
public:
    static const engine::TypeOf<GameMasterPlayerVisualView> type;
    void SetPlayer(int logicalId);

private:
    engine::Task<> LoadFrame(std::string url);
    engine::Ref<AvatarIconView> avatarIconView;
    engine::Ref<PlayerNameView> playerNameView;
    engine::Ref<PlayerNumberView> playerNumberView;
    engine::Ref<PlayerGameMasterOptionView> playerGameMasterOptionView;  // in place of the number
    std::optional<engine::Task<>> frameLoad_;
};

/// What the two panels of the game master's footer share.
class GameMasterPanelView : public VornView {
public:
    static const engine::TypeOf<GameMasterPanelView> type;
    void Show() { content->SetActive(true); }
    void Hide() { content->SetActive(false); }
    void ResetView() override { Hide(); }
    engine::Ref<GameMasterPlayerVisualView> playerVisual;

private:
    engine::Ref<engine::Node> content;
};

/// While a player speaks: the chosen player, and what can be done.
class GameMasterAbilityPanelView final : public GameMasterPanelView {
public:
    static const engine::TypeOf<GameMasterAbilityPanelView> type;
    static constexpr auto placement = &GameMasterFooterView::abilityPanelViewPlacement;
    engine::Ref<engine::Node> gameMasterAbilityContainer, gameMasterSpeechAbilityContainer;
};

/// While the game master speaks.
class GameMasterSpeechPanelView final : public GameMasterPanelView {
public:
    static const engine::TypeOf<GameMasterSpeechPanelView> type;
    static constexpr auto placement = &GameMasterFooterView::speakPanelViewPlacement;
    engine::Ref<engine::Node> muteOptionContainer, skipOptionContainer;
};

/// Creates a panel and each of its controls once, on demand. A control's class names its `container` in the panel.
template <class Panel> class GameMasterPanelFactory final : public engine::Object {
public:
    GameMasterFooterView& Footer() { return screen_->GetOrCreate<GameMasterFooterView>(); }
    Panel& GetOrCreate() {
        if (!panel_) panel_ = &screen_->Create<Panel>(*(Footer().*Panel::placement));
        return *panel_;
    }
    template <class V> V& GetOrCreateView() {
        auto& view = views_[typeid(V)];
        if (!view) view = &screen_->Create<V>(*(GetOrCreate().*V::container));
        return static_cast<V&>(*view);
    }

private:
    Needs<MatchScreen> screen_;
    engine::Ref<Panel> panel_;
    std::map<std::type_index, engine::Ref<VornView>> views_;
};

using GameMasterAbilityPanelViewFactory = GameMasterPanelFactory<GameMasterAbilityPanelView>;
using GameMasterSpeechPanelViewFactory = GameMasterPanelFactory<GameMasterSpeechPanelView>;

}  // namespace match
