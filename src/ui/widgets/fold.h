#pragma once
#include "engine/view/toggle.h"

namespace ui {

/// A tile that shows its toggle's mark, a group of inputs, and tells whether something is in them. The template Fold
/// has one. Tiles of one toggle group show their inputs one at a time.
class Fold final : public engine::Component {
public:
    static const engine::TypeOf<Fold> type;
    /// Opens the fold in which the field lies, if there is one.
    static void Open(const engine::Component& field);
    void OnCreate() override;

private:
    engine::Toggle& Head() const { return *GetNode().Find<engine::Toggle>(); }
    void ShowWhetherFilled();
    engine::Ref<engine::Node> filled;
};

}  // namespace ui
