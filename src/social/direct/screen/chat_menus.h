#pragma once
#include "engine/kernel/type.h"
#include "engine/motion/tween.h"

namespace social {

/// Makes a menu pop in when its node is activated, and out before it is deactivated.
class ChatPopMenu final : public engine::Component {
public:
    static const engine::TypeOf<ChatPopMenu> type;

    void Close();
    void OnEnable() override;
    void OnDisable() override;

private:
    double fromScale = 0.8, openSeconds = 0.26, closeSeconds = 0.14;
    engine::Tween motion_;
    bool closing_ = false;
};

/// The menu in a conversation's header: mute, clear the history, remove the friend.
class ChatMoreMenuBtn final : public engine::Component {
public:
    static const engine::TypeOf<ChatMoreMenuBtn> type;

    void Execute();
    void CloseMenu();

private:
    engine::Ref<ChatPopMenu> moreMenu;
    engine::Ref<engine::Node> moreMenuBack;
};

}  // namespace social
