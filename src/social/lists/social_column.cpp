/*
 * Shows foldable sections in a scrolling column, with nodes only for the lines near the view.
 * Arrange turns the sections into a flat list of lines with fixed positions, and Draw gives nodes
 * to those in view and returns the others to their pools. Folding, showing more rows and new data
 * all change sections_ and then arrange again. Lines are matched to nodes by key, so a row keeps
 * its node when it moves. The drawn span points into lines_, so the two must be reset together.
 */
#include "social/lists/social_column.h"

#include <set>
#include "engine/device/texts.h"

#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "engine/view/double_tap.h"
#include "foundation/settings/sounds.h"
#include "social/lists/social_motion.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social {
namespace {

constexpr double kHeaderHeight = 96, kNoteHeight = 84, kLineSpacing = 14;
constexpr double kOverscan = 150;  // built beyond each edge of the view
constexpr double kArrowSeconds = 0.4;

/// Whom or what a row is about. The server may list one twice, which then has one row.
int SubjectOf(const SocialTabItemInfo& row) { return row.UserId ? row.UserId : row.Id; }

// The first of the repeats stays: subjects 5, 8, 5 become 5, 8. Rows are compared within one
// section, so a user may still appear in two. Repeated rows could otherwise end up with equal keys
// and compete for one node.
SocialSections WithoutRepeats(SocialSections sections) {
    for (SocialSection& section : sections) {
        std::set<int> known;
        std::erase_if(section.rows, [&](const auto& row) { return !known.insert(SubjectOf(row)).second; });
    }
    return sections;
}

double ArrowRotation(const SocialSection& section) { return section.Extend ? 0 : -90; }

/// On a section's header. A tap folds the section up or opens it.
class ExpandCollapseListBtnComponent final : public Component {
public:
    static const TypeOf<ExpandCollapseListBtnComponent> type;

    void Bind(SocialColumn& column, std::size_t section) {
        // A header can be bound again while its arrow is still turning, and the tween would
        // overwrite the angle set here.
        Tween::Kill(*expandCollapseArrow);
        expandCollapseArrow->rect.rotation = ArrowRotation(column.Sections()[section]);
        GetNode().Find<Button>()->SetClick(&column, [&column, section] { column.ExpandCollapse(section); });
    }
    void TurnArrow(const SocialSection& section) {
        // The section has already been toggled and Bind may have set the final angle, so the arrow
        // is put back to the opposite state before it turns.
        expandCollapseArrow->rect.rotation = ArrowRotation({.Extend = !section.Extend});
        Tween::Turn(*expandCollapseArrow, ArrowRotation(section), kArrowSeconds).SetEase(Ease::OutQuad);
    }

private:
    Ref<Node> expandCollapseArrow;
};

const TypeOf<ExpandCollapseListBtnComponent> ExpandCollapseListBtnComponent::type{
    "Features.Social.ExpandCollapseListBtnComponent",
    {Field("expandCollapseArrow", &ExpandCollapseListBtnComponent::expandCollapseArrow)}};

/// Stands after a section's last shown row. A tap shows the next rows.
class ViewMoreBtnComponent final : public Component {
public:
    static const TypeOf<ViewMoreBtnComponent> type;

    void Rebind(SocialColumn& column, std::size_t section) {
        GetNode().Find<Button>()->SetClick(&column, [&column, section] { column.ViewMore(section); });
    }
};

const TypeOf<ViewMoreBtnComponent> ViewMoreBtnComponent::type{"Features.Social.ViewMoreBtnComponent", {}};

}  // namespace

void SetupSocialTabItemComponent::Execute(const SocialTabItemInfo& item) {
    item_ = item;
    Lifetime& use = RowPool::UseOf(GetNode());
    // Ends what the node's previous item had tied to this lifetime before Setup ties new things to
    // it.
    use.End();
    Setup(use);
}

const TypeOf<SetupSocialPartComponent> SetupSocialPartComponent::type{
    "Features.Social.SetupSocialPartComponent",
    {Field("title", &SetupSocialPartComponent::title),
     Field("refreshSocialButton", &SetupSocialPartComponent::refreshSocialButton)}};

void SetupSocialPartComponent::Execute(const SocialSection& section) {
    // The number covers all the section's rows, including those still behind the limit.
    title->SetText(Texts::Get(section.title) + " (" + ui::NumberText(std::ssize(section.rows)) + ")");
    refreshSocialButton->SetActive(section.emptyType == socialTabItemType::RequestEmpty);
}

const TypeOf<SocialColumn> SocialColumn::type{
    "Features.Social.SocialColumn",
    {Field("scroll", &SocialColumn::scroll), Field("rowTemplate", &SocialColumn::rowTemplate),
     Field("rowHeight", &SocialColumn::rowHeight)}};

