#include "engine/kernel/world.h"

namespace engine {
namespace {
World* currentWorld = nullptr;
}

Own<Node> World::NewRoot() {
    ++Node::changes;
    Own<Node> root = Make<Node>("");
    root->rect.sizeDelta = {};
    root->inScene_ = true;
    return root;
}

World::World() : lasting_(NewRoot()) {
    currentWorld = this;
    scenes_.push_back({"", NewRoot()});
    Loop& loop = Loop::Get();
    loop.update.Add(this, &World::Frame);
    loop.lateUpdate.Add(this, &World::AfterFrame);
    loop.frameOver.Add(this, &World::DestroyPending);
}

World::~World() {
    for (auto& scene : scenes_)
        EmptyScene(scene);
    for (Node* root : Roots())
        root->EndCallbacks();
    lasting_ = nullptr;
    scenes_.clear();
    Retire();
    FreeBuried();
    currentWorld = nullptr;
}

World& World::Get() { return *currentWorld; }

void World::Define(std::string scene, std::function<void(Node&)> build) {
    builders_[std::move(scene)] = std::move(build);
}

std::shared_ptr<SceneLoad> World::Load(const std::string& scene, bool beside) {
    if (!Knows(scene)) throw std::runtime_error("there is no scene '" + scene + "'");
    auto load = std::make_shared<SceneLoad>(SceneLoad{.name = scene});
    RunLoad(load, beside).Forget();
    return load;
}

Task<> World::RunLoad(std::shared_ptr<SceneLoad> load, bool beside) {
    co_await NextFrame();
    load->progress = SceneLoad::kReadyToActivate;
    while (!load->allowActivation)
        co_await NextFrame();
    co_await EndOfFrame();
    Activate(load->name, beside);
    load->progress = 1;
    sceneLoaded.Raise(load->name);
}

void World::Activate(const std::string& name, bool beside) {
    Node* root = nullptr;
    if (beside) {
        // An additional scene starts behind the active one.
        root = scenes_.insert(scenes_.end() - 1, Scene{name, NewRoot()})->root.get();
    } else {
        while (scenes_.size() > 1)
            RemoveScene(scenes_.begin());
        EmptyScene(scenes_.back());
        scenes_.back().name = name;
        root = &Root();
    }
    Guarded(("scene " + name).c_str(), [&] { builders_.at(name)(*root); });
    if (!beside) activeSceneChanged.Raise(name);
}

// The scene gets its new root before the listeners run, so they may search the world and add to it.
void World::EmptyScene(Scene& scene) {
    scene.root->EndCallbacks();
    scene.root = NewRoot();
    if (!scene.name.empty()) sceneUnloaded.Raise(scene.name);
}

void World::RemoveScene(std::vector<Scene>::iterator position) {
    Scene removed = std::move(*position);
    scenes_.erase(position);
    EmptyScene(removed);
}

void World::Unload(const std::string& name) { RunUnload(name).Forget(); }

Task<> World::RunUnload(std::string name) {
    co_await EndOfFrame();
    auto found = std::ranges::find(scenes_, name, &Scene::name);
    if (found != scenes_.end() && scenes_.size() > 1) RemoveScene(found);
}

void World::SetActive(const std::string& name) {
    for (std::size_t i = 0; i + 1 < scenes_.size(); ++i)
        if (scenes_[i].name == name) {
            std::rotate(scenes_.begin() + std::ptrdiff_t(i), scenes_.begin() + std::ptrdiff_t(i) + 1, scenes_.end());
            ++Node::changes;
            activeSceneChanged.Raise(name);
            return;
        }
}

bool World::Loaded(const std::string& name) const {
    return std::any_of(scenes_.begin(), scenes_.end(), [&](auto& s) { return s.name == name; });
}

void World::Clear() {
    for (auto& scene : scenes_)
        EmptyScene(scene);
}

std::vector<Node*> World::Roots() const {
    std::vector<Node*> roots;
    for (auto& scene : scenes_)
        roots.push_back(scene.root.get());
    roots.push_back(lasting_.get());
    return roots;
}

// Drops entries of destroyed or disabled components. Those added by a callback wait for the next frame.
template <class F> void World::ForEach(std::vector<Ref<Component>>& list, bool Component::* listed, F call) {
    auto now = std::exchange(list, {});
    std::erase_if(now, [&](auto& ref) {
        if (ref && ref->enabled_) Guarded("frame callback", [&] { call(*ref); });
        if (ref && !ref->enabled_) (*ref).*listed = false;
        return !ref || !ref->enabled_;
    });
    now.insert(now.end(), list.begin(), list.end());
    list = std::move(now);
}

void World::Frame(double seconds) {
    while (!starting_.empty())
        for (auto& ref : std::exchange(starting_, {}))
            if (ref && ref->enabled_ && !std::exchange(ref->started_, true))
                Guarded("OnStart", [&] { ref->OnStart(); });
    ForEach(onFrame_, &Component::inFrameList_, [&](Component& c) {
        if (c.started_) c.OnFrame(seconds);
    });
}

void World::AfterFrame(double seconds) {
    ForEach(afterFrame_, &Component::inAfterList_, [&](Component& c) {
        if (c.started_) c.AfterFrame(seconds);
    });
}

void World::DestroyPending() {
    while (!nodesToDestroy_.empty() || !componentsToDestroy_.empty()) {
        for (auto& ref : std::exchange(componentsToDestroy_, {}))
            if (Component* c = ref.Get()) {
                c->SetEnabled(false);
                if (std::exchange(c->created_, false)) Guarded("OnDestroy", [&] { c->OnDestroy(); });
                ++Node::changes;
                std::erase_if(c->node_->components_, [&](auto& o) { return o.get() == c; });
            }
        for (auto& ref : std::exchange(nodesToDestroy_, {}))
            if (Node* node = ref.Get(); node && node->parent_) {
                node->EndCallbacks();
                Node& parent = *node->parent_;
                parent.TakeChild(*node);
                parent.childrenChanged.Raise();
            }
    }
}

}  // namespace engine
