#pragma once
#include "engine/view/graphics.h"

namespace lobby {

/// Tells on the start button what the next match costs. Hidden until the prices are known, and while it is free.
class MatchEntryCostView final : public engine::Component {
public:
    static const engine::TypeOf<MatchEntryCostView> type;
    void OnStart() override;

private:
    engine::Task<> KeepCurrent();
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Label> costText;
};

}  // namespace lobby
