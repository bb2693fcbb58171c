#include "test/support/text_faults.h"

#include <glib.h>

#include "engine/device/texts.h"
#include "engine/kernel/resources.h"
#include "engine/kernel/world.h"
#include "engine/view/excerpt.h"
#include "engine/view/scroll_view.h"
#include "engine/view/text_input.h"

namespace test {
namespace {

using namespace engine;

constexpr double kSlack = 2;  // pixels

bool Matches(const char* pattern, const std::string& text) {
    return g_regex_match_simple(pattern, text.c_str(), GRegexCompileFlags(), GRegexMatchFlags());
}

bool IsBareKey(std::string text) {
    if (Matches(R"(\{\d\})", text)) return true;
    if (text.starts_with('@')) text.erase(0, 1);
    if (!Matches(R"(^[A-Za-z]\w*[._][\w.]+$)", text)) return false;
    return Texts::Has(text) || !Resources::Find("texts/fa/" + text.substr(0, text.find('.')) + ".json").empty();
}

/// The pixels that an area of a node's own space covers.
Area OnScreen(const Node& node, Area local) {
    const Vec2 a = LocalToScreen(node, {local.x, local.y}), b = LocalToScreen(node, {local.Right(), local.Top()});
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

/// The middle halves of the letters' lines: above and below them there is little ink.
std::vector<Area> LettersOnScreen(const Label& label) {
    const Vec2 corner = label.BlockCorner();
    std::vector<Area> letters;
    for (const Area& glyph : label.Block()->Glyphs()) {
        const Area middle{corner.x + glyph.x, corner.y - glyph.y - glyph.h * 0.75, glyph.w, glyph.h / 2};
        letters.push_back(OnScreen(label.GetNode(), middle));
    }
    return letters;
}

bool AllInside(const std::vector<Area>& letters, Area frame) {
    frame = frame.Grown(kSlack);
    return std::ranges::all_of(letters, [&](const Area& letter) {
        return frame.Contains({letter.x, letter.y}) && frame.Contains({letter.Right(), letter.Top()});
    });
}

bool IsCutByMask(const Node& node, const std::vector<Area>& letters) {
    for (const Node* above = node.Parent(); above; above = above->Parent()) {
        auto* mask = above->Find<Mask>();
        if (mask && mask->Enabled() && !AllInside(letters, OnScreen(*above, above->rect.Local()))) return true;
        if (auto* canvas = above->Find<Canvas>(); canvas && canvas->own_order) break;
    }
    return false;
}

/// Pages lie beside the screen and panels wait behind its edge, but all of a popup belongs on it.
bool IsShownInPopup(const Label& label) {
    bool inPopup = false;
    for (const Node* node = &label.GetNode(); node; node = node->Parent()) {
        auto* group = node->Find<CanvasGroup>();
        auto* canvas = node->Find<Canvas>();
        if ((group && group->alpha <= 0) || (canvas && !canvas->SwitchedOn()) || node->Find<Mask>()) return false;
        inPopup |= node->name.starts_with("Popup_");
    }
    return inPopup && label.render_alpha > 0 && CanvasOf(label.GetNode());
}

const char* FaultOf(const Label& label) {
    const Node& node = label.GetNode();
    if (label.Text().empty() || label.color.a <= 0 || !(label.OnScreen() || IsShownInPopup(label))) return nullptr;
    if (IsBareKey(label.Text())) return "a bare key";
    if (node.FindAbove<Excerpt>()) return nullptr;
    if (label.Block()->Cut() && label.style.overflow != Overflow::Visible) return "cut";
    if (node.FindAbove<ScrollView>() || node.FindAbove<TextInput>()) return nullptr;
    const auto letters = LettersOnScreen(label);
    if (IsCutByMask(node, letters)) return "cut by a mask";
    return AllInside(letters, {0, 0, double(Screen::width), double(Screen::height)}) ? nullptr : "off the screen";
}

}  // namespace

std::vector<std::string> TextFaults() {
    std::vector<std::string> faults;
    for (auto* label : World::Get().FindAll<Label>())
        if (const char* fault = FaultOf(*label))
            faults.push_back("'" + label->Text() + "' is " + fault + " (" + label->GetNode().Path() + ")");
    return faults;
}

}  // namespace test
