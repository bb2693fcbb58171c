#pragma once
#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"
#include "engine/view/text_input.h"
#include "settings/devtools/command_option.h"

namespace devtools {

/// The options as a grid: the list of groups, one group, or what a search finds in all of them. The open group is
/// remembered over restarts.
class CommandBrowser final : public engine::Component {
public:
    static const engine::TypeOf<CommandBrowser> type;
    static constexpr auto LastGroupKey = "dev_console_last_group";

    /// In the browser's own units, of which a screen is 540 wide.
    struct GridShape {
        int columns;
        double cellWidth;
    };
    static GridShape GridFor(double width);
    /// Ignores the case of Latin letters.
    static bool Contains(const std::string& text, const std::string& part);

    /// The commands belong to the panel's manager.
    void Build(DevelopmentConsolePanel& panel, const std::vector<Command>& commands);
    void ShowGroup(const std::string& name) { Open(name); }
    void ShowGroups() { Open(std::nullopt); }
    void Refresh();

    void OnFrame(double) override;

private:
    struct Group {
        std::string name;
        std::vector<const Command*> commands;
    };

    Group* FindGroup(const std::string& name);
    void Open(std::optional<std::string> group);
    void LayoutGrid(double width);
    void ListMatches(const std::string& search);
    void ListOpenGroup();
    void ListGroups();
    void AddCommand(const Command& command, const std::string& label);

    engine::Ref<engine::ScrollView> scroll;
    engine::Ref<engine::GridGroup> grid;
    engine::Ref<engine::Node> backButton;
    engine::Ref<engine::Node> empty;
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::TextInput> searchField;

    engine::Ref<DevelopmentConsolePanel> panel_;
    std::vector<Group> groups_;  // in the order of their first commands
    std::optional<std::string> openGroup_;
    double laidOutWidth_ = -1;
};

}  // namespace devtools
