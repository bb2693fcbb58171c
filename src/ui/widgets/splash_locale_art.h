#pragma once
#include "engine/kernel/node.h"

namespace ui {

/// Shows the game's name in the player's script. Part of the template `Logo`, which the start and the sign-in show.
class SplashLocaleArt final : public engine::Component {
public:
    static const engine::TypeOf<SplashLocaleArt> type;
    void OnEnable() override;
    void Show(bool english);

private:
    engine::Ref<engine::Node> englishArt, persianArt;
    std::string persianLocaleCode = "fa";
};

}  // namespace ui
