#pragma once
#include "engine/view/selectable.h"

namespace engine {

/// Shows one of several options; a tap opens the list of them.
class DropDown : public Selectable {
public:
    static const TypeOf<DropDown> type;
    /// With a key, the text is localized.
    struct Option {
        std::string text;
        Sprite picture;
        std::string key = {};
    };
    std::vector<Option> options;
    Ref<Label> caption;
    Ref<Image> picture;
    Event<int> changed;
    int Value() const { return value_; }
    void Set(int index, bool notify = true);
    /// Replaces the options and selects the first, without raising `changed`.
    void SetOptions(std::vector<Option> to) {
        options = std::move(to);
        Set(0, false);
    }
    void Show();
    void Hide();
    bool Shown() const { return bool(list_); }
    void OnClick(Touch&) override;
    void OnEnable() override { Set(value_, false); }
    void OnDisable() override;

private:
    int value_ = 0;
    Ref<Node> list_;
};

/// In templates: "Text", "@key", or {"text": "...", "picture": "coin"}.
void Read(const Json& from, DropDown::Option& to, Node& at);

}  // namespace engine
