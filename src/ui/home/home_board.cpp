#include "ui/home/home_board.h"

#include <algorithm>
#include <tuple>

#include "engine/draw/prepared_pictures.h"
#include "foundation/analytics/micro_events.h"

namespace ui {
namespace {

void CountVisit(HamburgerMenuItems item) {
    using enum HamburgerMenuItems;
    using namespace analytics;
    using foundation::Raise;
    switch (item) {
    case MATCH_HISTORY: return Raise(VisitMatchHistoryPage());
    case SETTINGS: return Raise(VisitSettingPage());
    case GIFT_CODE: return Raise(VisitGiftCodePage());
    case VIDEO_TUTORIAL: return Raise(VisitVideoTutorialPage());
    case FEEDBACK: return Raise(VisitReportProblemPage());
    case INBOX: return Raise(VisitInboxPage());
    case TEXT_TUTORIAL: return Raise(VisitTextTutorialPage());
    case RULES: return Raise(VisitRulesPage());
    default: return;
    }
}

}  // namespace

void HomeBoard::Show(HomeIcon icon) {
    auto looks = [](const HomeIcon& i) { return std::tie(i.name, i.picture, i.text, i.side, i.order, i.badge); };
    auto same = std::find_if(icons_.begin(), icons_.end(), [&](auto& other) { return other.name == icon.name; });
    const bool news = same == icons_.end() || looks(*same) != looks(icon) || !same->action.Alive();
    const std::string picture = icon.picture;
    if (same == icons_.end())
        icons_.push_back(std::move(icon));
    else
        *same = std::move(icon);
    if (!news) return;
    changed.Raise();
    engine::PreparePictures({picture});  // for a page that comes later
}
void HomeBoard::Hide(const std::string& icon) {
    if (std::erase_if(icons_, [&](auto& other) { return other.name == icon; })) changed.Raise();
}
void HomeBoard::SetBadge(const std::string& icon, std::string badge) {
    for (auto& other : icons_)
        if (other.name == icon && other.badge != badge) {
            other.badge = std::move(badge);
            return changed.Raise();
        }
}
void HomeBoard::SetBadge(GamePages page, std::string badge) { Set(pageBadges_, page, std::move(badge)); }
void HomeBoard::SetBadge(HamburgerMenuItems item, std::string badge) { Set(menuBadges_, item, std::move(badge)); }

void HomeBoard::Serve(HamburgerMenuItems item, engine::Callback<void()> action) {
    menu_[item] = std::move(action);
    changed.Raise();
}
void HomeBoard::Serve(HomeButton button, engine::Callback<void()> action) {
    buttons_[button] = std::move(action);
    changed.Raise();
}

bool HomeBoard::Press(HamburgerMenuItems item) const {
    if (Serves(item)) CountVisit(item);
    return Run(menu_, item);
}

std::vector<HomeIcon> HomeBoard::Icons(HomeIcon::Side side) const {
    std::vector<HomeIcon> icons;
    for (auto& icon : icons_)
        if (icon.side == side && icon.action.Alive()) icons.push_back(icon);
    std::stable_sort(icons.begin(), icons.end(), [](auto& a, auto& b) { return a.order < b.order; });
    return icons;
}

}  // namespace ui
