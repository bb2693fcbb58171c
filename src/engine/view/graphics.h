#pragma once
#include "engine/view/canvas.h"

namespace engine {

/// Shows a sprite.
class Image : public Graphic {
public:
    static const TypeOf<Image> type;
    Sprite sprite;
    bool keep_aspect = false;
    Paint::Fill fill = Paint::Fill::All;
    double amount = 1;   // of the fill, 0 to 1
    double grey = 0, dissolve = 0;
    void SetNativeSize();
    void Draw(Painter& painter) override;
    Vec2 Preferred() override { return sprite.Size(); }
};

/// Shows a texture as it stands.
class RawImage : public Graphic {
public:
    static const TypeOf<RawImage> type;
    std::shared_ptr<const Texture> texture;
    void Draw(Painter& painter) override;
};

/// A box in the house style: "popup", "card", "button.gold" and so on.
class Panel : public Graphic {
public:
    static const TypeOf<Panel> type;
    std::string style = "card";
    double grey = 0;
    void Draw(Painter& painter) override;
};

/// Catches touches and shows nothing.
class TouchArea : public Graphic {
public:
    static const TypeOf<TouchArea> type;
    void Draw(Painter&) override {}
};

/// A text, right to left. In a template, "@key" names a localized text and follows the chosen language.
class Label : public Graphic {
public:
    static const TypeOf<Label> type;
    Label() { catches_touches = false; }
    const std::string& Text() const { return text_; }
    void SetText(std::string text);
    /// A localized text by table and key, kept up to date when the language changes.
    void SetKey(std::string key, std::vector<std::string> arguments = {});
    TextStyle style;
    TextAnchor anchor = TextAnchor::Middle;
    bool gradient = false;
    std::array<Color, 4> corners{};

    void Draw(Painter& painter) override;
    Vec2 Preferred() override;                        // on one line, or at the width it has if it wraps
    double PreferredHeight(double width) const;       // at a wrap width
    double PreferredWidth() const;
    std::shared_ptr<const TextBlock> Block() const;   // as it is shown now
    Vec2 BlockCorner() const;                         // upper left of the block, in the node's space
    std::string LinkAt(Vec2 local) const;

private:
    friend struct LabelFields;
    void OnEnable() override;
    std::string text_, key_;
    std::vector<std::string> arguments_;
};

}  // namespace engine
