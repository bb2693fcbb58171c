#include "engine/kernel/node.h"

#include "engine/kernel/world.h"

namespace engine {

void Component::SetEnabled(bool on) {
    Node::changes += on != on_;
    on_ = on;
    if (node_) node_->Refresh(*this, node_->Active());
}

void Component::Destroy() {
    if (node_) World::Get().componentsToDestroy_.push_back(this);
}

Node& Node::AddChild(std::string childName) { return AddChild(Make<Node>(std::move(childName))); }

Node& Node::AddChild(Own<Node> child) {
    Node& node = *child;
    node.parent_ = this;
    ++changes;
    children_.push_back(std::move(child));
    node.Refresh(Active());
    childrenChanged.Raise();
    return node;
}

void Node::Attach(Own<Component> component) {
    Component& c = *component;
    c.node_ = this;
    ++changes;
    components_.push_back(std::move(component));
    if (Active()) Refresh(c, true);
}

void Node::SetActive(bool active) {
    if (active == active_) return;
    active_ = active;
    ++changes;
    Refresh(parent_ ? parent_->Active() : inScene_);
}

// Brings one component's callbacks in line with what is active now.
void Node::Refresh(Component& c, bool active) {
    active = active && c.on_;
    if (active == c.enabled_) return;
    c.enabled_ = active;
    if (!active) {
        Guarded("OnDisable", [&] { c.OnDisable(); });
        c.whileEnabled_.End();
        return;
    }
    if (!std::exchange(c.created_, true)) Guarded("OnCreate", [&] { c.OnCreate(); });
    if (c.enabled_) Guarded("OnEnable", [&] { c.OnEnable(); });
    World& world = World::Get();
    if (!c.started_) world.starting_.push_back(&c);
    if (c.hasFrame_ && !std::exchange(c.inFrameList_, true)) world.onFrame_.push_back(&c);
    if (c.hasAfter_ && !std::exchange(c.inAfterList_, true)) world.afterFrame_.push_back(&c);
}

// By index, since callbacks may add nodes and components.
void Node::Refresh(bool parentActive) {
    inScene_ = parentActive;
    const bool active = Active();
    for (std::size_t i = 0; i < components_.size() && active == Active(); ++i)
        Refresh(*components_[i], active);
    for (std::size_t i = 0; i < children_.size() && active == Active(); ++i)
        children_[i]->Refresh(active);
}

void Node::EndCallbacks() {
    active_ = false;
    Refresh(false);
    for (std::size_t i = 0; i < children_.size(); ++i)
        children_[i]->EndCallbacks();
    for (std::size_t i = 0; i < components_.size(); ++i)
        if (Component& c = *components_[i]; std::exchange(c.created_, false))
            Guarded("OnDestroy", [&] { c.OnDestroy(); });
}

void Node::OnRetire() {
    ++changes;
    for (auto& child : children_)
        child->Retire();
    for (auto& c : components_)
        c->Retire();
}

static Task<> DestroyAfter(Node& node, double seconds) {
    co_await Seconds(seconds);
    node.Destroy();
}

void Node::Destroy(double after) {
    if (after > 0) {
        DestroyAfter(*this, after).Forget();
    } else {
        World::Get().nodesToDestroy_.push_back(this);
    }
}

void Node::DestroyChildren() {
    for (auto& child : children_)
        child->Destroy();
}

Own<Node> Node::TakeChild(Node& child) {
    auto found = std::find_if(children_.begin(), children_.end(), [&](auto& c) { return c.get() == &child; });
    ++changes;
    Own<Node> taken = std::move(*found);
    children_.erase(found);
    return taken;
}

void Node::MoveTo(Node& parent, bool keepWorld) {
    for (Node* n = &parent; n; n = n->parent_)
        if (n == this) throw std::runtime_error("node '" + Path() + "' can't be moved below itself");
    if (!parent_) throw std::runtime_error("node '" + Path() + "' is a root and can't be moved");
    Vec2 place = keepWorld ? rect.WorldPosition() : Vec2{};
    Node* old = parent_;
    Own<Node> self = old->TakeChild(*this);
    parent_ = &parent;
    parent.children_.push_back(std::move(self));
    if (keepWorld) rect.SetWorldPosition(place);
    Refresh(parent.Active());
    old->childrenChanged.Raise();
    if (old != &parent) parent.childrenChanged.Raise();
}

std::size_t Node::Index() const {
    if (!parent_) return 0;
    auto& all = parent_->children_;
    return std::size_t(std::find_if(all.begin(), all.end(), [&](auto& c) { return c.get() == this; }) - all.begin());
}

void Node::SetIndex(std::size_t index) {
    if (!parent_) return;
    auto& all = parent_->children_;
    std::size_t from = Index(), to = std::min(index, all.size() - 1);
    if (from == to) return;
    ++changes;
    if (from < to)
        std::rotate(all.begin() + std::ptrdiff_t(from), all.begin() + std::ptrdiff_t(from) + 1,
                    all.begin() + std::ptrdiff_t(to) + 1);
    else
        std::rotate(all.begin() + std::ptrdiff_t(to), all.begin() + std::ptrdiff_t(from),
                    all.begin() + std::ptrdiff_t(from) + 1);
    parent_->childrenChanged.Raise();
}

Node* Node::Look(std::string_view path) {
    Node* node = this;
    while (node && !path.empty()) {
        std::string_view step = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(path.size(), step.size() + 1));
        Node* next = step == ".." ? node->parent_ : step == "." ? node : nullptr;
        for (auto& child : node->children_)
            if (!next && child->name == step) next = child.get();
        node = next;
    }
    return node;
}

Node& Node::At(std::string_view path) {
    if (Node* found = Look(path)) return *found;
    throw std::runtime_error("no node '" + std::string(path) + "' under '" + Path() + "'");
}

Node* Node::Named(std::string_view wanted) {
    for (auto& child : children_) {
        if (child->name == wanted) return child.get();
        if (Node* found = child->Named(wanted)) return found;
    }
    return nullptr;
}

std::string Node::Path() const { return parent_ && !parent_->name.empty() ? parent_->Path() + "/" + name : name; }

}  // namespace engine
