#include "ui/widgets/fold.h"

#include "engine/view/scroll_view.h"

using namespace engine;

namespace ui {

const TypeOf<Fold> Fold::type{"Features.Core.UI.Fold", {Field("head", &Fold::head)}};

void Fold::Open(const Component& field) {
    if (auto* fold = field.GetNode().FindAbove<Fold>()) fold->head->Set(true);
}

void Fold::OnCreate() {
    head->changed.Add(this, [this](bool isOpen) {
        if (auto* list = GetNode().FindAbove<ScrollView>(); list && isOpen) list->Reveal(GetNode());
    });
}

}  // namespace ui
