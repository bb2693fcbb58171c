#pragma once
#include "engine/kernel/record.h"

namespace match {

struct DayNoteData {
    int dayNumber = 0;
    std::string note;
    FIELDS(dayNumber, note)
};

/// The one notebook that the device keeps.
struct NotebookPersistenceData {
    std::string matchId;
    std::vector<DayNoteData> notes;
    FIELDS(matchId, notes)
};

/// The notes of one match, a page for each day. Only the current day's page can be written.
class NotebookModel {
public:
    /// Saved data of another match is ignored.
    void Initialize(std::string matchId, int currentDay, const std::optional<NotebookPersistenceData>& savedData);
    bool IsInitialized() const { return isInitialized_; }
    int CurrentDay() const { return currentDay_; }
    std::vector<DayNoteData> Notes() const;  // by day
    bool TryAdvanceToDay(int day);
    bool TryUpdateCurrentNote(int day, std::string note);
    NotebookPersistenceData CreatePersistenceData() const { return {matchId_, Notes()}; }

private:
    void EnsureDaysThrough(int day);

    std::map<int, std::string> notesByDay_;
    std::string matchId_;
    int currentDay_ = 1;
    bool isInitialized_ = false;
};

/// Keeps the notebook in the data store's field NotebookData.
struct DataManagerNotebookPersistence {
    static bool IsAvailable();
    static std::optional<NotebookPersistenceData> Load();  // nothing when it is empty or unreadable
    static void Save(const NotebookPersistenceData& data);
};

}  // namespace match
