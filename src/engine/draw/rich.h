#pragma once
#include "engine/draw/color.h"

namespace engine {

/// A text without its tags, and the spans that they styled.
struct RichText {
    struct Span {
        enum class Kind { Color, Size, Scale, Bold, Italic, Underline, Strike, Mark, Link } kind;
        std::size_t from = 0, to = 0;  // bytes of the plain text
        Color color;
        double size = 0;  // of Size in layout units, of Scale as a share
        std::string link;
    };
    std::string plain;
    std::vector<Span> spans;  // an inner one comes after the outer one

    static RichText Read(std::string_view source);
    static RichText Plain(std::string_view source) { return {std::string(source), {}, {}}; }
    std::size_t ToSource(std::size_t plainIndex) const;
    std::size_t ToPlain(std::size_t sourceIndex) const;

    /// Index mapping: from each step on, plain index p is source index p + (source - plain).
    struct Step {
        std::size_t plain, source;
    };
    std::vector<Step> steps;
};

}  // namespace engine
