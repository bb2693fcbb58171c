/*
 * Shows the notebook as a sliding sheet with one page for each day, and reports what the player
 * does through events. Render matches the pages to the given notes: it destroys those without a
 * note, builds the new ones and binds all again. Only the newest day's page can become editable,
 * and only while editing is allowed. Typing travels from the input field through the page's event
 * to the sheet's event, which adds the day.
 */
#include "match/seats/notebook/notebook_view.h"

#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "engine/motion/tween.h"
#include "foundation/application/screen_keyboard.h"

using namespace engine;

namespace match {

const TypeOf<DayNoteSegmentView> DayNoteSegmentView::type{
    "Vorn.DayNoteSegmentView",
    {Field("dayTitle", &DayNoteSegmentView::dayTitle), Field("noteInput", &DayNoteSegmentView::noteInput),
     Field("layoutElement", &DayNoteSegmentView::layoutElement),
     Field("dayTitleButton", &DayNoteSegmentView::dayTitleButton), Field("editButton", &DayNoteSegmentView::editButton),
     Field("minimumHeight", &DayNoteSegmentView::minimumHeight),
     Field("verticalPadding", &DayNoteSegmentView::verticalPadding)}};
const TypeOf<NotebookView> NotebookView::type{
    "Vorn.NotebookView",
    {Base<VornView>(), Field("animatedContent", &NotebookView::animatedContent),
     Field("segmentsContent", &NotebookView::segmentsContent), Field("scrollRect", &NotebookView::scrollRect),
     Field("saveButton", &NotebookView::saveButton), Field("closeButton", &NotebookView::closeButton),
     Field("scrollToEndButton", &NotebookView::scrollToEndButton), Field("savedHint", &NotebookView::savedHint),
     Field("readOnlyHint", &NotebookView::readOnlyHint), Field("openDuration", &NotebookView::openDuration),
     Field("closeDuration", &NotebookView::closeDuration), Field("slideOffset", &NotebookView::slideOffset),
     Field("saveDebounceSeconds", &NotebookView::saveDebounceSeconds)}};

constexpr double kScrollEndThreshold = 0.01, kSavedHintSeconds = 1.5;

/// The first fifteen days have ordinal names.
static std::string NotebookDayTitle(int day) {
    const std::string number = std::to_string(day);
    const std::string key = "notebook.days." + number;
    // A day without a name of its own shows its number.
    return Texts::Get("notebook.day", {Texts::Has(key) ? Texts::Get(key) : number});
}

void DayNoteSegmentView::OnCreate() {
    for (auto& button : {dayTitleButton, editButton})
        button->clicked.Add(this, [this] {
            if (isEditable_) editRequested.Raise();
        });
    noteInput->changed.Add(this, [this](std::string note) {
        // The height follows every change, also one made by binding, but only typing is reported.
        RefreshLayout();
        if (!isBinding_) noteChanged.Raise(note);
    });
    noteInput->ended.Add(this, [this](std::string) { SetEditing(false); });
}

void DayNoteSegmentView::Initialize(const DayNoteData& page, Access access) {
    isEditable_ = access.latestDay && access.editingAllowed;
    dayTitle->SetText(NotebookDayTitle(page.dayNumber));
    editButton->GetNode().SetActive(access.latestDay);
    // A page can lose its editing right while the caret is in it, for example when the player's
    // turn begins.
    if (!isEditable_) noteInput->Unfocus();
    noteInput->placeholder->SetKey(isEditable_ ? "notebook.placeholder" : "notebook.empty");
    // The changed handler reads this flag. Without it, text set from the model would be reported
    // as typing and come back as a new change.
    isBinding_ = true;
    // An equal text is not set again, so rendering during typing leaves the field alone.
    if (page.note != noteInput->Text()) noteInput->Set(page.note);
    isBinding_ = false;
    SetEditing(noteInput->Focused());
    RefreshLayout();
}

void DayNoteSegmentView::ActivateInput() {
    if (!isEditable_) return;
    // The keyboard may take some frames to appear. A value left from the last editing would make
    // OnFrame end the new one before that.
    keyboardWasVisible_ = false;
    SetEditing(true);
    noteInput->Focus();
}

void DayNoteSegmentView::DeactivateInput() { noteInput->Unfocus(); }

/// Hiding the on-screen keyboard ends the editing.
void DayNoteSegmentView::OnFrame(double) {
    auto* keyboard = noteInput->Focused() ? foundation::ScreenKeyboard::Find() : nullptr;
    if (!keyboard) return;
    if (keyboard->IsVisible())
        keyboardWasVisible_ = true;
    else if (keyboardWasVisible_)
        DeactivateInput();
}

/// While nobody types, a tap on the note goes to the button behind it.
void DayNoteSegmentView::SetEditing(bool editing) {
    noteInput->interactable = editing;
    noteInput->GetNode().Find<TouchArea>()->catches_touches = editing;
    editButton->interactable = isEditable_ && !editing;
}

void DayNoteSegmentView::RefreshLayout() {
    const Label& text = *noteInput->label;
    // The width may still be zero before the first layout, so it is raised to at least 1 for
    // measuring.
    const double width = std::max(text.GetNode().rect.Size().x, 1.0);
    // With the default sizes, a text 60 high gives 180, the minimum, and one 300 high gives 372.
    layoutElement->preferred.y = std::max(minimumHeight, text.PreferredHeight(width) + verticalPadding);
    Layout::Mark(GetNode());
}

void NotebookView::OnCreate() {
    // The resting place is taken before any slide moves the content; both ends of the animation
    // are derived from it.
    shownPosition_ = animatedContent->rect.position;
    saveButton->clicked.Add(this, [this] { RequestSave(); });
    closeButton->clicked.Add(this, [this] { CloseRequested.Raise(); });
    scrollToEndButton->clicked.Add(this, [this] { ScrollToEnd(); });
    App::paused.Add(this, [this](bool paused) {
        if (paused) Paused.Raise();
    });
    App::quitting.Add(this, [this] { Paused.Raise(); });
}

void NotebookView::Open(const std::vector<DayNoteData>& notes, int newestDay, bool editingAllowed) {
    GetNode().SetActive(true);
    // The sheet may be reopened while it still slides out. Clearing the flag makes IsOpen true
    // again, and the Kill below drops the old slide, whose completion would deactivate the node.
    isClosing_ = false;
    Render(notes, newestDay, editingAllowed);
    Tween::Kill(*animatedContent);
    animatedContent->rect.position = HiddenPosition();
    Tween::Move(*animatedContent, shownPosition_, openDuration).SetEase(Ease::OutExpo);
    ScrollToEnd();
    ActivateDay(newestDay_);
}

void NotebookView::Render(const std::vector<DayNoteData>& notes, int newestDay, bool editingAllowed) {
    newestDay_ = std::max(newestDay, 1);
    std::erase_if(segmentsByDay_, [&](auto& entry) {
        if (std::ranges::count(notes, entry.first, &DayNoteData::dayNumber)) return false;
        entry.second->GetNode().Destroy();
        return true;
    });
    for (auto& page : notes) {
        auto& segment = SegmentOf(page.dayNumber);
        // Moving each page to the end in turn leaves the pages in the order of the notes, wherever
        // a new one was added.
        segment.GetNode().MakeLast();
        segment.Initialize(page, {.latestDay = page.dayNumber == newestDay_, .editingAllowed = editingAllowed});
    }
    readOnlyHint->GetNode().SetActive(!editingAllowed);
    saveButton->GetNode().SetActive(editingAllowed);
}

DayNoteSegmentView& NotebookView::SegmentOf(int day) {
    // The lookup adds an empty entry for an unknown day, which is then filled through the
    // reference.
    auto& segment = segmentsByDay_[day];
    if (segment) return *segment;
    segment = &Templates::Build<DayNoteSegmentView>(*segmentsContent);
    segment->GetNode().name = "Day" + std::to_string(day);
    segment->noteChanged.Add(this, [this, day](std::string note) {
        // The button is hidden while the view is at the end. A player who has scrolled up is not
        // pulled down by typing.
        if (!scrollToEndButton->GetNode().ActiveSelf()) ScrollToEnd();  // follows the growing page
        NoteChanged.Raise(day, note);
    });
    segment->editRequested.Add(this, [this, day] { EditRequested.Raise(day); });
    return *segment;
}

void NotebookView::ActivateDay(int day) {
    // Checked with contains first, because the index operator would add an empty entry.
    if (day == newestDay_ && segmentsByDay_.contains(day)) segmentsByDay_[day]->ActivateInput();
}

void NotebookView::DeactivateInputs() {
    for (auto& [day, segment] : segmentsByDay_)
        if (segment) segment->DeactivateInput();
}

void NotebookView::ScrollToEnd() {
    scrollRect->Stop();
    // Zero is the bottom end, which is why AfterFrame shows the button only above a small
    // threshold.
    scrollRect->SetVertical(0);
}

void NotebookView::RequestSave() {
    SaveRequested.Raise();
    // Another tap during the fade starts the hint again at full strength.
    Tween::Kill(*savedHint);
    savedHint->render_alpha = 1;
    Tween::FadeRender(*savedHint, 0, closeDuration).SetDelay(kSavedHintSeconds);
}

void NotebookView::Close() {
    if (!IsOpen()) return;
    // IsOpen turns false at once, though the node stays active until the slide is over. A second
    // Close therefore does nothing.
    isClosing_ = true;
    Tween::Kill(*animatedContent);
    Tween::Move(*animatedContent, HiddenPosition(), closeDuration).SetEase(Ease::InOutExpo).OnComplete(this, [this] {
        GetNode().SetActive(false);
    });
}

void NotebookView::AfterFrame(double) {
    if (GetNode().Parent()->Children().back().get() != &GetNode()) GetNode().MakeLast();  // over cards that fly later
    // The half unit keeps rounding in the layout from counting as overflow: 1000.4 in a window of
    // 1000 does not scroll.
    const bool scrolls = segmentsContent->rect.Size().y > scrollRect->GetNode().rect.Size().y + 0.5;
    const bool shown = scrolls && scrollRect->Vertical() > kScrollEndThreshold;
    if (scrollToEndButton->GetNode().ActiveSelf() != shown) scrollToEndButton->GetNode().SetActive(shown);
}

void NotebookView::OnDisable() {
    // Editing ends before Disabled is raised, on which the presenter saves.
    DeactivateInputs();
    Disabled.Raise();
}

}  // namespace match
