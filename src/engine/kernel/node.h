#pragma once
#include "engine/kernel/geometry.h"
#include "engine/kernel/task.h"

namespace engine {

class Node;
class World;
class Type;
template <class T> class TypeOf;

/// A piece of behaviour on a node of the scene. Override what you need.
class Component : public Object {
public:
    virtual void OnCreate() {}          // once, when first active; fields are set
    virtual void OnEnable() {}          // each time it becomes active
    virtual void OnStart() {}           // once, before its first frame
    virtual void OnFrame(double) {}     // game seconds since the last frame
    virtual void AfterFrame(double) {}  // when all OnFrame have run
    virtual void OnResize() {}          // the node's size changed
    virtual void OnDisable() {}
    virtual void OnDestroy() {}  // only if it was created

    Node& GetNode() const { return *node_; }
    /// The component's own switch; it runs while this and its node are on.
    void SetEnabled(bool on);
    bool Enabled() const { return enabled_; }
    bool SwitchedOn() const { return on_; }  // its own switch, whatever the node's is
    bool HearsResize() const { return hasResize_; }
    const Type* GetType() const { return type_; }
    /// Removes only this component from its node, at the end of the frame.
    void Destroy();
    /// Bind callbacks to it that end when this component is disabled.
    Lifetime& WhileEnabled() { return whileEnabled_; }
    /// A timed routine: stops when this component is disabled.
    template <class T> Task<T> WhileEnabled(Task<T> task) {
        task.StopWith(whileEnabled_);
        return task;
    }

private:
    friend class Node;
    friend class World;
    Node* node_ = nullptr;
    const Type* type_ = nullptr;
    bool on_ = true, created_ = false, enabled_ = false, started_ = false;
    bool hasFrame_ = false, hasAfter_ = false, hasResize_ = false, inFrameList_ = false, inAfterList_ = false;
    Lifetime whileEnabled_{this};
};

/// A place in the scene's tree: a name, a rectangle, components and children. Child order is drawing order.
class Node final : public Object {
public:
    explicit Node(std::string name) : name(std::move(name)) {}

    Node& AddChild(std::string childName);
    Node& AddChild(Own<Node> child);
    template <class T> T& Add() {
        Own<T> made = Make<T>();
        T& component = *made;
        // Only overridden hooks are called each frame. An inaccessible hook counts as overridden.
        if constexpr (requires { &T::OnFrame; })
            component.hasFrame_ = !std::is_same_v<decltype(&T::OnFrame), void (Component::*)(double)>;
        else
            component.hasFrame_ = true;
        if constexpr (requires { &T::AfterFrame; })
            component.hasAfter_ = !std::is_same_v<decltype(&T::AfterFrame), void (Component::*)(double)>;
        else
            component.hasAfter_ = true;
        if constexpr (requires { &T::OnResize; })
            component.hasResize_ = !std::is_same_v<decltype(&T::OnResize), void (Component::*)()>;
        else
            component.hasResize_ = true;
        if constexpr (requires { requires std::is_same_v<decltype(T::type), const TypeOf<T>>; })
            component.type_ = &T::type;
        Attach(std::move(made));
        return component;
    }
    template <class T> T& FindOrAdd() {
        T* found = Find<T>();
        return found ? *found : Add<T>();
    }

    /// The first component that is a T (a class or an interface), or null.
    template <class T> T* Find() const {
        for (auto& c : components_)
            if (auto* found = dynamic_cast<T*>(c.get())) return found;
        return nullptr;
    }
    /// The same here or on the nearest node above.
    template <class T> T* FindAbove() const {
        for (const Node* n = this; n; n = n->parent_)
            if (auto* found = n->Find<T>()) return found;
        return nullptr;
    }
    /// The same here or below, depth first, inactive ones included.
    template <class T> T* FindBelow() const {
        if (auto* found = Find<T>()) return found;
        for (auto& child : children_)
            if (auto* found = child->FindBelow<T>()) return found;
        return nullptr;
    }
    /// All here and below, depth first; with `inactive` also those that are switched off.
    template <class T> std::vector<T*> FindAll(bool inactive = true) const {
        std::vector<T*> all;
        Visit(inactive, [&](Node& node) {
            for (auto& c : node.components_)
                if (auto* found = dynamic_cast<T*>(c.get())) all.push_back(found);
        });
        return all;
    }
    template <class F> void Visit(bool inactive, F&& call) const {
        if (!inactive && !active_) return;
        call(const_cast<Node&>(*this));
        for (auto& child : children_)
            child->Visit(inactive, call);
    }

    /// The node at a path such as "Panel/Yes" or "../Title". If there is none, At throws and Look returns null.
    Node& At(std::string_view path);
    Node* Look(std::string_view path);
    /// The first node below with that name, however deep, or null.
    Node* Named(std::string_view wanted);
    std::string Path() const;

    void SetActive(bool active);
    bool ActiveSelf() const { return active_; }          // its own switch
    bool Active() const { return active_ && inScene_; }  // and those of all nodes above
    /// Destroys the node and all below it at the end of the frame, or of the frame in which `after` seconds are over.
    void Destroy(double after = 0);
    void DestroyChildren();

    /// Makes the node the last child of another parent. It keeps its anchored position, or with `keepWorld` its
    /// position on the screen.
    void MoveTo(Node& parent, bool keepWorld = false);
    std::size_t Index() const;
    /// Its place among its siblings; a number past the end means last.
    void SetIndex(std::size_t index);
    void MakeFirst() { SetIndex(0); }
    void MakeLast() { SetIndex(std::size_t(-1)); }

    Node* Parent() const { return parent_; }
    const std::vector<Own<Node>>& Children() const { return children_; }
    Node& Child(std::size_t index) const { return *children_.at(index); }
    const std::vector<Own<Component>>& Components() const { return components_; }

    std::string name;
    Rect rect{*this};
    Event<> childrenChanged;

    /// Increases with every structural change of any tree, so that caches know when they are stale.
    static inline std::uint64_t changes = 0;

private:
    friend class World;
    friend class Component;
    void Attach(Own<Component> component);
    void Refresh(bool parentActive);
    void Refresh(Component& c, bool active);
    void EndCallbacks();
    Own<Node> TakeChild(Node& child);
    void OnRetire() override;

    Node* parent_ = nullptr;
    bool active_ = true, inScene_ = false;  // inScene_: all nodes above it are active
    std::vector<Own<Component>> components_;
    std::vector<Own<Node>> children_;
};

}  // namespace engine
