#pragma once
#include "engine/view/button.h"

namespace ui {

/// A button that opens a link outside the game.
class BtnOpenLink : public engine::Button {
public:
    static const engine::TypeOf<BtnOpenLink> type;
    std::string Link;

    using Button::OnClick;
    virtual void OnClick();
    void OnCreate() override;
};

/// A link that is meant to be rewarded once. The server has no request for that reward, so it only opens its link.
class BtnOpenLinkOneoffReward final : public BtnOpenLink {
public:
    static const engine::TypeOf<BtnOpenLinkOneoffReward> type;
};

}  // namespace ui
