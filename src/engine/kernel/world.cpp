#include "engine/kernel/world.h"

namespace engine {
namespace {
World* current_world = nullptr;
}

Own<Node> World::NewRoot() {
    ++Node::changes;
    Own<Node> root = Make<Node>("");
    root->rect.size_delta = {};
    root->inScene_ = true;
    return root;
}

World::World() : lasting_(NewRoot()) {
    current_world = this;
    scenes_.push_back({"", NewRoot()});
    Loop& loop = Loop::Get();
    loop.update.Add(this, &World::Frame);
    loop.late_update.Add(this, &World::AfterFrame);
    loop.frame_over.Add(this, &World::DestroyDoomed);
}

World::~World() {
    for (auto& scene : scenes_)
        End(scene);
    lasting_->EndCallbacks();
    lasting_ = nullptr;
    scenes_.clear();
    Retire();
    FreeBuried();
    current_world = nullptr;
}

World& World::Get() { return *current_world; }

void World::Define(std::string scene, std::function<void(Node&)> build) { known_[std::move(scene)] = std::move(build); }

std::shared_ptr<SceneLoad> World::Load(const std::string& scene, bool beside) {
    if (!Knows(scene)) throw std::runtime_error("there is no scene '" + scene + "'");
    auto load = std::make_shared<SceneLoad>(SceneLoad{.name = scene});
    [](World& world, std::shared_ptr<SceneLoad> load, bool beside) -> Task<> {
        co_await NextFrame();
        load->progress = 0.9;
        while (!load->allow_activation)
            co_await NextFrame();
        co_await EndOfFrame();
        world.Activate(load->name, beside);
        load->progress = 1;
        world.scene_loaded.Raise(load->name);
    }(*this, load, beside)
                                                                          .Forget();
    return load;
}

void World::Activate(const std::string& name, bool beside) {
    if (!beside) {
        while (scenes_.size() > 1) {
            End(scenes_.front());
            scenes_.erase(scenes_.begin());
        }
        End(scenes_.back());
    }
    std::string before = ActiveScene();
    // A scene that stands beside others begins behind the active one.
    auto place = beside ? scenes_.insert(scenes_.end() - 1, Scene{name, NewRoot()})
                        : (scenes_.back() = Scene{name, NewRoot()}, scenes_.end() - 1);
    Node& root = *place->root;
    Guarded(("scene " + name).c_str(), [&] { known_.at(name)(root); });
    if (!beside) active_scene_changed.Raise(name);
}

void World::End(Scene& scene) {
    if (!scene.root) return;
    scene.root->EndCallbacks();
    std::string name = scene.name;
    scene.root = nullptr;
    if (!name.empty()) scene_unloaded.Raise(name);
}

void World::Unload(const std::string& name) {
    [](World& world, std::string name) -> Task<> {
        co_await EndOfFrame();
        for (std::size_t i = 0; i < world.scenes_.size(); ++i)
            if (world.scenes_[i].name == name && world.scenes_.size() > 1) {
                Scene gone = std::move(world.scenes_[i]);
                world.scenes_.erase(world.scenes_.begin() + std::ptrdiff_t(i));
                world.End(gone);
                break;
            }
    }(*this, name)
                                              .Forget();
}

void World::SetActive(const std::string& name) {
    for (std::size_t i = 0; i + 1 < scenes_.size(); ++i)
        if (scenes_[i].name == name) {
            std::rotate(scenes_.begin() + std::ptrdiff_t(i), scenes_.begin() + std::ptrdiff_t(i) + 1, scenes_.end());
            ++Node::changes;
            active_scene_changed.Raise(name);
            return;
        }
}

bool World::Loaded(const std::string& name) const {
    return std::any_of(scenes_.begin(), scenes_.end(), [&](auto& s) { return s.name == name; });
}

void World::Clear() {
    for (auto& scene : scenes_) {
        End(scene);
        scene.root = NewRoot();
    }
}

std::vector<Node*> World::Roots() const {
    std::vector<Node*> roots;
    for (auto& scene : scenes_)
        if (scene.root) roots.push_back(scene.root.get());
    roots.push_back(lasting_.get());
    return roots;
}

// Entries of components that are gone or disabled are dropped on the way; those added by a call wait for the next
// frame.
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

void World::DestroyDoomed() {
    while (!doomed_.empty() || !doomedComponents_.empty()) {
        for (auto& ref : std::exchange(doomedComponents_, {}))
            if (Component* c = ref.Get()) {
                c->SetEnabled(false);
                if (std::exchange(c->created_, false)) Guarded("OnDestroy", [&] { c->OnDestroy(); });
                ++Node::changes;
                std::erase_if(c->node_->components_, [&](auto& o) { return o.get() == c; });
            }
        for (auto& ref : std::exchange(doomed_, {}))
            if (Node* node = ref.Get(); node && node->parent_) {
                node->EndCallbacks();
                Node& parent = *node->parent_;
                parent.TakeChild(*node);
                parent.children_changed.Raise();
            }
    }
}

}  // namespace engine
