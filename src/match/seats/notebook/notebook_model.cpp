/*
 * Keeps one note per match day and stores the notebook as JSON text. Initialize has to run first,
 * since until then the model refuses to advance or to take a note. After that the day only moves
 * forward, and only the current day's page can be written. The persistence class loads and saves
 * through the DataManager and gives no data when there is none to read.
 */
#include "match/seats/notebook/notebook_model.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"

namespace match {

constexpr int kLastNotebookDay = 100;  // no match is that long; it bounds the pages that a wrong day number makes

void NotebookModel::Initialize(std::string matchId, int currentDay,
                               const std::optional<NotebookPersistenceData>& savedData) {
    matchId_ = std::move(matchId);
    // A day of 0 becomes 1, so there is at least one page.
    currentDay_ = std::clamp(currentDay, 1, kLastNotebookDay);
    notesByDay_.clear();
    // Notes of another match are ignored. With saved pages 1 and 3 and a current day of 4, pages 2
    // and 4 are added empty.
    if (savedData && savedData->matchId == matchId_)
        for (auto& page : savedData->notes)
            if (page.dayNumber >= 1) notesByDay_[page.dayNumber] = page.note;
    EnsureDaysThrough(currentDay_);
    isInitialized_ = true;
}

std::vector<DayNoteData> NotebookModel::Notes() const {
    std::vector<DayNoteData> notes;
    for (auto& [day, note] : notesByDay_)
        notes.push_back({day, note});
    return notes;
}

bool NotebookModel::TryAdvanceToDay(int day) {
    // The same or an earlier day returns false and changes nothing. A jump from 2 to 5 is allowed
    // and also makes pages 3 and 4.
    if (!isInitialized_ || day <= currentDay_ || day > kLastNotebookDay) return false;
    currentDay_ = day;
    EnsureDaysThrough(day);
    return true;
}

bool NotebookModel::TryUpdateCurrentNote(int day, std::string note) {
    // Pages of past days stay as they were, and a text that arrives after the day has changed is
    // refused.
    if (!isInitialized_ || day != currentDay_) return false;
    notesByDay_[day] = std::move(note);
    return true;
}

void NotebookModel::EnsureDaysThrough(int day) {
    // try_emplace leaves a page that exists alone, so calling this again does not wipe notes.
    for (int page = 1; page <= day; ++page)
        notesByDay_.try_emplace(page);
}

bool DataManagerNotebookPersistence::IsAvailable() {
    return foundation::ServiceLocator::TryFind<foundation::DataManager>() != nullptr;
}

std::optional<NotebookPersistenceData> DataManagerNotebookPersistence::Load() {
    if (!IsAvailable()) {
        engine::errorLog("[Notebook] DataManager does not contain the NotebookData field.");
        return {};
    }
    const std::string stored = foundation::Data<foundation::NotebookData>();
    // Empty text means that nothing was saved yet, so it gives no data and no warning, unlike text
    // that fails to parse.
    if (stored.empty()) return {};
    try {
        return engine::FromJson<NotebookPersistenceData>(engine::Json::Parse(stored));
    } catch (const engine::JsonError& error) {
        foundation::LogWarning("[Notebook] Ignoring invalid saved data: {}", error.what());
        return {};
    }
}

void DataManagerNotebookPersistence::Save(const NotebookPersistenceData& data) {
    // Does nothing without a DataManager, and unlike Load it logs nothing then.
    if (IsAvailable()) foundation::SetData<foundation::NotebookData>(engine::ToJson(data).Text());
}

}  // namespace match