void SocialColumn::Show(SocialSections sections) {
    // Folding and limits come from the new sections here, whereas Update carries over the current
    // ones.
    sections_ = WithoutRepeats(std::move(sections));
    Arrange();
}

void SocialColumn::Update(SocialSections sections) {
    // Sections are matched by position, so the caller has to keep their order for the player's
    // folding to stay with the right one. Additional sections keep their own values.
    for (std::size_t index = 0; index < std::min(sections.size(), sections_.size()); ++index) {
        sections[index].Extend = sections_[index].Extend;
        sections[index].limit = sections_[index].limit;
    }
    sections_ = WithoutRepeats(std::move(sections));
    ArrangeAndPopIn();
}

void SocialColumn::Reveal() {
    // Brings drawn_ up to date, so that each of its lines has a node in built_.
    Draw();
    std::vector<Node*> rows;
    for (const Line& line : drawn_)
        rows.push_back(built_[line.key].Get());
    SocialMotion::Reveal(rows);
}

void SocialColumn::ExpandCollapse(std::size_t index) {
    SocialSection& section = sections_.at(index);
    section.Extend = !section.Extend;
    foundation::PlaySound(section.Extend ? foundation::SoundType::OpenPopup : foundation::SoundType::ClosePopup);
    ArrangeAndPopIn();
    // The turn comes after arranging, since the redraw binds the header and sets its arrow
    // outright. A header out of view has no node and needs no turn.
    if (const auto header = built_.find({Kind::Header, index}); header != built_.end())
        header->second->Find<ExpandCollapseListBtnComponent>()->TurnArrow(section);
}

void SocialColumn::ViewMore(std::size_t section) {
    sections_.at(section).limit += SocialSection::kRowsPerTap;
    ArrangeAndPopIn();
}

// Unfolds each section that holds the row and raises its limit far enough: a row at index 12 needs
// at least 13. Gives null when the row isn't listed or the column is disabled.
SetupSocialTabItemComponent* SocialColumn::ScrollTo(socialTabItemType rowType, int userId) {
    const auto isWanted = [&](const SocialTabItemInfo& row) { return row.Type == rowType && row.UserId == userId; };
    for (SocialSection& section : sections_) {
        const auto row = std::ranges::find_if(section.rows, isWanted);
        if (row == section.rows.end()) continue;
        section.Extend = true;
        section.limit = std::max(section.limit, int(row - section.rows.begin()) + 1);
    }
    Arrange();
    const auto line = std::ranges::find_if(lines_, [&](const Line& each) {
        return each.key.kind == Kind::Item && isWanted(sections_[each.key.section].rows[each.row]);
    });
    if (line == lines_.end() || !Enabled()) return nullptr;

    // The content needs its new height before it is scrolled to a line that may have just been
    // added.
    Layout::Rebuild(*scroll->content);
    scroll->Stop();
    const double viewHeight = scroll->GetNode().rect.Size().y;
    double& scrolled = scroll->content->rect.position.y;
    // Scrolls no further than needed. For a line at 1000 with height 100 in a view of 800, the
    // position is kept between 300 and 1000: 0 becomes 300, 500 stays and 1200 becomes 1000.
    scrolled = std::min(std::max(scrolled, line->top + line->height - viewHeight), line->top);
    Draw();
    const auto node = built_.find(line->key);
    return node == built_.end() ? nullptr : node->second->Find<SetupSocialTabItemComponent>();
}

// Includes rows that are just outside the view but within the overscan.
std::vector<SetupSocialTabItemComponent*> SocialColumn::BuiltRows() const {
    std::vector<SetupSocialTabItemComponent*> rows;
    for (const Line& line : drawn_)
        if (line.key.kind == Kind::Item) rows.push_back(built_.at(line.key)->Find<SetupSocialTabItemComponent>());
    return rows;
}

void SocialColumn::Arrange() {
    lines_.clear();
    // The span would point at discarded lines once lines_ is filled again.
    drawn_ = {};
    double top = 0;
    const auto add = [&](Key key, double height, std::size_t row = 0) {
        lines_.push_back({key, row, top, height});
        // A header at 0 with height 96 puts the next line at 110. The final top, with the spacing
        // after the last line, becomes the column's height.
        top += height + kLineSpacing;
    };
    for (std::size_t index = 0; index < sections_.size(); ++index) {
        const SocialSection& section = sections_[index];
        add({Kind::Header, index}, kHeaderHeight);
        if (!section.Extend) continue;
        const std::size_t shown = std::min(section.rows.size(), std::size_t(section.limit));
        // The key holds the ids and not the row's index, so a row that moves within its section is
        // still found in built_.
        for (std::size_t row = 0; row < shown; ++row)
            add({Kind::Item, index, section.rows[row].UserId, section.rows[row].Id}, rowHeight, row);
        if (section.rows.empty()) add({Kind::Empty, index}, kNoteHeight);
        if (shown < section.rows.size()) add({Kind::ViewMore, index}, kNoteHeight);
    }
    GetNode().FindOrAdd<LayoutElement>().preferred.y = top;
    Layout::Mark(GetNode());
    // Line positions and contents may have changed even if the span in view looks the same, so
    // Draw must not take its early exit.
    dirty_ = true;
    Draw();
}

