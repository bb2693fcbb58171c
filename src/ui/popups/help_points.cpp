#include "ui/popups/help_points.h"

#include <cstring>

#include "engine/draw/rich.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "ui/rtl/rich_markup.h"

using namespace engine;

namespace ui {
namespace {

Label& LabelOf(Node& row, const char* name) { return *row.Named(name)->Find<Label>(); }

/// Without the end of a tag that began on another line.
std::string WithoutLooseEnd(std::string line) {
    for (const auto& [begin, end] : {std::pair{"<b>", "</b>"}, {"<color", "</color>"}})
        if (const std::size_t at = line.find(end); at != std::string::npos && line.find(begin) == std::string::npos)
            line.erase(at, std::strlen(end));
    return line;
}

void AddLine(Node& column, const std::string& line) {
    Label& text = LabelOf(Templates::Build("Help_Line", column), "Text");
    if (line.ends_with(':')) {
        text.SetLook("name");
        text.style.align = Align::Reading;
    }
    text.SetText(Trimmed(line, "- "));
}

void AddPoint(Node& column, const std::string& line, const std::string& picture) {
    constexpr std::string_view kEndOfTitle = "</color>:";
    Node& row = Templates::Build("Help_Point", column);
    row.Named("Picture")->Find<Image>()->sprite = Sprite::Named(picture);

    const std::size_t end = line.find(kEndOfTitle);
    const bool hasTitle = end != std::string::npos;
    Label& title = LabelOf(row, "Title");
    title.GetNode().SetActive(hasTitle);
    if (hasTitle) title.SetText(line.substr(0, end));
    const std::size_t begin = hasTitle ? end + kEndOfTitle.size() : line.find_first_not_of("-0123456789 ");
    LabelOf(row, "Text").SetText(begin < line.size() ? Trimmed(line.substr(begin)) : "");
}

}  // namespace

void ShowHelpPoints(Label& content, const std::vector<std::string>& pictures) {
    Node& well = *content.GetNode().Parent();
    Node& column = *Templates::Build("Help_Points", *well.Parent()).Named("Content");
    auto picture = pictures.begin();
    for (const std::string& source : RichMarkup::Lines(content.Text())) {
        const std::string line = WithoutLooseEnd(Trimmed(source));
        if (IsBlank(RichText::Read(line).plain)) continue;
        const bool isPoint = line.starts_with('-') || line.starts_with("<color");
        if (isPoint && !line.ends_with(':') && picture != pictures.end())
            AddPoint(column, line, *picture++);
        else
            AddLine(column, line);
    }
    well.SetActive(false);
}

}  // namespace ui
