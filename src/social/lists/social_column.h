#pragma once
#include <span>

#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "engine/view/row_pool.h"
#include "engine/view/scroll_view.h"
#include "social/lists/social_section.h"

namespace social {

/// The row of a player or a group. Rows are reused: `Setup` sets all that it shows, and binds what is about the item
/// to `use`.
class SetupSocialTabItemComponent : public engine::Component {
public:
    const SocialTabItemInfo& Item() const { return item_; }
    void Execute(const SocialTabItemInfo& item);

protected:
    virtual void Setup(engine::Lifetime& use) = 0;

private:
    SocialTabItemInfo item_;
};

/// A section's header. Only the requests' header has the refresh button.
class SetupSocialPartComponent final : public engine::Component {
public:
    static const engine::TypeOf<SetupSocialPartComponent> type;

    void Execute(const SocialSection& section);

private:
    engine::Ref<engine::Label> title;
    engine::Ref<engine::Node> refreshSocialButton;
};

/// Shows sections in a scroll view: for each its header, its rows up to its limit, and "view more" or the text for an
/// empty one. Only what is in view is built, and a row is set up again only when its item has changed.
class SocialColumn final : public engine::Component {
public:
    static const engine::TypeOf<SocialColumn> type;

    const SocialSections& Sections() const { return sections_; }
    /// Shows the sections as they are given.
    void Show(SocialSections sections);
    /// The same, but each section stays as far open as the player made it. Rows that are new pop in.
    void Update(SocialSections sections);
    /// Lets all that is in view pop in, from the top.
    void Reveal();

    void ExpandCollapse(std::size_t section);
    void ViewMore(std::size_t section);
    /// Scrolls to a row, opening its section as far as needed. Null when there is none, or the column is hidden.
    SetupSocialTabItemComponent* ScrollTo(socialTabItemType type, int userId);
    std::vector<SetupSocialTabItemComponent*> BuiltRows() const;  // from the top

    void AfterFrame(double) override { Draw(); }

private:
    enum class Kind { Header, Item, Empty, ViewMore };
    static constexpr std::size_t kKinds = 4;

    /// What a line of the column is about, wherever it stands.
    struct Key {
        Kind kind;
        std::size_t section;
        int userId = 0, id = 0;
        auto operator<=>(const Key&) const = default;
    };
    struct Line {
        Key key;
        std::size_t row;  // of an item, in its section
        double top, height;
    };

    void Arrange();
    void ArrangeAndPopIn();
    void Draw();
    std::span<const Line> LinesInView() const;
    void DrawLine(const Line& line);
    void FillLine(engine::Node& node, const Line& line, bool isNew);
    engine::RowPool& PoolOf(Kind kind);

    engine::Ref<engine::ScrollView> scroll;
    std::string rowTemplate;
    double rowHeight = 128;

    SocialSections sections_;
    std::vector<Line> lines_;
    std::map<Key, engine::Ref<engine::Node>> built_;
    std::array<engine::Own<engine::RowPool>, kKinds> pools_;
    std::span<const Line> drawn_;
    bool dirty_ = false;
};

}  // namespace social
