#pragma once
#include "engine/kernel/template.h"
#include "engine/view/graphics.h"

namespace chat {

/// Puts a node into its parent by its upper left corner, with y growing downwards.
void PlaceAt(engine::Node& node, engine::Vec2 corner, engine::Vec2 size);

struct ChatText {
    /// For what a player wrote, on one line.
    static std::string Excerpt(const std::string& text);
    /// For times and counts: Persian digits when the game speaks Persian.
    static std::string LocalDigits(const std::string& text);
};

struct ClanPresenceDot {
    static constexpr engine::Color OnlineColor{0.3, 0.85, 0.35, 1}, OfflineColor{0.9, 0.25, 0.25, 1};
    /// Hides the dot while nothing is known.
    static void Apply(engine::Graphic& dot, std::optional<bool> online);
};

struct ChatDeterministicColor {
    static engine::Color FromString(std::string_view value);
};

/// The small animations of message rows, in real time.
struct ChatMessageMotion {
    static constexpr double Stagger = 0.045;  // seconds between rows that arrive together
    /// Grows the row out of the lower corner on its sender's side.
    static void Arrive(engine::Node& row, bool isMine, int order);
    static void Tick(engine::Node& row);
    /// Ends the row's animations and puts it at rest.
    static void Settle(engine::Node& row);
};

struct ChatPooledView {
    virtual ~ChatPooledView() = default;
    virtual void OnGetFromPool() {}
    virtual void OnReleaseToPool() = 0;
};

/// Reuses the instances of a template whose root has a T. The spare ones wait below `poolRoot`, which is inactive.
template <class T> class ChatComponentPool {
public:
    ChatComponentPool(std::string prefab, engine::Node& poolRoot, int prewarm)
        : prefab_(std::move(prefab)), poolRoot_(&poolRoot) {
        for (int i = 0; i < prewarm; ++i)
            WarmOne();
    }
    T& Get(engine::Node& parent) {
        if (inactive_.empty()) WarmOne();
        T& instance = *inactive_.back();
        inactive_.pop_back();
        instance.GetNode().MoveTo(parent);
        instance.OnGetFromPool();
        return instance;
    }
    void Release(T& instance) {
        instance.OnReleaseToPool();
        instance.GetNode().MoveTo(*poolRoot_);
        inactive_.push_back(&instance);
    }
    void WarmOne() { inactive_.push_back(engine::Templates::Build(prefab_, *poolRoot_).template Find<T>()); }
    int CountInactive() const { return int(inactive_.size()); }

private:
    std::string prefab_;
    engine::Ref<engine::Node> poolRoot_;
    std::vector<engine::Ref<T>> inactive_;
};

}  // namespace chat
