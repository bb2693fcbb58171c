#pragma once
#include "engine/view/button.h"
#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"
#include "engine/view/text_input.h"
#include "match/core/views/match_screen.h"
#include "match/seats/notebook/notebook_model.h"

namespace match {

/// One day's page. It grows with its note.
class DayNoteSegmentView final : public engine::Component {
public:
    static const engine::TypeOf<DayNoteSegmentView> type;
    struct Access {
        bool latestDay = false, editingAllowed = false;
    };
    void Initialize(const DayNoteData& page, Access access);
    void ActivateInput();  // does nothing unless the page is editable
    void DeactivateInput();
    engine::Event<std::string> noteChanged;  // by typing only
    engine::Event<> editRequested;

    void OnCreate() override;
    void OnFrame(double) override;
    void OnResize() override { RefreshLayout(); }

private:
    void SetEditing(bool editing);
    void RefreshLayout();

    engine::Ref<engine::Label> dayTitle;
    engine::Ref<engine::TextInput> noteInput;
    engine::Ref<engine::LayoutElement> layoutElement;
    engine::Ref<engine::Button> dayTitleButton, editButton;
    double minimumHeight = 180, verticalPadding = 72;
    bool isEditable_ = false, isBinding_ = false, keyboardWasVisible_ = false;
};

/// The sheet that slides in from the side. It holds no notes of its own.
class NotebookView final : public VornView {
public:
    static const engine::TypeOf<NotebookView> type;
    static constexpr auto place = &MatchScreen::effects;  // below banners and dialogs

    bool IsOpen() const { return GetNode().ActiveSelf() && !isClosing_; }
    void Open(const std::vector<DayNoteData>& notes, int newestDay, bool editingAllowed);
    void Render(const std::vector<DayNoteData>& notes, int newestDay, bool editingAllowed);
    /// Puts the caret into that day's page, if it is the newest and may be edited.
    void ActivateDay(int day);
    void DeactivateInputs();
    void ScrollToEnd();
    void Close();
    void ResetView() override { CloseRequested.Raise(); }

    engine::Event<> SaveRequested, CloseRequested, Disabled;
    engine::Event<> Paused;  // the game goes to the background, or quits
    engine::Event<int, std::string> NoteChanged;
    engine::Event<int> EditRequested;
    double saveDebounceSeconds = 0.5;

    void OnCreate() override;
    void AfterFrame(double) override;
    void OnDisable() override;

private:
    DayNoteSegmentView& SegmentOf(int day);
    void RequestSave();
    engine::Vec2 HiddenPosition() const { return shownPosition_ + engine::Vec2{slideOffset, 0}; }

    engine::Ref<engine::Node> animatedContent, segmentsContent;
    engine::Ref<engine::ScrollView> scrollRect;
    engine::Ref<engine::Button> saveButton, closeButton, scrollToEndButton;
    engine::Ref<engine::Label> savedHint, readOnlyHint;
    double openDuration = 0.35, closeDuration = 0.25, slideOffset = 1080;
    std::map<int, engine::Ref<DayNoteSegmentView>> segmentsByDay_;
    engine::Vec2 shownPosition_;
    int newestDay_ = 1;
    bool isClosing_ = false;
};

}  // namespace match
