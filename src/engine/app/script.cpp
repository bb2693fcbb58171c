/*
 * Reads a plain text script and plays it as input to the running game. ReadScript cuts the file
 * into pairs of a pause and a line, and PlayScript goes through them in order and hands each line
 * to Step, which acts on its first word. Steps that name a node go through WaitFor, which looks
 * again in each frame with FindNodes and, for taps and drags, asks ObstacleTo whether a tap would
 * arrive. Failures travel as exceptions, and PlayScript adds the line at fault.
 */
#include "engine/app/script.h"

#include <fstream>
#include <sstream>

#include "engine/kernel/strings.h"
#include "engine/kernel/world.h"
#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "engine/view/selectable.h"

namespace engine {
namespace {

using Words = std::vector<std::string>;

constexpr double kPatience = 10;  // seconds

Words Split(const std::string& line) {
    std::istringstream from(line);
    Words words;
    for (std::string word; from >> word;)
        words.push_back(word);
    return words;
}

// The whole word has to be a number: "0.5" is one, "12px" and "" are not. Step and ReadScript tell
// names from places and pauses by this.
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
    // The search for the second word starts behind the first, so in "tap a" it finds the last
    // letter and not the one inside "tap". Blanks between later words stay as written.
    return words.size() < 2 ? "" : line.substr(line.find(words[1], line.find(words[0]) + words[0].size()));
}

/// As pages are laid out: 1080 x 1920 units fit into the screen, and a wide one has them in its middle.
constexpr Vec2 kLayout{1080, 1920};
// Pixels for one layout unit. On a screen of 2160 x 1920 the ratios are 2 and 1, so the unit is 1
// and x = 540 lands at 1080, the middle.
double Unit() { return std::min(Screen::width / kLayout.x, Screen::height / kLayout.y); }
Vec2 Place(double x, double y) {
    return {Screen::width / 2. + (x - kLayout.x / 2) * Unit(), Screen::height - y * Unit()};
}

bool IsCalled(const Node& node, const std::string& name) {
    // The slash put before both makes a match begin at a whole name: "Confirm/Yes" doesn't fit
    // Popup_Confirm/Yes. The first test saves building the path of a node whose own name can't
    // match.
    if (name.ends_with(node.name) && ("/" + node.Path()).ends_with("/" + name)) return true;
    auto* label = node.Find<Label>();
    return label && label->Text() == name;
}

enum class Wanted { Active, Tappable };

/// Waits for a node of that name, or a label that says so; of several the last.
Task<Ref<Node>> WaitFor(std::string name, Wanted wanted, double seconds) {
    std::string fault;
    for (const double end = Loop::Get().real.now + seconds; Loop::Get().real.now < end; co_await NextFrame()) {
        fault = "did not come";
        auto found = FindNodes(name);
        // Every match is tried, from the last one back, so one that is covered doesn't hide
        // another that can be reached. If none can, the fault kept is that of the first match in
        // the latest frame.
        for (auto node = found.rbegin(); node != found.rend(); ++node) {
            const std::string obstacle = wanted == Wanted::Tappable ? ObstacleTo(**node) : "";
            if (obstacle.empty()) co_return Ref<Node>(*node);
            fault = "is " + obstacle;
        }
    }
    throw std::runtime_error(fmt::format("'{}' {}", name, fault));
}

// The share comes from the clock and not from a count of frames: 0.2 s into a drag of 0.4 s the
// finger is halfway. The last move has share 1, so it reaches `to` before the finger is lifted,
// even when `seconds` is 0.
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

Task<> Step(std::string line) {
    const Words words = Split(line);
    const std::string verb = words.empty() ? "" : words[0], rest = Rest(line, words);
    const bool named = words.size() > 1 && !Number(words[1]);
    if (verb == "tap" || verb == "drag") {
        Vec2 from = Place(NumberAt(words, 1, 0), NumberAt(words, 2, 0));
        if (named) {
            // A tap takes the rest of the line, so its name may hold blanks; a drag takes one
            // word, since numbers follow.
            auto node = co_await WaitFor(verb == "tap" ? rest : words[1], Wanted::Tappable, kPatience);
            if (verb == "tap") co_return Pointer::Tap(*node);
            from = LocalToScreen(*node, node->rect.Local().Center());
        }
        if (verb == "tap") {
            Pointer::Tap(from);
            co_return;
        }
        Vec2 to = Place(NumberAt(words, 3, 0), NumberAt(words, 4, 0));
        // With a name the numbers move up by one place and mean a distance. Down is positive in
        // the script but negative on the screen: "drag List 0 -800" goes 800 units up.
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
        // The key stays down for one frame, so that the press and the release fall into different
        // frames.
        Keyboard::Back(true);
        co_await NextFrame();
        Keyboard::Back(false);
    } else if (verb == "wait") {
        // Needs three words, so "wait 20" looks for a node called 20. From "Lobby 20" the number
        // is cut off together with the blank before it.
        const bool timed = words.size() > 2 && Number(words.back());
        co_await WaitFor(timed ? rest.substr(0, rest.rfind(words.back()) - 1) : rest, Wanted::Active,
                         timed ? *Number(words.back()) : kPatience);
    } else if (verb == "shot") {
        co_await EndOfFrame();
        App::SavePicture(rest);
    } else if (verb == "quit") {
        App::Quit();
    } else {
        throw std::runtime_error("a script knows no '" + verb + "'");
    }
}

}  // namespace

std::vector<Node*> FindNodes(const std::string& name) {
    std::vector<Node*> found;
    for (Node* root : World::Get().Roots())
        root->Visit(false, [&](Node& node) {
            if (IsCalled(node, name)) found.push_back(&node);
        });
    return found;
}

std::string ObstacleTo(const Node& node) {
    auto* control = node.FindAbove<Selectable>();
    if (control && !control->Interactable()) return "switched off";
    const Vec2 middle = LocalToScreen(node, node.rect.Local().Center());
    if (!Area{0, 0, double(Screen::width), double(Screen::height)}.Contains(middle)) return "off the screen";
    Graphic* hit = GraphicAt(middle);
    if (!hit) return "deaf to touches";
    // A hit on the node itself or on anything below it counts as reaching it.
    for (const Node* above = &hit->GetNode(); above; above = above->Parent())
        if (above == &node) return "";
    // A label often lies on a button whose own picture catches the touch. Both then have the same
    // handler above them, and the tap still arrives; two missing handlers don't count as the same.
    auto* handler = node.FindAbove<PressHandler>();
    if (handler && handler == hit->GetNode().FindAbove<PressHandler>()) return "";
    return "covered by " + hit->GetNode().Path();
}

App::Script ReadScript(const std::string& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error("can't read the script " + path);
    App::Script script;
    for (std::string line; std::getline(file, line);) {
        const Words words = Split(line);
        if (words.empty() || words[0][0] == '#') continue;
        // "0.5 tap Start" becomes a pause of 0.5 and the step "tap Start". Verbs are not checked
        // here; an unknown one fails when its step is played.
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
            // A cancelled script is no failed step, so this goes on as it is instead of being
            // wrapped as an error below.
            throw;
        } catch (const std::exception& e) {
            throw std::runtime_error("script, '" + line + "': " + e.what());
        }
    }
}

}  // namespace engine
