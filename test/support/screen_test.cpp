#include "test/support/screen_test.h"

#include "engine/app/script.h"
#include "test/support/control_faults.h"
#include "test/support/text_faults.h"

namespace test {
namespace {

using engine::World;

std::string Caption(const engine::Node& node) {
    std::string caption;
    for (auto* label : node.FindAll<engine::Label>(false))
        caption += (caption.empty() ? "" : " ") + label->Text();
    return caption;
}

/// The newest first, so that a popup's button is found before one that it covers.
engine::Selectable* FindControl(const std::string& name) {
    auto all = World::Get().FindAll<engine::Selectable>();
    for (auto it = all.rbegin(); it != all.rend(); ++it)
        if ((*it)->GetNode().name == name || Caption((*it)->GetNode()) == name) return *it;
    return nullptr;
}

std::string ListControls() {
    std::string names;
    for (auto* control : World::Get().FindAll<engine::Selectable>())
        names += "\n  " + control->GetNode().name + "  " + Caption(control->GetNode());
    return names;
}

}  // namespace

PlayTest::PlayTest() { engine::Screen::Resize(540, 960); }

void PlayTest::Tap(const std::string& control) {
    Settle();
    engine::Selectable* found = FindControl(control);
    if (!found) throw std::runtime_error("nothing to tap is called '" + control + "'; there are:" + ListControls());
    const std::string obstacle = found->Interactable() ? engine::ObstacleTo(found->GetNode()) : "";
    if (!obstacle.empty()) throw std::runtime_error(fmt::format("'{}' is {}", control, obstacle));
    engine::Pointer::Tap(found->GetNode());
    Settle();
}

void PlayTest::PressBack() {
    Settle();
    engine::Keyboard::Back(true);
    engine::Keyboard::Back(false);
    Settle();
}

bool PlayTest::Shows(const std::string& text) {
    RunFor(1.0 / 60);
    for (auto* label : world.FindAll<engine::Label>())
        if (label->Text().find(text) != std::string::npos) return true;
    return false;
}

bool PlayTest::Has(const std::string& control) { return FindControl(control); }

void PlayTest::Picture(const std::string& name) {
    Settle();  // with or without a file, so that a test takes the same course
    for (auto& faults : {TextFaults(), ControlFaults()})
        for (auto& fault : faults)
            ADD_FAILURE() << "picture " << name << ": " << fault;
    if (const char* folder = std::getenv("PICTURES"))
        std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary) << engine::App::Picture()->Png();
}

ScreenTest::ScreenTest() {
    foundation::ServiceLocator::Init();
    foundation::ServiceLocator::Register(engine::Make<foundation::BasicEventManager>());
    popups = &world.Lasting().AddChild("Manager").Add<Manager>();
    screen = &Root().AddChild("Screen").Add<engine::Canvas>().GetNode();
    popups->canvas = screen;
    engine::Templates::Build("Background", *screen);
}

}  // namespace test
