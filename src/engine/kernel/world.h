#pragma once
#include <map>

#include "engine/kernel/node.h"

namespace engine {

/// A scene that is loading. It appears once `allowActivation` is true.
struct SceneLoad {
    static constexpr double kReadyToActivate = 0.9;

    std::string name;
    bool allowActivation = true;
    double progress = 0;  // kReadyToActivate while activation is held back, 1 when loaded
    bool Done() const { return progress >= 1; }
};

/// All live nodes: the loaded scenes and what outlives them. Drives the components from the frame loop.
class World final : public Object {
public:
    World();
    ~World() override;
    static World& Get();

    /// The active scene's root: where new objects go that name no parent.
    Node& Root() { return *scenes_.back().root; }
    /// Holds what outlives scene changes; Keep moves a node there.
    Node& Lasting() { return *lasting_; }
    void Keep(Node& node) { node.MoveTo(*lasting_, true); }

    /// Registers a scene: its name and the function that fills its root.
    void Define(std::string scene, std::function<void(Node& root)> build);
    bool Knows(const std::string& scene) const { return builders_.contains(scene); }
    /// Starts loading. The scene replaces all others, which are destroyed before it is built. With `beside` it is added
    /// to them instead; make it active with SetActive. An unknown name throws.
    std::shared_ptr<SceneLoad> Load(const std::string& scene, bool beside = false);
    /// Unloads one of several scenes, at the end of the frame.
    void Unload(const std::string& scene);
    void SetActive(const std::string& scene);
    const std::string& ActiveScene() const { return scenes_.back().name; }
    bool Loaded(const std::string& scene) const;
    Event<std::string> sceneLoaded, sceneUnloaded, activeSceneChanged;

    /// Ends everything in all scenes at once.
    void Clear();

    /// The first component of a class or interface in the loaded scenes and among what survives them, or null.
    template <class T> T* Find(bool inactive = false) const {
        auto all = FindAll<T>(inactive, true);
        return all.empty() ? nullptr : all.front();
    }
    template <class T> std::vector<T*> FindAll(bool inactive = false, bool firstOnly = false) const {
        std::vector<T*> all;
        auto search = [&](Node& root) {
            root.Visit(inactive, [&](Node& node) {
                if (firstOnly && !all.empty()) return;
                for (auto& c : node.Components())
                    if (auto* found = inactive || c->Enabled() ? dynamic_cast<T*>(c.get()) : nullptr)
                        all.push_back(found);
            });
        };
        for (auto& scene : scenes_)
            search(*scene.root);
        search(*lasting_);
        return all;
    }
    /// The roots in drawing order.
    std::vector<Node*> Roots() const;

private:
    friend class Node;
    friend class Component;
    struct Scene {
        std::string name;
        Own<Node> root;
    };
    static Own<Node> NewRoot();
    Task<> RunLoad(std::shared_ptr<SceneLoad> load, bool beside);
    Task<> RunUnload(std::string name);
    void Activate(const std::string& scene, bool beside);
    void EmptyScene(Scene& scene);
    void RemoveScene(std::vector<Scene>::iterator position);
    void Frame(double seconds);
    void AfterFrame(double seconds);
    void DestroyPending();
    template <class F> void ForEach(std::vector<Ref<Component>>& list, bool Component::* listed, F call);

    std::vector<Ref<Component>> starting_, onFrame_, afterFrame_, componentsToDestroy_;
    std::vector<Ref<Node>> nodesToDestroy_;
    std::map<std::string, std::function<void(Node&)>> builders_;
    std::vector<Scene> scenes_;  // the active one is last
    Own<Node> lasting_;
};

}  // namespace engine
