#pragma once
#include <deque>

#include "engine/view/text_input.h"
#include "ui/lists/list_view.h"
#include "ui/lists/pooled_list.h"

namespace devtools {

struct FeedEntry {
    std::string tag;  // "Error", "Flurry"
    engine::Color color;
    std::string text;
    std::string details;  // shown when the row is tapped
    std::string time;
};

/// One line of a feed.
class ConsoleFeedRow final : public engine::Component {
public:
    static const engine::TypeOf<ConsoleFeedRow> type;
    void Show(const FeedEntry& entry);

private:
    engine::Ref<engine::Graphic> dot;
    engine::Ref<engine::Label> tag;
    engine::Ref<engine::Label> time;
    engine::Ref<engine::Label> text;
};

/// A page of the console that lists what has happened, newest first, with a filter. A tap on a row shows all of it.
class ConsoleFeed final : public engine::Component {
public:
    static const engine::TypeOf<ConsoleFeed> type;
    static constexpr std::size_t kKeptEntries = 1000;

    /// Also while the page is hidden.
    void Add(FeedEntry entry);

    void OnCreate() override;
    void OnFrame(double) override;

private:
    void Refresh();
    void Clear();
    void ShowDetails(const FeedEntry& entry);
    void CloseDetails() { details->SetActive(false); }
    void CopyDetails();

    engine::Ref<engine::TextInput> filter;
    engine::Ref<ui::ListView> list;
    engine::Ref<engine::Node> details;
    engine::Ref<engine::Node> detailsContent;

    std::deque<FeedEntry> entries_;
    engine::Own<ui::PooledList<ConsoleFeedRow, FeedEntry>> rows_;
    std::string shownDetails_;
    bool hasNews_ = true;
};

}  // namespace devtools
