/*
 * Keeps a bounded history of entries and shows those that match the filter in a list of pooled
 * rows. Add only stores an entry and raises a flag; OnFrame turns that flag into a Refresh when
 * the list is at its top. Refresh copies the matching entries into the list, so the rows don't
 * depend on the history. A tap copies the entry's details, splits them into paragraphs and opens
 * the details view, from which they can be copied whole.
 */
#include "settings/devtools/console_feed.h"

#include "engine/device/device.h"
#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "engine/view/button.h"
#include "settings/devtools/command_browser.h"

using namespace engine;

namespace devtools {

const TypeOf<ConsoleFeedRow> ConsoleFeedRow::type{
    "Features.DevTools.ConsoleFeedRow",
    {Field("dot", &ConsoleFeedRow::dot), Field("tag", &ConsoleFeedRow::tag), Field("time", &ConsoleFeedRow::time),
     Field("text", &ConsoleFeedRow::text)}};

const TypeOf<ConsoleFeed> ConsoleFeed::type{
    "Features.DevTools.ConsoleFeed",
    {Field("filter", &ConsoleFeed::filter), Field("list", &ConsoleFeed::list), Field("details", &ConsoleFeed::details),
     Field("detailsContent", &ConsoleFeed::detailsContent), Operation("Clear", &ConsoleFeed::Clear),
     Operation("CloseDetails", &ConsoleFeed::CloseDetails), Operation("CopyDetails", &ConsoleFeed::CopyDetails)}};

namespace {

/// A label can't be many screens high, so a long text is shown in parts. They end at a line's end where there is one.
std::string TakeParagraph(std::string_view& text) {
    constexpr int kParagraphLength = 1000;
    std::string_view part = utf8::Cut(text, kParagraphLength);
    // Some text must be taken on each call, or the loop in ShowDetails would never end.
    if (part.empty()) part = text;
    // Only a part with more text after it is cut back to a line's end. If its last line break is
    // at index 900, the part has 900 bytes and the rest starts at 901, without the break. With no
    // break the whole part is taken.
    const std::size_t lineEnd = part.size() < text.size() ? part.rfind('\n') : part.npos;
    text.remove_prefix(lineEnd == part.npos ? part.size() : lineEnd + 1);
    return std::string(part.substr(0, lineEnd));
}

}  // namespace

void ConsoleFeedRow::Show(const FeedEntry& entry) {
    dot->color = entry.color;
    tag->color = entry.color;
    tag->SetText(entry.tag);
    time->SetText(entry.time);
    text->SetText(entry.text);
}

void ConsoleFeed::Add(FeedEntry entry) {
    // Newest entries are at the front, so the one dropped from a full history is the oldest.
    if (entries_.size() == kKeptEntries) entries_.pop_back();
    entries_.push_front(std::move(entry));
    hasNews_ = true;
}

void ConsoleFeed::OnCreate() {
    const auto bind = [this](ConsoleFeedRow& row, const FeedEntry& entry, int, Lifetime& use) {
        row.Show(entry);
        // The handler is tied to this use of the row, because a pooled row later shows other
        // entries and must not open this one then. The entry is captured by value, since Refresh
        // replaces the list's entries.
        row.GetNode().Find<Button>()->clicked.Add(&use, [this, entry] { ShowDetails(entry); });
    };
    rows_ = ui::MakePooledList<ConsoleFeedRow, FeedEntry>(list->Content(),
                                                          {.rowTemplate = "ConsoleFeedRow", .bind = {this, bind}});
    filter->changed.Add(this, [this](const std::string&) { Refresh(); });
}

/// New rows wait while the list is scrolled, so that nothing moves under the reader's eyes.
void ConsoleFeed::OnFrame(double) {
    // Less than one unit from the top still counts as the top; a finger on the list holds new rows
    // back even there.
    const bool atTop = list->Content().rect.position.y < 1 && !list->scroll->Dragging();
    if (hasNews_ && atTop) Refresh();
}

void ConsoleFeed::Refresh() {
    hasNews_ = false;
    // An empty filter is found in every text, so it shows all entries.
    const std::string& wanted = filter->Text();
    std::vector<FeedEntry> shown;
    for (const auto& entry : entries_)
        for (const auto* text : {&entry.tag, &entry.text, &entry.details})
            if (CommandBrowser::Contains(*text, wanted)) {
                shown.push_back(entry);
                // An entry that matches in several of its texts is still listed once.
                break;
            }
    // The state is set before the entries are moved away on the next line.
    list->SetState(shown.empty() ? ui::ListState::Empty : ui::ListState::Rows);
    rows_->Show(std::move(shown));
    list->ScrollToTop();
}

void ConsoleFeed::Clear() {
    entries_.clear();
    Refresh();
}

void ConsoleFeed::ShowDetails(const FeedEntry& entry) {
    // This copy serves two ends: the loop below cuts views out of it, so it must not change
    // meanwhile, and CopyDetails later puts it on the clipboard undivided.
    shownDetails_ = entry.details;
    // Hidden first, so that old paragraphs take no room beside the new ones if they outlast this
    // call.
    for (auto& paragraph : detailsContent->Children())
        paragraph->SetActive(false);
    detailsContent->DestroyChildren();
    for (std::string_view rest = shownDetails_; !rest.empty();)
        Templates::Build("Console_Paragraph", *detailsContent).Find<Label>()->SetText(TakeParagraph(rest));
    details->SetActive(true);
    details->FindBelow<ScrollView>()->SetVertical(1);
}

void ConsoleFeed::CopyDetails() { Device::Get().SetClipboard(shownDetails_); }

}  // namespace devtools
