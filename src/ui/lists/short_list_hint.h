#pragma once
#include "engine/view/scroll_view.h"

namespace ui {

/// Fills the room that a short list leaves below its rows: a picture, a sentence, perhaps a button that leads on. The
/// template `Short_List_Hint` lies beside the list's scroll view or right in it, of the same size. Where it doesn't
/// fit, nothing shows.
class ShortListHint final : public engine::Component {
public:
    static const engine::TypeOf<ShortListHint> type;
    void OnCreate() override;
    void OnFrame(double seconds) override;

private:
    void Measure();
    bool HasRows() const;

    engine::Ref<engine::Node> hint;
    engine::Ref<engine::ScrollView> scroll_;
    double measuredWidth_ = 0, hintHeight_ = 0;
};

}  // namespace ui
