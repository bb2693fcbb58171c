/*
 * Ends a search on the screen and leads the player back to the home page, at once or after a
 * message. Both messages go through ShowSearchEnded, which halts the waiting tables, clears other
 * popups and leaves the confirm button to carry out the way home.
 */
#include "lobby/matchmaking/back_home.h"

#include "engine/kernel/world.h"
#include "foundation/application/scene_controller.h"
#include "lobby/join/waiting_table.h"
#include "match/core/entry/leaving.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace lobby {
namespace {

/// The search is over, so the message has no way out but its button.
void ShowSearchEnded(ui::DialogKind kind, const std::string& title, const std::string& text,
                     engine::Callback<void()> goHome) {
    // With the clock stopped, waitedTooLong can't be raised behind the message either.
    for (auto* table : engine::World::Get().FindAll<WaitingTable>())
        table->Stop();                             // it stays behind the message
    // Comes before Show, so that this sweep can't reach the new message.
    foundation::Popups().CloseAllClosablePopup();  // such as the question whether to leave
    ui::Popup_Message::Show({.Title = title,
                             .Content = text,
                             .Kind = kind,
                             .ConfirmButtonAction = std::move(goHome),
                             .MustDisableBackgroundButton = true})
        .DisableBackButton();
}

}  // namespace

void GoBackHome() { foundation::ServiceLocator::Find<foundation::SceneController>().ChangeMetaNavigationToHome({}); }

void SendBackHome(const std::string& title, const std::string& text) {
    // The page changes only when the player confirms.
    ShowSearchEnded(ui::DialogKind::Notice, title, text, [] { GoBackHome(); });
}

void ShowConnectionLost() {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    // Unlike SendBackHome, this goes through MetaNavigator instead of a change of page.
    ShowSearchEnded(ui::DialogKind::Connection, PopupTexts::title_SocketDisconnectInMatchMaking,
                    PopupTexts::message_SocketDisconnectInMatchMaking, [] { match::MetaNavigator::NavigateToMeta(); });
}

}  // namespace lobby
