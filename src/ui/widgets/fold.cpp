/*
 * Keeps a marker in step with a group of inputs: it is active while at least one of them holds
 * text, checked at creation and after each change. Open works the other way, from a field to its
 * fold.
 */
#include "ui/widgets/fold.h"

#include "engine/view/text_input.h"

using namespace engine;

namespace ui {

const TypeOf<Fold> Fold::type{"Features.Core.UI.Fold", {Field("filled", &Fold::filled)}};

void Fold::Open(const Component& field) {
    const Node* top = &field.GetNode();
    while (top->Parent())
        top = top->Parent();
    // Goes through all folds from the root and compares nodes, because a fold reaches its inputs
    // through its toggle's mark and not as its own children.
    for (const Fold* fold : top->FindAll<Fold>())
        for (const TextInput* input : fold->Head().mark->FindAll<TextInput>())
            if (&input->GetNode() == &field.GetNode()) return fold->Head().Set(true);
}

void Fold::OnCreate() {
    for (TextInput* input : Head().mark->FindAll<TextInput>())
        input->changed.Add(this, [this](const std::string&) { ShowWhetherFilled(); });
    ShowWhetherFilled();
}

void Fold::ShowWhetherFilled() {
    const auto inputs = Head().mark->FindAll<TextInput>();
    filled->SetActive(std::ranges::any_of(inputs, [](const TextInput* input) { return !input->Text().empty(); }));
}

}  // namespace ui