void SocialColumn::ArrangeAndPopIn() {
    // Collected from all lines, not just the drawn ones, so a row that was listed but out of view
    // doesn't pop in as new.
    std::set<Key> before;
    for (const Line& line : lines_)
        before.insert(line.key);
    Arrange();
    std::vector<Node*> added;
    for (const Line& line : drawn_)
        if (!before.contains(line.key)) added.push_back(built_[line.key].Get());
    SocialMotion::Reveal(added);
}

std::span<const SocialColumn::Line> SocialColumn::LinesInView() const {
    const double scrolled = scroll->content->rect.position.y;
    const double top = scrolled - kOverscan;
    const double bottom = scrolled + scroll->GetNode().rect.Size().y + kOverscan;
    // Lines are sorted from top to bottom, which allows a binary search. Scrolled to 1000 in a
    // view of 800, it selects what touches 850 to 1950.
    const auto first = std::ranges::partition_point(lines_, [&](auto& line) { return line.top + line.height < top; });
    const auto last = std::partition_point(first, lines_.end(), [&](auto& line) { return line.top <= bottom; });
    return {first, last};
}

void SocialColumn::Draw() {
    // While the column is disabled dirty_ stays set, so the next Draw after it is enabled does the
    // full work.
    if (!Enabled()) return;
    const std::span<const Line> inView = LinesInView();
    // Comparing addresses is enough, because lines_ changes only in Arrange, which sets dirty_.
    if (!dirty_ && inView.data() == drawn_.data() && inView.size() == drawn_.size()) return;
    // Nodes that left the view go back first, so that the loop below can take them again for the
    // new lines.
    std::erase_if(built_, [&](const auto& entry) {
        const auto& [key, node] = entry;
        if (std::ranges::find(inView, key, &Line::key) != inView.end()) return false;
        PoolOf(key.kind).Give(*node);
        return true;
    });
    for (const Line& line : inView)
        DrawLine(line);
    drawn_ = inView;
    dirty_ = false;
}

void SocialColumn::DrawLine(const Line& line) {
    // Looking up an unknown key adds an empty entry, which is how a new line is recognised.
    Ref<Node>& node = built_[line.key];
    const bool isNew = !node;
    if (!isNew && !dirty_) return;
    if (isNew) {
        node = &PoolOf(line.key.kind).Take();
        SocialMotion::Restore(*node);
    }
    Rect& rect = node->rect;
    rect.anchorMin = {0, 1};
    rect.anchorMax = {1, 1};
    rect.pivot = {0.5, 0.5};
    rect.sizeDelta = {0, line.height};
    // Measured from the column's top edge to the line's middle: a line at 110 with height 96 goes
    // to -158.
    const Vec2 place{0, -line.top - line.height / 2};
    // Has to run before the position is overwritten. At a height of 96, a move of more than 48
    // counts as a jump.
    if (!isNew && std::abs(rect.position.y - place.y) > line.height / 2) NoteJump(*node);
    rect.position = place;
    FillLine(*node, line, isNew);
}

void SocialColumn::FillLine(Node& node, const Line& line, bool isNew) {
    const std::size_t index = line.key.section;
    const SocialSection& section = sections_[index];
    switch (line.key.kind) {
    case Kind::Header:
        node.Find<SetupSocialPartComponent>()->Execute(section);
        node.Find<ExpandCollapseListBtnComponent>()->Bind(*this, index);
        break;
    case Kind::Item:
        // A row whose item is unchanged is left alone, since Execute would end its current use and
        // set it up again. A node just taken from the pool is filled regardless of the item it
        // held before.
        if (auto* row = node.Find<SetupSocialTabItemComponent>(); isNew || row->Item() != section.rows[line.row])
            row->Execute(section.rows[line.row]);
        break;
    case Kind::Empty: node.FindBelow<Label>()->SetKey("friends.empty." + EnumName(section.emptyType)); break;
    case Kind::ViewMore: node.Find<ViewMoreBtnComponent>()->Rebind(*this, index); break;
    }
}

RowPool& SocialColumn::PoolOf(Kind kind) {
    // Indexed by the value of Kind, so the order must follow that enum. A pool is made when its
    // kind is first needed.
    const std::array<std::string, kKinds> templates{"SetupSocialPartComponent", rowTemplate, "Social_Empty_Row",
                                                    "Social_View_More"};
    Own<RowPool>& pool = pools_[std::size_t(kind)];
    if (!pool) pool = Make<RowPool>(GetNode(), templates[std::size_t(kind)]);
    return *pool;
}

}  // namespace social
