/*
 * Spreads the cost of first drawing over several frames in two independent ways. One walks a
 * template's JSON, gathers the names of its pictures in a set, and either prepares them all in one
 * go or also loads them one a frame. The other makes its parts transparent at creation and then
 * gives them back their alpha, a few in each frame.
 */
#include "ui/util/first_frames.h"

#include <set>

#include "engine/draw/prepared_pictures.h"
#include "engine/view/graphics.h"

using namespace engine;

namespace ui {

const TypeOf<AppearInTurn> AppearInTurn::type{
    "Ui.AppearInTurn", {Field("parts", &AppearInTurn::parts), Field("partsPerFrame", &AppearInTurn::partsPerFrame)}};

void AppearInTurn::OnCreate() {
    for (auto& part : parts)
        part->FindOrAdd<CanvasGroup>().alpha = 0;
}

void AppearInTurn::OnFrame(double) {
    if (Done()) return;
    // The count runs on past the last part, because Done() wants one frame more: three parts at
    // one a frame appear in frames 1 to 3, and frame 4 takes shown_ to 4. An empty reference still
    // uses up its turn.
    for (int i = 0; i < partsPerFrame; ++i, ++shown_)
        if (shown_ < parts.size() && parts[shown_]) parts[shown_]->Find<CanvasGroup>()->alpha = 1;
}

namespace {

/// Collects the pictures of a template and of the templates that it uses.
void CollectPictures(const Json& node, std::set<std::string>& templates, std::set<std::string>& pictures) {
    if (node.IsList())
        for (auto& item : node.Items())
            CollectPictures(item, templates, pictures);
    if (!node.IsMap()) return;
    for (auto& [name, value] : node.Members()) {
        // A template is entered only when its name is new to the set, so templates that use each
        // other don't recurse for ever.
        if (name == "sprite" && value.IsString())
            pictures.insert(value.String());
        else if (name == "template" && templates.insert(value.String()).second)
            CollectPictures(Templates::Get(value.String()).Source(), templates, pictures);
        else
            CollectPictures(value, templates, pictures);
    }
}

std::set<std::string> PicturesOf(const std::string& templateName) {
    std::set<std::string> templates, pictures;
    CollectPictures(Templates::Get(templateName).Source(), templates, pictures);
    return pictures;
}

}  // namespace

void PreparePicturesOf(const std::string& templateName) {
    const auto pictures = PicturesOf(templateName);
    PreparePictures({pictures.begin(), pictures.end()});
}

Task<> LoadPictures(std::string templateName) {
    PreparePicturesOf(templateName);
    for (auto& picture : PicturesOf(templateName)) {
        co_await NextFrame();
        if (!picture.empty()) Sprite::Named(picture);
    }
}

}  // namespace ui
