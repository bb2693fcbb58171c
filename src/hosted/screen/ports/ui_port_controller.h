#pragma once
#include "hosted/screen/main_game_presenter_manager.h"
#include "match/core/texts/header_title_text_key.h"

namespace hosted {

/// What a person's seat ports share. They are components on the node of the screen's manager.
class UIPortController : public engine::Component {
protected:
    using Banner = match::PhaseAnnouncerAssetUniqueIdentifiers;
    using Title = match::HeaderTitleTextKey;

    MainGamePresenterManager& Manager() const { return *GetNode().Find<MainGamePresenterManager>(); }
    PlayerInfoPresenterController& Seats() const { return *Manager().playerInfoPresenterController; }
    GameModel& Model() const { return Manager().Model(); }
    std::string NameOf(int seat) const;

    /// Ends the running phase without its answer, and clears its marks and buttons.
    void EndPhase();
    /// A countdown in the header, with nothing to answer.
    void StartCountdown(PhaseTime time, Done onEnd = {});
    /// Lights the available seats, and opens the night dialogue of the selection's state.
    void SelectPlayer(const Selection& selection, Answer<int> answer);
    /// What is left of the running phase, for a second choice within it.
    PhaseTime RestOf(PhaseTime time) const;

    void SetTitle(Title key, const std::vector<std::string>& arguments = {});
    /// A picture in the middle of the table, with the texts "match_flow.middle.MOMENT".
    void ShowMiddle(const std::string& picture, const std::string& moment);
    /// Without a picture, a fan of cards.
    void ShowMiddle(const std::string& picture, const std::string& headline, const std::string& note);
    /// What the chosen seats are for, by day.
    void ShowMiddleFor(NightActionState state);
    /// Says who speaks and who is next.
    void ShowSpeaker(int speaker, const std::string& headline, const std::string& next);
    void HideSpeaker();
    /// Done when it has gone. Its title stays in the panel as the latest news.
    engine::Task<> ShowBanner(Banner banner, std::string title = "");
    engine::Task<> ShowPlayersBanner(Banner banner, SeatIds players, std::string title = "");

    /// In the panel below the table.
    void SetNews(const std::string& title, const SeatIds& players);
    void SetNewsOfNight(const SeatIds& killed);

    /// Those of the seats that are out of the game, but not yet marked.
    SeatIds NewDeaths(const SeatIds& seats) const;
    /// Announces the new deaths among them, and marks their seats.
    engine::Task<> SetDeadPlayers(SeatIds exitPlayers, Banner banner, std::string title = "");
    /// Marks all who are out of the game, without a word.
    void MarkDeadPlayers();
    /// The count of the living, the footer's hint and the buttons that depend on the viewer's state.
    void RefreshViewerState();
};

}  // namespace hosted
