#pragma once
#include "foundation/services/service_locator.h"
#include "ui/navigation/feature_activation_service.h"

namespace engine {
class Node;
}

namespace ui {

/// A picture at the side of the home page that opens something.
struct HomeIcon {
    enum class Side { Right, Left };
    std::string name;     // an icon of the same name takes its place
    std::string picture;  // of the game's art
    std::string text;     // or "@key" of a text
    Side side = Side::Right;
    int order = 0;  // from the top
    engine::Callback<void()> action = {};
    std::string badge = {};  // a number or "!" in its corner; none when empty
    /// For an icon that shows more: a template made on Button_Side, and what fills it each time that it is built.
    std::string view = "Button_Side";
    engine::Callback<void(engine::Node&)> setup = {};
};

enum class HomeButton { GameMode, Start };

/// What features hang on the home page. It is there for the whole game, and the page shows it whenever it stands:
///
///     auto& home = ServiceLocator::Find<ui::HomeBoard>();
///     home.Show({.name = "wheel", .picture = "gift", .text = "@wheel.icon", .action = {this, &LuckyWheel::Open}});
///     home.SetBadge("wheel", "1");
///     home.SetBadge(ui::GamePages::SHOP, "3");                                       // on a button of the bar
///     home.Serve(ui::HamburgerMenuItems::GIFT_CODE, {this, &GiftCodes::OpenPopup});  // an entry of the menu
///     home.Serve(ui::HomeButton::GameMode, {this, &GameModes::Choose});
///     home.SetBadge(ui::HamburgerMenuItems::INBOX, "5");
///
/// The friends' button has a badge of its own, the unread chats.
/// The menu shows the entries that are served; serve `{}` while your feature is switched off. The board raises each
/// entry's Visit event itself.
/// A popup that is to open by itself belongs into the queue: Popups().EnqueuePopup.
/// What belongs to an object that has ended is taken off.
class HomeBoard final : public engine::Object, public foundation::Service {
public:
    void Show(HomeIcon icon);
    void Hide(const std::string& icon);
    void SetBadge(const std::string& icon, std::string badge);  // "" takes it off
    void SetBadge(GamePages page, std::string badge);
    void SetBadge(HamburgerMenuItems item, std::string badge);

    void Serve(HamburgerMenuItems item, engine::Callback<void()> action);
    void Serve(HomeButton button, engine::Callback<void()> action);
    /// Opens the player's own profile, and calls `opened` once its popup is there.
    engine::Callback<void(engine::Callback<void()> opened)> openOwnProfile;

    // For the page.
    std::vector<HomeIcon> Icons(HomeIcon::Side side) const;  // from the top
    std::string Badge(GamePages page) const { return Look(pageBadges_, page); }
    std::string Badge(HamburgerMenuItems item) const { return Look(menuBadges_, item); }
    bool Serves(HamburgerMenuItems item) const { return Alive(menu_, item); }
    bool Serves(HomeButton button) const { return Alive(buttons_, button); }
    /// False when nobody serves it.
    bool Press(HamburgerMenuItems item) const;
    bool Press(HomeButton button) const { return Run(buttons_, button); }
    engine::Event<> changed;

private:
    template <class T> using Actions = std::map<T, engine::Callback<void()>>;
    template <class T> static bool Alive(const Actions<T>& actions, T key) {
        auto found = actions.find(key);
        return found != actions.end() && found->second.Alive();
    }
    template <class T> static bool Run(const Actions<T>& actions, T key) {
        if (!Alive(actions, key)) return false;
        auto action = actions.at(key);
        action();
        return true;
    }
    template <class T> static std::string Look(const std::map<T, std::string>& badges, T key) {
        auto found = badges.find(key);
        return found == badges.end() ? "" : found->second;
    }
    template <class T> void Set(std::map<T, std::string>& badges, T key, std::string badge) {
        if (Look(badges, key) == badge) return;
        badges[key] = std::move(badge);
        changed.Raise();
    }
    std::vector<HomeIcon> icons_;
    std::map<GamePages, std::string> pageBadges_;
    std::map<HamburgerMenuItems, std::string> menuBadges_;
    Actions<HamburgerMenuItems> menu_;
    Actions<HomeButton> buttons_;
};

}  // namespace ui
