/*
 * Connects the notebook's view, model and stored data. Typing goes from the view into the model
 * and is saved after a pause, while closing, pausing, disabling and the save button save at once.
 * Opening and a new day send the model's notes back to the view.
 */
#include "match/seats/notebook/notebook_presenter.h"

#include "engine/device/store.h"
#include "foundation/screens/back_key.h"

namespace match {

NotebookPresenter::NotebookPresenter(NotebookView& view, engine::Callback<bool()> isLocalPlayerTurn)
    : view_(&view), isLocalPlayerTurn_(std::move(isLocalPlayerTurn)) {
    for (auto* event : {&view.SaveRequested, &view.Disabled})
        event->Add(this, [this] { SaveNow(); });
    view.Paused.Add(this, [this] {
        SaveNow();
        engine::Preferences::Flush();  // the game's own flush has already run
    });
    view.CloseRequested.Add(this, [this] { Close(); });
    foundation::CloseOnBack(this, [this] {
        // Read before Close, which makes IsOpen false; the result tells whether there was a
        // notebook to close.
        const bool isOpen = IsOpen();
        Close();
        return isOpen;
    });
    view.NoteChanged.Add(this, [this](int day, std::string note) { ChangeNote(day, std::move(note)); });
    view.EditRequested.Add(this, [this](int day) {
        if (IsEditingAllowed()) view_->ActivateDay(day);
    });
}

void NotebookPresenter::Toggle(const std::string& matchId, int currentDay) {
    if (IsOpen())
        Close();
    else
        Open(matchId, currentDay);
}

void NotebookPresenter::Open(const std::string& matchId, int currentDay) {
    // Stores the latest typing first, because Initialize is given what Load reads back.
    SaveNow();
    // The caller's day may lag behind an announcement that was already seen, so the highest known
    // day counts.
    const int day = std::max({currentDay, CurrentGameDay(), latestObservedDay_});
    model_.Initialize(matchId, day, DataManagerNotebookPersistence::Load());
    SaveNow();
    view_->Open(model_.Notes(), model_.CurrentDay(), IsEditingAllowed());
}

void NotebookPresenter::Close() {
    if (!IsOpen()) return;
    view_->DeactivateInputs();
    SaveNow();
    view_->Close();
}

void NotebookPresenter::RefreshLocalPlayerTurn() {
    if (!IsOpen()) return;
    view_->Render(model_.Notes(), model_.CurrentDay(), IsEditingAllowed());
    view_->ActivateDay(model_.CurrentDay());
}

void NotebookPresenter::AdvanceToDay(int day) {
    latestObservedDay_ = std::max(latestObservedDay_, day);
    if (!model_.TryAdvanceToDay(day)) return;
    SaveNow();
    RefreshLocalPlayerTurn();
    if (IsOpen()) view_->ScrollToEnd();
}

void NotebookPresenter::ChangeNote(int day, std::string note) {
    if (!model_.TryUpdateCurrentNote(day, std::move(note))) return;
    // Each accepted change restarts the wait, so a burst of typing ends in one delayed save.
    if (pendingSave_) pendingSave_->Stop();
    pendingSave_ = SaveAfter(view_->saveDebounceSeconds);
}

engine::Task<> NotebookPresenter::SaveAfter(double seconds) {
    co_await engine::RealSeconds(std::max(seconds, 0.0));
    SaveNow();
}

void NotebookPresenter::SaveNow() {
    // Before the first Open the model is empty, and saving it would overwrite the stored notes.
    if (model_.IsInitialized()) DataManagerNotebookPersistence::Save(model_.CreatePersistenceData());
}

}  // namespace match
