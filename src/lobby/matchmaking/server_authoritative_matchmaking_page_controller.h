#pragma once
#include "lobby/join/waiting_table.h"
#include "lobby/matchmaking/match_maker.h"
#include "ui/navigation/single_page_controller.h"
#include "ui/popups/popup_message.h"

namespace lobby {

/// The page on which a player waits for a match of the game server. Only its button leads back, not the device's key.
class ServerAuthoritativeMatchmakingPageController final : public ui::SinglePageController,
                                                           public MatchMakingPagePresenter {
public:
    static const engine::TypeOf<ServerAuthoritativeMatchmakingPageController> type;
    static constexpr std::size_t MaxPlayersToShowFake = 9;

    void Present(const std::string& matchType) override;
    void PresentLeaveMatchmakingButton(bool show) override;
    void UpdateInPoolPlayers(const std::vector<std::string>& players) override { table->Seat(players); }
    void ContinueFillingPoolPlayers(std::vector<std::string> players) override;
    void StopFillingPoolPlayers() override { filling_.End(); }

    void OpenPopupToNavigateMeta();
    void OnBackButtonPressed() override {}
    engine::Task<> OnBeforeStateChange() override;
    void OnCreate() override;

private:
    engine::Task<> Fill(std::vector<std::string> players);
    engine::Ref<WaitingTable> table;
    engine::Ref<ui::Popup_Message> question_;  // whether to leave
    engine::Lifetime filling_{this};
};

}  // namespace lobby
