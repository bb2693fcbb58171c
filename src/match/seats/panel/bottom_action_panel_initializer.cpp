/*
 * Builds the bottom action panel at construction and fills it with the ping buttons and the
 * notebook button, each only if its feature is active. The panel's presenter is made first,
 * because both features register their segments and buttons with it. The notebook gets its own
 * presenter, which asks the panel's presenter whose turn it is and is refreshed when that changes.
 * Tapping a ping closes the notebook.
 */
#include "match/seats/panel/bottom_action_panel_initializer.h"

#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/feature_switches.h"
#include "foundation/util/log.h"
#include "match/core/model/gameplay_states.h"
#include "match/transport/registry/presenter_registry.h"

namespace match {

static bool IsNotebookActive() {
    auto* activation = foundation::ServiceLocator::TryFind<foundation::NotebookActivationService>();
    // A service that is not registered counts as switched off.
    return activation && activation->IsActive();
}

BottomActionPanelInitializer::BottomActionPanelInitializer() {
    auto* activation = foundation::ServiceLocator::TryFind<foundation::BottomActionPanelActivationService>();
    // Leaves before any view is created, so GetPresenter stays null.
    if (!activation || !activation->IsActive()) return;

    auto& footer = screen_->GetOrCreate<PlayerFooterView>();
    auto& panel = screen_->GetOrCreate<BottomActionPanelView>();
    footer.AttachBottomActionExtension(panel.GetNode(), &panel.HandleTransform());
    foundation::LogInfo("[BottomActionPanel] Created and attached to active footer '{}'.", footer.GetNode().Path());

    presenter = engine::Make<BottomActionPanelPresenter>(panel, footer);
    if (IsPingingActive()) RegisterPinging();
    if (IsNotebookActive()) RegisterNotebook();
    // Registered after the segments, so the first message already finds the panel filled.
    PresenterRegistry::Register<Phase, GameMasterModeStartGameSuccessResponseModel>(presenter.get());
    cleaner_->RegisterViewToGetClean<DayActionsState>(panel);
}

void BottomActionPanelInitializer::RegisterPinging() {
    using engine::Sprite;
    const std::string segment = "pinging";
    auto text = [](const std::string& key) { return engine::Texts::Get("match_reactions.ping." + key); };
    // One name serves both the id and the text: "accuse" gives the button "ping.accuse" and the
    // text key "match_reactions.ping.accuse".
    auto add = [&](const std::string& name, const char* icon, PingType type) {
        presenter->RegisterButton(
            segment, {.Id = "ping." + name,
                      .Label = text(name),
                      .Icon = Sprite::Named(icon),
                      .IsSelectable = true,
                      .Callback = {this, &BottomActionPanelInitializer::UncoverSeats},
                      .TargetAction = {this, [this, type](int player) { executor_.Execute(type, player); }}});
    };
    // The segment has to come before its buttons, since the presenter drops a button whose segment
    // it does not know.
    presenter->RegisterSegment({.Id = segment,
                                .Label = text("segment"),
                                .Icon = Sprite::Named("scales"),
                                .ExpandAutomaticallyWhenEnabled = true,
                                .ActionTipText = text("tip")});
    add("accuse", "target", PingType::Accuse);
    add("vindicate", "shield", PingType::Vindicate);
}

void BottomActionPanelInitializer::UncoverSeats() {
    // Null when the notebook is switched off, as pings work without it. It is looked up at the
    // tap, so pings may be registered first.
    if (notebookPresenter_) notebookPresenter_->Close();
}

void BottomActionPanelInitializer::RegisterNotebook() {
    auto& view = screen_->GetOrCreate<NotebookView>();
    const engine::Callback<bool()> isLocalPlayerTurn{presenter.get(), &BottomActionPanelPresenter::IsLocalPlayerTurn};
    notebookPresenter_ = engine::Make<NotebookPresenter>(view, isLocalPlayerTurn);
    PresenterRegistry::Register<DayAnnouncementResponse, InsomniaAdvanceDayResponse, NightAnnouncementResponse>(
        notebookPresenter_.get());
    cleaner_->RegisterViewToGetClean<DayActionsState>(view);
    cleaner_->RegisterViewToGetClean<OverSeatsState>(view);
    // Needed because the right to edit depends on the turn: an open notebook has to switch between
    // reading and writing when the turn changes.
    presenter->LocalPlayerTurnChanged.Add(this, [this](bool) { notebookPresenter_->RefreshLocalPlayerTurn(); });

    const std::string segment = "notebook", label = engine::Texts::Get("notebook.button");
    const engine::Sprite icon = engine::Sprite::Named("memo");
    presenter->RegisterSegment({.Id = segment, .Label = label, .Icon = icon, .IsExpandable = false});
    // Not bound to the turn, so the notes can also be read while the player speaks and may not
    // edit them.
    presenter->RegisterButton(segment, {.Id = "notebook.open",
                                        .Label = label,
                                        .Icon = icon,
                                        .Availability = ActionButtonAvailability::AlwaysActive,
                                        .Callback = {this, &BottomActionPanelInitializer::ToggleNotebook}});
}

void BottomActionPanelInitializer::ToggleNotebook() {
    // The switch is asked again at each tap, so a feature turned off during the match no longer
    // reacts.
    if (IsNotebookActive()) notebookPresenter_->Toggle(foundation::Data<foundation::RiziMatchId>(), model_->DayNumber);
}

}  // namespace match
