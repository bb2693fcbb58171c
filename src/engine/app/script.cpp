#include "engine/app/script.h"

#include <fstream>
#include <sstream>

#include "engine/kernel/strings.h"
#include "engine/kernel/world.h"
#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "engine/view/pointer.h"

namespace engine {
namespace {

using Words = std::vector<std::string>;

Words Split(const std::string& line) {
    std::istringstream from(line);
    Words words;
    for (std::string word; from >> word;)
        words.push_back(word);
    return words;
}

std::optional<double> Number(const std::string& word) {
    char* end = nullptr;
    const double number = std::strtod(word.c_str(), &end);
    return !word.empty() && *end == 0 ? std::optional(number) : std::nullopt;
}
double NumberAt(const Words& words, std::size_t index, double otherwise) {
    return index < words.size() ? Number(words[index]).value_or(otherwise) : otherwise;
}
/// The line from its second word on.
std::string Rest(const std::string& line, const Words& words) {
    return words.size() < 2 ? "" : line.substr(line.find(words[1], line.find(words[0]) + words[0].size()));
}

double Unit() { return Screen::width / 1080.; }
Vec2 Place(double x, double y) { return {x * Unit(), Screen::height - y * Unit()}; }

/// The active node of that name, or the label that says so; of several the one that can be touched, else the topmost.
Node* FindNode(const std::string& name) {
    Node* best = nullptr;
    bool touched = false;
    for (Node* root : World::Get().Roots())
        root->Visit(false, [&](Node& node) {
            if (!("/" + node.Path()).ends_with("/" + name)) {
                auto* label = node.Find<Label>();
                if (!label || label->Text() != name) return;
            }
            Graphic* hit = GraphicAt(LocalToScreen(node, node.rect.Local().Center()));
            bool now = false;
            for (Node* n = hit ? &hit->GetNode() : nullptr; n; n = n->Parent())
                now |= n == &node;
            if (now || !touched) {
                best = &node;
                touched = now;
            }
        });
    return best;
}

Task<Ref<Node>> WaitFor(std::string name, double seconds) {
    for (const double end = Loop::Get().real.now + seconds; Loop::Get().real.now < end; co_await NextFrame())
        if (Node* found = FindNode(name)) co_return Ref<Node>(found);
    throw std::runtime_error("'" + name + "' did not come");
}

Task<> Drag(Vec2 from, Vec2 to, double seconds) {
    Pointer::Down(from);
    const double start = Loop::Get().real.now;
    for (double share = 0; share < 1;) {
        co_await NextFrame();
        share = seconds <= 0 ? 1 : std::min(1., (Loop::Get().real.now - start) / seconds);
        Pointer::Move(from + (to - from) * share);
    }
    Pointer::Up(to);
}

Task<> Shoot(std::string path) {
    auto picture = co_await App::Capture();
    std::ofstream file(path, std::ios::binary);
    file << picture->Png();
    if (!file.flush()) throw std::runtime_error("can't write " + path);
}

Task<> Step(std::string line) {
    const Words words = Split(line);
    const std::string verb = words.empty() ? "" : words[0], rest = Rest(line, words);
    const bool named = words.size() > 1 && !Number(words[1]);
    if (verb == "tap" || verb == "drag") {
        Vec2 from = Place(NumberAt(words, 1, 0), NumberAt(words, 2, 0));
        if (named) {
            auto node = co_await WaitFor(verb == "tap" ? rest : words[1], 10);
            from = LocalToScreen(*node, node->rect.Local().Center());
        }
        if (verb == "tap") {
            Pointer::Tap(from);
            co_return;
        }
        Vec2 to = Place(NumberAt(words, 3, 0), NumberAt(words, 4, 0));
        if (named) to = from + Vec2{NumberAt(words, 2, 0), -NumberAt(words, 3, 0)} * Unit();
        co_await Drag(from, to, NumberAt(words, named ? 4 : 5, 0.3));
    } else if (verb == "wheel") {
        Pointer::Wheel(Place(NumberAt(words, 1, 0), NumberAt(words, 2, 0)), NumberAt(words, 3, -1));
    } else if (verb == "text") {
        Keyboard::Type(rest);
    } else if (verb == "key") {
        for (auto key : EnumAll<KeyHandler::Key>()) {
            if (Lower(EnumName(key)) == rest) {
                Keyboard::Press(key);
                co_return;
            }
        }
        throw std::runtime_error("there is no key '" + rest + "'");
    } else if (verb == "back") {
        Keyboard::Back(true);
        co_await NextFrame();
        Keyboard::Back(false);
    } else if (verb == "wait") {
        const bool timed = words.size() > 2 && Number(words.back());
        co_await WaitFor(timed ? rest.substr(0, rest.rfind(words.back()) - 1) : rest,
                         timed ? *Number(words.back()) : 10);
    } else if (verb == "shot") {
        co_await Shoot(rest);
    } else if (verb == "quit") {
        App::Quit();
    } else {
        throw std::runtime_error("a script knows no '" + verb + "'");
    }
}

}  // namespace

App::Script ReadScript(const std::string& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error("can't read the script " + path);
    App::Script script;
    for (std::string line; std::getline(file, line);) {
        const Words words = Split(line);
        if (words.empty() || words[0][0] == '#') continue;
        const auto pause = Number(words[0]);
        if (pause) line = Rest(line, words);
        if (line.empty()) throw std::runtime_error(path + ": a pause needs a step after it");
        script.emplace_back(pause.value_or(0), line);
    }
    return script;
}

Task<> PlayScript(App::Script script) {
    for (auto& [pause, line] : script) {
        if (pause > 0) co_await RealSeconds(pause);
        try {
            co_await Step(line);
        } catch (const Cancelled&) {
            throw;
        } catch (const std::exception& e) {
            throw std::runtime_error("script, '" + line + "': " + e.what());
        }
    }
}

}  // namespace engine
