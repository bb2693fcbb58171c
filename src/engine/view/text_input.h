#pragma once
#include "engine/view/selectable.h"

namespace engine {

/// One line or several of typed text.
class TextInput : public Selectable, public KeyHandler, public DragHandler {
public:
    static const TypeOf<TextInput> type;
    TextInput() {
        sound.clear();
        feedback = false;
    }
    /// Each takes what a Persian or Arabic keyboard types and what is pasted with invisible marks around it. Numbers,
    /// ids and codes take Persian digits too; `Text()` has the Latin ones. An id, which may be a phone number, has no
    /// blanks.
    enum class Content { Standard, Integer, Decimal, Alphanumeric, Id, Name, Email, Password, Pin };
    Ref<Label> label, placeholder;
    Ref<Node> focus;  // shown while it has the focus
    Content content = Content::Standard;
    int limit = 0;  // in UTF-16 units; 0 for none
    bool multiline = false;
    bool read_only = false;
    bool keeps_focus = false;   // after the enter key, as in a chat, where one line follows the other
    double caret_blink = 0.85;  // times a second; 0 stays on
    Color caret_color = Color::Hex(0x53B9FF);
    double caret_width = 4;
    Event<std::string> changed, submitted, ended;  // ended: it lost the focus
    const std::string& Text() const { return text_; }
    void Set(std::string text, bool notify = true);
    std::size_t caret = 0, selection = 0;  // bytes; the selection runs between them
    void Focus();
    void Unfocus();
    bool Focused() const;
    bool Hidden() const { return content == Content::Password || content == Content::Pin; }
    std::string Selected() const;

    void OnText(std::string_view utf8) override;
    void OnComposing(std::string_view text) override;
    void OnKey(Key key, bool shift) override;
    void OnFocus(bool has) override;
    void OnPress(Touch& t) override;
    void OnClick(Touch& t) override;
    void OnDragBegin(Touch& t) override;
    void OnDrag(Touch& t) override;
    void OnResize() override { KeepCaretInView(); }
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class TextCaret;
    std::string FilterInput(std::string_view typed, std::string_view before, std::string_view after) const;
    void Replace(std::size_t from, std::size_t to, std::string_view with);
    void MoveCaret(std::size_t to, bool select);
    std::size_t IndexAt(Touch& t) const;
    std::size_t LineFrom(std::size_t at, int lines) const;
    // The label shows the text in another form: hidden, with Persian digits, or with what is being composed.
    // An override must map each character by itself.
    virtual std::string DisplayText(std::string_view part) const;
    std::size_t ToDisplayIndex(std::size_t at) const;
    std::size_t FromDisplayIndex(std::size_t at) const;
    void UpdateLabel();
    void KeepCaretInView();

    std::string text_, composing_;
    double touchedAt_ = 0;  // the caret shows at once after a key
    std::optional<Vec2> labelHome_;
    bool pressedFocused_ = false;
};

/// The caret and the selection, drawn over the label.
class TextCaret : public Graphic {
public:
    static const TypeOf<TextCaret> type;
    TextCaret() { catches_touches = false; }
    void Draw(Painter& painter) override;
    Area Place(const TextInput& input) const;  // of the caret, in the own space

private:
    static Vec2 CornerOf(const Label& label);
};

}  // namespace engine
