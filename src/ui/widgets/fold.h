#pragma once
#include "engine/view/toggle.h"

namespace ui {

/// A heading that shows the fields below it when it is tapped. The template Fold has one.
class Fold final : public engine::Component {
public:
    static const engine::TypeOf<Fold> type;
    /// Opens the fold in which the field lies, if there is one.
    static void Open(const engine::Component& field);
    void OnCreate() override;

private:
    engine::Ref<engine::Toggle> head;
};

}  // namespace ui
