// Draws a template or a scene to a picture without a display, to look at a screen while it is made:
//   draw TEMPLATE FILE.png [--size 540x960] [--after SECONDS] [--set NODE.Component.field=value]...
//   draw --all FOLDER      every template there is
//   draw --template NAME   prints a template, also the one that the house style draws up for a class without one
// Example: draw Popup_Message message.png --set Panel/Title.Label.text=سلام
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "app/root/application_manager.h"
#include "app/root/install_list.h"
#include "engine/app/app.h"
#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "engine/link/http.h"
#include "engine/view/graphics.h"
#include "engine/view/house_style.h"
#include "engine/view/layout.h"

using namespace engine;

namespace {

/// Adds one field to a template that builds on the wanted one, so that it is set before anything runs.
void SetField(Json& top, std::string setting) {
    const auto equals = setting.find('=');
    const std::string path = setting.substr(0, equals),
                      value = equals == std::string::npos ? "" : setting.substr(equals + 1);
    const auto field = path.rfind('.'),
               component = field == std::string::npos || field == 0 ? std::string::npos : path.rfind('.', field - 1);
    if (equals == std::string::npos || field == std::string::npos)
        throw std::runtime_error("--set wants NODE.Component.field=value, not '" + setting + "'");
    std::string node = component == std::string::npos ? "" : path.substr(0, component);
    Json* at = &top;
    while (!node.empty()) {
        const std::string step = node.substr(0, node.find('/'));
        node.erase(0, step.size() + 1);
        if (!at->Has("children")) at->Set("children", Json::Array());
        auto& children = const_cast<Json&>((*at)["children"]).MutableItems();
        auto found =
            std::find_if(children.begin(), children.end(), [&](auto& child) { return child["name"] == Json(step); });
        at = found != children.end() ? &*found : &children.emplace_back(Json{{"name", step}});
    }
    const std::string type = path.substr(component + 1, field - component - 1);
    if (!at->Has(type)) at->Set(type, Json::Object());
    const_cast<Json&>((*at)[type]).Set(path.substr(field + 1), Json::TryParse(value).value_or(Json(value)));
}

/// A server that never answers, so that a screen of the running game stays at its loading state.
struct SilentServer final : HttpPort {
    int Send(HttpRequest, Answer, Callback<void(double)>) override { return ++requests_; }
    void Cancel(int) override {}

private:
    int requests_ = 0;
};

enum class With { Template, Game };

struct Drawing {
    std::vector<std::string> settings;
    double after = 0.5;
};

void Draw(const std::string& name, const Drawing& drawing, With with, const std::string& file) {
    Loop loop;
    World world;
    if (with == With::Game) {
        app::DefineScenes();
        world.Lasting().AddChild("Game").Add<app::ApplicationManager>();
    }
    Json source{{"name", name}, {"template", name}};
    for (auto& setting : drawing.settings)
        SetField(source, setting);

    Canvas& canvas = world.Root().AddChild("Screen").Add<Canvas>();
    Node& back = canvas.GetNode().AddChild("Back");
    back.rect.Stretch();
    Panel& panel = back.Add<Panel>();
    panel.style = "plain";
    panel.color = Color::Hex(0x2B1970);
    // A scene brings its own canvases.
    auto& children = Templates::Get(name).Source()["children"];
    const bool scene =
        children.IsList() && std::any_of(children.Items().begin(), children.Items().end(), [](auto& child) {
            return child.Has("Canvas") && !child["Canvas"].Get("own_order", false);
        });
    Template(source).Build(scene ? world.Root() : canvas.GetNode());

    loop.Run(std::max(drawing.after, 1. / 60));
    App::SavePicture(file);
    world.Clear();
}

/// What goes wrong while it is drawn, a line each.
std::vector<std::string> FaultsOf(const std::string& name, const Drawing& drawing, With with, const std::string& file) {
    std::vector<std::string> faults;
    const auto oldLog = std::exchange(errorLog, [&](const std::string& line) { faults.push_back(line); });
    try {
        Draw(name, drawing, with, file);
    } catch (const std::exception& e) {
        faults.emplace_back(e.what());
    }
    errorLog = oldLog;
    return faults;
}

/// Most templates stand by themselves. Some use the game's services, and a few only work as a part of their screen.
/// True when there is a picture without faults.
bool DrawWithWhatItNeeds(const std::string& name, const Drawing& drawing, const std::string& file) {
    if (FaultsOf(name, drawing, With::Template, file).empty()) return true;
    const auto faults = FaultsOf(name, drawing, With::Game, file);
    if (faults.empty()) return true;
    std::fprintf(stderr, "%s can't be drawn by itself: %s\n", name.c_str(), faults.front().c_str());
    return false;
}

}  // namespace

int main(int argc, char** argv) {
    std::vector<std::string> words;
    Drawing drawing;
    int width = 540, height = 960;
    bool all = false;
    for (int i = 1; i < argc; ++i) {
        const std::string word = argv[i];
        const char* next = i + 1 < argc ? argv[i + 1] : "";
        if (word == "--all")
            all = true;
        else if (word == "--size" && std::sscanf(next, "%dx%d", &width, &height) == 2)
            ++i;
        else if (word == "--after" && *next)
            drawing.after = std::atof(argv[++i]);
        else if (word == "--set" && *next)
            drawing.settings.push_back(argv[++i]);
        else
            words.push_back(word);
    }
    if (words.size() == 2 && words[0] == "--template") {
        Resources::AddRootsBesideProgram();
        std::puts(TemplateText(Templates::Get(words[1]).Source()).c_str());
        return 0;
    }
    if (words.size() != (all ? 1 : 2) || words[0].starts_with("--")) {
        std::fputs(
            "draw TEMPLATE FILE.png [--size 540x960] [--after SECONDS] [--set NODE.Component.field=value]...\n"
            "draw --all FOLDER\ndraw --template NAME\n",
            stderr);
        return 2;
    }
    Resources::AddRootsBesideProgram();
    Screen::Resize(width, height);
    const auto folder = std::filesystem::temp_directory_path() / ("draw-" + std::to_string(getpid()));
    Folders::Set(folder, folder / "cache");  // the game stores nothing of a player's
    SilentServer server;
    HttpPort::Use(&server);
    int faults = 0;
    for (auto& name : all ? Templates::All() : std::vector{words[0]})
        faults += !DrawWithWhatItNeeds(name, drawing, all ? words[0] + "/" + name + ".png" : words[1]);
    HttpPort::Use(nullptr);
    std::filesystem::remove_all(folder);
    return faults > 0;
}
