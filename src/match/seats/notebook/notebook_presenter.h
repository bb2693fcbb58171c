/*
 * Declares the presenter that decides when the notebook opens, may be edited and is saved. Day
 * messages move the model forward even while the sheet is closed, and a night message closes it.
 * Whether editing is allowed is asked anew through a callback each time and is not stored.
 */
#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/seats/notebook/notebook_view.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/flow.h"

namespace match {

/// The player's private notes. They are read-only during the own turn to speak, and are saved when the typing pauses.
class NotebookPresenter final : public engine::Object {
public:
    NotebookPresenter(NotebookView& view, engine::Callback<bool()> isLocalPlayerTurn);

    bool IsOpen() const { return view_ && view_->IsOpen(); }
    void Toggle(const std::string& matchId, int currentDay);
    void RefreshLocalPlayerTurn();
    void Close();

    void Present(const DayAnnouncementResponse& day) { AdvanceToDay(day.Day); }
    void Present(const InsomniaAdvanceDayResponse& day) { AdvanceToDay(day.Day); }
    void Present(const NightAnnouncementResponse&) { Close(); }

private:
    void Open(const std::string& matchId, int currentDay);
    void AdvanceToDay(int day);
    void ChangeNote(int day, std::string note);
    engine::Task<> SaveAfter(double seconds);
    void SaveNow();
    int CurrentGameDay() const { return std::max(gameModel_->DayNumber, gameModel_->SectionNumber); }
    bool IsEditingAllowed() const { return !isLocalPlayerTurn_(); }
    // A delayed save may still be waiting, so the last typing is written here.
    void OnRetire() override { SaveNow(); }

    Needs<GameModel> gameModel_;
    engine::Ref<NotebookView> view_;
    engine::Callback<bool()> isLocalPlayerTurn_;
    NotebookModel model_;
    std::optional<engine::Task<>> pendingSave_;
    // The initializer reads gameModel_, so this member has to stay declared after it.
    int latestObservedDay_ = CurrentGameDay();
};

}  // namespace match
