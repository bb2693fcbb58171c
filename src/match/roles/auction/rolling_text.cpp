/*
 * Rolls a label from its old text to a new one by covering it with a temporary reel of copies.
 * RollTo sets the new text at once, hides the label and moves the copies until the last one, which
 * bears the new text, stands where the label was. When the roll ends, the label returns and the
 * reel is destroyed.
 */
#include "match/roles/auction/rolling_text.h"

#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/utility.h"

using namespace engine;

namespace match {

const TypeOf<RollingText> RollingText::type{
    "Vorn.RollingText", {Field("slot", &RollingText::slot), Field("cellCount", &RollingText::cellCount)}};

namespace {

/// As long as the new text, of characters from both.
std::string Decoy(const std::string& oldText, const std::string& newText) {
    // Never empty here, because RollTo returns early when both texts are equal and so at least one
    // has a character to draw from.
    const std::string both = oldText + newText;
    std::vector<char32_t> characters;
    for (std::size_t at = 0; at < both.size();)
        characters.push_back(utf8::Read(both, at));
    std::string decoy;
    // At least one character, so that rolling to an empty text still shows something on the way.
    for (int i = 0; i < std::max(1, utf8::Units(newText)); ++i)
        utf8::Append(decoy, foundation::Utility::SelectRandomFromList(characters));
    return decoy;
}

}  // namespace

void RollingText::SetText(const std::string& text) {
    roll_.Kill();
    slot->SetText(text);
}

void RollingText::RollTo(const std::string& text) {
    constexpr double kSeconds = 0.85;
    const std::string oldText = slot->Text();
    // The label holds the target from the start of a roll, so asking again for the same text lets
    // a running roll go on.
    if (text == oldText) return;
    SetText(text);
    slot->GetNode().SetActive(true);
    Node& reel = GetNode().AddChild(slot->GetNode().name + "_LotteryReel");
    reel.rect.Stretch();
    // One cell more than cellCount: the first bears the old text, the last keeps the new text it
    // was copied with, and those between get decoys. With a cellCount of 1 there are no decoys.
    for (int cell = 0; cell <= cellCount; ++cell) {
        auto& copy = *Copy(slot->GetNode(), reel).Find<Label>();
        if (cell < cellCount) copy.SetText(cell == 0 ? oldText : Decoy(oldText, text));
    }
    slot->GetNode().SetActive(false);
    PlaceCells(reel, 0);
    roll_ = Tween::Steps(reel, kSeconds, [this, &reel](double progress) { PlaceCells(reel, progress); });
    // OnEnd, so that a roll cut short by SetText also gives the label back and removes its reel.
    roll_.SetEase(Ease::OutCubic).OnEnd(&reel, [this, &reel] {
        slot->GetNode().SetActive(true);
        reel.Destroy();
    });
}

/// Cells flatten and fade as they leave the middle, as if they lay on a drum.
void RollingText::PlaceCells(Node& reel, double progress) const {
    constexpr double kMinScale = 0.4;
    const Rect& rest = slot->GetNode().rect;
    for (auto& cell : reel.Children()) {
        // Distance from the middle in cells. At 0.25 a cell has an alpha of 0.75 and a vertical
        // scale of 0.85; from half a cell on it is invisible.
        const double cellsAway = progress * cellCount - double(cell->Index());
        const double away = std::pow(std::min(1.0, 2 * std::abs(cellsAway)), 2);
        cell->rect.position.y = rest.position.y + cellsAway * rest.Size().y;
        cell->rect.scale.y = 1 + (kMinScale - 1) * away;
        cell->Find<Label>()->render_alpha = 1 - away;
    }
}

}  // namespace match
