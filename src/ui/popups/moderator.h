#pragma once
#include <deque>
#include <variant>

#include "engine/draw/sprite.h"
#include "engine/kernel/node.h"
#include "foundation/services/service_locator.h"

namespace ui {

// What the narrator shows beside a message.
struct SingleTransform {
    engine::Ref<engine::Node> image;
};
struct SingleSprite {
    engine::Sprite sprite;
};
struct GameObjectList {
    std::vector<engine::Ref<engine::Node>> gameObjects;
};

struct ModeratorData {
    int id = 0;
    std::string message;
    engine::Callback<void()> onModeratorClosed;
    std::variant<SingleTransform, SingleSprite, GameObjectList> content;
};

/// Shows the narrator's messages of a client-hosted match one after another. They end with their scene.
class Moderator final : public engine::Object, public foundation::Service {
public:
    enum class Waiting { Keep, Drop };
    using OnClose = engine::Callback<void()>;

    Moderator();
    void AddModerator(std::string message, OnClose onClose, engine::Ref<engine::Node> image);
    /// With Drop the message is shown at once. One that is on the screen still gets its callback.
    void AddModerator(std::string message, OnClose onClose, engine::Sprite sprite, Waiting waiting = Waiting::Keep);
    void AddModerator(std::string message, OnClose onClose, std::vector<engine::Ref<engine::Node>> gameObjects);

    /// Set by the match screen: opens the popup for an entry, and calls back when it has closed. Without it an entry
    /// counts as read at once.
    engine::Callback<void(const ModeratorData&, OnClose)> openPopup;

private:
    void Add(ModeratorData entry);
    void ShowFirst();
    void OnClosed(const ModeratorData& entry);

    std::deque<ModeratorData> moderatorData_;  // the first is on the screen
    int lastId_ = 0;
};

}  // namespace ui
