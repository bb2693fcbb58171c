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
    double amount = 1;  // of the fill, 0 to 1
    double grey = 0, dissolve = 0;
    double shadow = 0;  // a soft one below, this wide
    void Draw(Painter& painter) override;
};

/// Shows a texture as it stands.
class RawImage : public Graphic {
public:
    static const TypeOf<RawImage> type;
    std::shared_ptr<const Texture> texture;
    void Draw(Painter& painter) override;
};

/// A box in the house style: "popup", "card", "button.gold" and so on; "plain" is just the colour.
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

/// A text, right to left. A template says, for instance:
///
///     "Label": {"look": "title", "text": "@leave.title", "color": "#FFE066",
///               "align": "start", "lines": 2, "min_size": 25}
///
/// "@key" names a localized text and follows the chosen language. "look" is a text style of the house; what is written
/// after it changes it: size, weight, color, align (start is the right), anchor, direction, rich, wrap, lines,
/// overflow, minSize, lineSpacing, letterSpacing, outline, outlineColor, shadow, shadowColor, gradient (upper and
/// lower colour).
class Label : public Graphic {
public:
    static const TypeOf<Label> type;
    Label() { catches_touches = false; }
    const std::string& Text() const;
    void SetText(std::string text);
    /// A localized text by table and key, kept up to date when the language changes.
    void SetKey(std::string key, std::vector<std::string> arguments = {});
    /// Takes over a text style of the house, its colour too.
    void SetLook(const std::string& look);
    TextStyle style;  // `color` colours the text
    TextAnchor anchor = TextAnchor::Middle;
    bool gradient = false;
    std::array<Color, 4> corners{};

    void Draw(Painter& painter) override;
    Area Reach() override;
    Vec2 Preferred() override;                   // as wide as on one line, as high as at the width it has
    double PreferredHeight(double width) const;  // at a wrap width
    double PreferredWidth() const;
    std::shared_ptr<const TextBlock> Block() const;  // as it is shown now
    Vec2 BlockCorner() const;                        // upper left of the block, in the node's space
    std::string LinkAt(Vec2 local) const;

private:
    friend class LabelField;
    struct Shaped {
        TextStyle style;
        double width = 0, height = 0;
        std::shared_ptr<const TextBlock> block;
    };
    const std::shared_ptr<const TextBlock>& Shape(Shaped& kept, const TextStyle& wanted, double width,
                                                  double height) const;
    mutable std::string text_;
    std::string key_;
    std::vector<std::string> arguments_;
    mutable int language_ = 0;              // in which the text of the key was read
    mutable Shaped shown_, line_, column_;  // as it is drawn, on one line, at a wrap width
};

}  // namespace engine
