#include "ui/popups/moderator.h"

#include "engine/kernel/world.h"

namespace ui {

using engine::Node;
using engine::Ref;

Moderator::Moderator() {
    engine::World::Get().sceneUnloaded.Add(this, [this](std::string) { moderatorData_.clear(); });
}

void Moderator::AddModerator(std::string message, OnClose onClose, Ref<Node> image) {
    Add({++lastId_, std::move(message), std::move(onClose), SingleTransform{image}});
}

void Moderator::AddModerator(std::string message, OnClose onClose, engine::Sprite sprite, Waiting waiting) {
    if (waiting == Waiting::Drop) moderatorData_.clear();
    Add({++lastId_, std::move(message), std::move(onClose), SingleSprite{std::move(sprite)}});
}

void Moderator::AddModerator(std::string message, OnClose onClose, std::vector<Ref<Node>> gameObjects) {
    Add({++lastId_, std::move(message), std::move(onClose), GameObjectList{std::move(gameObjects)}});
}

void Moderator::Add(ModeratorData entry) {
    moderatorData_.push_back(std::move(entry));
    if (moderatorData_.size() == 1) ShowFirst();
}

void Moderator::ShowFirst() {
    const ModeratorData entry = moderatorData_.front();
    if (!openPopup.Alive()) return OnClosed(entry);
    openPopup(entry, {this, [this, entry] { OnClosed(entry); }});
}

void Moderator::OnClosed(const ModeratorData& entry) {
    entry.onModeratorClosed();
    if (moderatorData_.empty() || moderatorData_.front().id != entry.id) return;  // it was dropped meanwhile
    moderatorData_.pop_front();
    if (!moderatorData_.empty()) ShowFirst();
}

}  // namespace ui
