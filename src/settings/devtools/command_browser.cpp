/*
 * Sorts the commands into groups and fills one grid with tiles for the groups or with options to
 * run. Build must come first, since it sets the panel and the groups that the lists read. Taps and
 * the remembered group go through Open, which stores the choice and calls Refresh; typing in the
 * search field calls Refresh directly. The column layout is separate: OnFrame watches the width
 * and redoes it on a change.
 */
#include "settings/devtools/command_browser.h"

#include "engine/device/store.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "engine/view/button.h"
#include "settings/devtools/development_console_panel.h"

using namespace engine;

namespace devtools {

const TypeOf<CommandBrowser> CommandBrowser::type{
    "Ostrel.DevelopmentConsole.Development.Panel.CommandBrowser",
    {Field("scroll", &CommandBrowser::scroll), Field("grid", &CommandBrowser::grid),
     Field("backButton", &CommandBrowser::backButton), Field("empty", &CommandBrowser::empty),
     Field("titleText", &CommandBrowser::titleText), Field("searchField", &CommandBrowser::searchField),
     Operation("ShowGroups", &CommandBrowser::ShowGroups)}};

namespace {

constexpr double kCellHeight = 64;
constexpr double kMinCellWidth = 190;
constexpr double kSpacing = 6;
constexpr double kLayoutUnitsPerUnit = 2;

}  // namespace

CommandBrowser::GridShape CommandBrowser::GridFor(double width) {
    // One column more is added to the width because n columns have only n - 1 gaps. For 540 this
    // gives 546 / 196, so 2 columns of (540 - 6) / 2 = 267 each. The lower bound of 1 keeps the
    // division below valid for a narrow view.
    const int columns = std::max(1, int((width + kSpacing) / (kMinCellWidth + kSpacing)));
    return {columns, (width - (columns - 1) * kSpacing) / columns};
}

bool CommandBrowser::Contains(const std::string& text, const std::string& part) {
    return Lower(text).find(Lower(part)) != std::string::npos;
}

void CommandBrowser::Build(DevelopmentConsolePanel& panel, const std::vector<Command>& commands) {
    panel_ = &panel;
    groups_.clear();
    for (const auto& command : commands) {
        // The group is looked up again after the push, since growing the vector makes earlier
        // pointers into it invalid.
        if (!FindGroup(command.group)) groups_.push_back({command.group});
        // Only the address is kept, so the given vector must stay alive and unchanged for as long
        // as the browser shows its commands.
        FindGroup(command.group)->commands.push_back(&command);
    }
    // Build may run again; without this the field would hold one more handler after each run.
    searchField->changed.Remove(this);
    searchField->changed.Add(this, [this](const std::string&) { Refresh(); });
    const std::string last = Preferences::Text(LastGroupKey);
    // The remembered group may no longer be among the commands. Then the list of groups opens
    // instead, and Open replaces the stored name.
    if (FindGroup(last))
        ShowGroup(last);
    else
        ShowGroups();
}

CommandBrowser::Group* CommandBrowser::FindGroup(const std::string& name) {
    const auto found = std::ranges::find(groups_, name, &Group::name);
    return found == groups_.end() ? nullptr : &*found;
}

void CommandBrowser::Open(std::optional<std::string> group) {
    openGroup_ = std::move(group);
    Preferences::Set(LastGroupKey, openGroup_.value_or(""));
    searchField->Set("", false);
    Refresh();
}

void CommandBrowser::OnFrame(double) {
    const double width = scroll->GetNode().rect.Size().x / kLayoutUnitsPerUnit;
    // The starting value of -1 makes the first positive width count as a change. A width of zero
    // is passed over until the view has a size.
    if (width > 0 && width != laidOutWidth_) LayoutGrid(width);
}

void CommandBrowser::LayoutGrid(double width) {
    laidOutWidth_ = width;
    const GridShape shape = GridFor(width);
    grid->columns = shape.columns;
    // GridFor reckons in the browser's units, so its results are doubled again for the layout: a
    // cell of 267 by 64 becomes 534 by 128.
    grid->cell = Vec2{shape.cellWidth, kCellHeight} * kLayoutUnitsPerUnit;
    grid->spacing = Vec2{kSpacing, kSpacing} * kLayoutUnitsPerUnit;
    Layout::Mark(grid->GetNode());
}

void CommandBrowser::Refresh() {
    Node& content = grid->GetNode();
    for (auto& cell : content.Children())
        cell->SetActive(false);  // they end with the frame, but must leave the layout now
    content.DestroyChildren();
    // Destroyed cells may still be counted here, so emptiness is judged by growth: with 12 old
    // cells and no match the count stays 12, and the empty sign shows.
    const std::size_t oldCells = content.Children().size();

    const std::string search = Trimmed(searchField->Text());
    // A search outranks the open group but leaves it set, so the group comes back when the search
    // text is removed.
    if (!search.empty())
        ListMatches(search);
    else if (openGroup_)
        ListOpenGroup();
    else
        ListGroups();
    backButton->SetActive(!search.empty() || openGroup_);
    empty->SetActive(content.Children().size() == oldCells);
    // A scroll still in motion would otherwise carry the new content away from the top.
    scroll->Stop();
    content.rect.position.y = 0;
}

void CommandBrowser::ListMatches(const std::string& search) {
    titleText->SetText("Search");
    for (const auto& group : groups_)
        for (const auto* command : group.commands)
            if (Contains(command->name, search) || Contains(group.name, search))
                AddCommand(*command, command->FullLabel());
}

void CommandBrowser::ListOpenGroup() {
    titleText->SetText(*openGroup_);
    // ShowGroup takes any name, so the group may be missing; then just the title is set and the
    // grid stays empty.
    if (const Group* group = FindGroup(*openGroup_))
        for (const auto* command : group->commands)
            AddCommand(*command, command->name);
}

void CommandBrowser::ListGroups() {
    titleText->SetText(fmt::format("Dev Options ({} groups)", groups_.size()));
    std::vector<Group> sorted = groups_;
    // The copy is sorted, which leaves the order of groups_ alone. Names that differ only in case
    // keep the order of their first commands.
    std::ranges::stable_sort(sorted, {}, [](const Group& group) { return Upper(group.name); });
    for (const Group& group : sorted) {
        Node& tile = Templates::Build("Console_Group", grid->GetNode());
        tile.name = "Group " + group.name;
        tile.FindBelow<Label>()->SetText(fmt::format("{}  ({})", group.name, group.commands.size()));
        // The name is captured by value, as the sorted copy is gone by the time of the tap.
        tile.Find<Button>()->clicked.Add(this, [this, name = group.name] { ShowGroup(name); });
    }
}

void CommandBrowser::AddCommand(const Command& command, const std::string& label) {
    auto& option = Templates::Build<CommandOption>(grid->GetNode());
    option.Setup(command, *panel_);
    option.SetLabel(label);
}

}  // namespace devtools
