#pragma once
#include "engine/view/graphics.h"
#include "foundation/util/date_time.h"
#include "ui/lists/list_view.h"
#include "ui/popups/base_popup.h"

namespace social {

/// The lucky wheel's button, which counts down to the next free spin.
class LuckyWheelButtonController final : public engine::Component {
public:
    static const engine::TypeOf<LuckyWheelButtonController> type;

    /// "01:02:05". Whole days are not shown.
    static std::string CountdownText(std::chrono::seconds left);

    void SetupLuckyWheel();
    void OpenWheel();
    /// Starts the countdown; several may run side by side.
    engine::Task<> UpdateTimer();

private:
    engine::Ref<engine::Label> message;
};

/// A plain link to one of the game's channels.
class SetSocialMediaItems final : public engine::Component {
public:
    static const engine::TypeOf<SetSocialMediaItems> type;

    void Execute(const std::string& name, const std::string& url);

private:
    engine::Ref<engine::Label> Title;
    engine::Ref<engine::Node> btn;
};

/// The free rewards: the wheel, two videos, and the game's channels.
class Popup_SocialMediaLinks final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_SocialMediaLinks> type;

    /// Gives the one that is open already, if there is one.
    static Popup_SocialMediaLinks* Open();

private:
    void Setup();
    engine::Task<> LoadLinks();
    /// The shadow hints that the list scrolls.
    void OnAddNewButton(int buttonCount);

    engine::Ref<LuckyWheelButtonController> luckyWheel;
    engine::Ref<ui::ListView> list;
    engine::Ref<engine::Node> scrollShadow;
};

}  // namespace social
