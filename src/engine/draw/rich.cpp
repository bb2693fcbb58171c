/*
 * Splits text with tags such as <b> or <size=50%> into plain text, spans that tell which part of
 * it has which style, and steps that tie places in the plain text to places in the source. Read
 * makes all three in one pass; ToSource and ToPlain then search the steps to translate an index
 * either way. What isn't a known and complete tag stays in the text as it was written.
 */
#include "engine/draw/rich.h"

#include <charconv>

namespace engine {
namespace {

using TagSpan = RichText::Span;
using TagKind = TagSpan::Kind;

std::optional<double> SizeNumber(std::string_view text) {
    double value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be a number, so "12px" is refused. The negated comparison also refuses
    // NaN, which from_chars can read.
    if (error != std::errc() || end != text.data() + text.size() || !(value > 0 && value < 1000)) return std::nullopt;
    return value;
}

std::optional<Color> ReadColor(std::string_view text) {
    static const std::map<std::string_view, std::uint32_t> named = {
        {"white", 0xFFFFFF}, {"black", 0x000000}, {"grey", 0xC9BEF5},   {"gray", 0xC9BEF5},   {"red", 0xFF5C7A},
        {"green", 0x6BF0A2}, {"blue", 0x53B9FF},  {"yellow", 0xFFD95A}, {"orange", 0xFFA53D}, {"purple", 0xB79CFF}};
    if (auto found = named.find(text); found != named.end()) return Color::Hex(found->second);
    try {
        return Color::Parse(text);
    } catch (const std::runtime_error&) {
        return std::nullopt;
    }
}

/// What an opening tag says, from its name and the value after "="; nothing for an unknown or broken one.
std::optional<TagSpan> ReadTag(std::string_view name, std::string_view value) {
    static const std::map<std::string_view, TagKind> plain = {
        {"b", TagKind::Bold}, {"i", TagKind::Italic}, {"u", TagKind::Underline}, {"s", TagKind::Strike}};
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    // These tags take no value: <b=1> isn't one and ends up as text.
    if (auto found = plain.find(name); found != plain.end() && value.empty()) return TagSpan{found->second};
    if (name == "link") return TagSpan{.kind = TagKind::Link, .link = std::string(value)};
    if (name == "color" || name == "mark") {
        if (auto color = ReadColor(value))
            return TagSpan{.kind = name == "mark" ? TagKind::Mark : TagKind::Color, .color = *color};
    } else if (name == "size") {
        // `share` counts as 1 when the sign is cut off: "50%" becomes a Scale of 0.5, "50" a Size
        // of 50.
        bool share = value.ends_with('%');
        if (auto size = SizeNumber(value.substr(0, value.size() - share)))
            return TagSpan{.kind = share ? TagKind::Scale : TagKind::Size, .size = share ? *size / 100 : *size};
    }
    return std::nullopt;
}

std::string_view NameOf(TagKind kind) {
    // Must follow the order of TagKind. Size and Scale share a name, so </size> closes either.
    constexpr std::string_view names[] = {"color", "size", "size", "b", "i", "u", "s", "mark", "link"};
    return names[int(kind)];
}

}  // namespace

RichText RichText::Read(std::string_view source) {
    RichText text;
    std::vector<std::size_t> open;  // places in spans
    bool verbatim = false;
    std::size_t at = 0;
    auto skipTo = [&](std::size_t next) {
        at = next;
        // Stores where the text goes on behind a tag: in "a<b>c" the step is plain 1, source 4.
        text.steps.push_back({text.plain.size(), at});
    };
    while (at < source.size()) {
        std::size_t end = source[at] == '<' ? source.find_first_of("<>", at + 1) : std::string_view::npos;
        // A "<" that meets another "<" or the end before any ">" is plain text, as in "1 < 2 <b>".
        if (end == std::string_view::npos || source[end] == '<') {
            text.plain += source[at++];
            continue;
        }
        std::string_view inside = source.substr(at + 1, end - at - 1), value;
        if (auto equals = inside.find('='); equals != std::string_view::npos) {
            value = inside.substr(equals + 1);
            inside = inside.substr(0, equals);
        }
        std::string name(inside);
        // Only the name ignores case; the value keeps it, which matters for links.
        for (char& c : name)
            if (c >= 'A' && c <= 'Z') c = char(c + 32);

        if (name == "/noparse" && verbatim)
            verbatim = false;
        else if (verbatim) {
            // Copies just the "<"; the following rounds take the rest as ordinary characters.
            text.plain += source[at++];
            continue;
        } else if (name == "noparse")
            verbatim = true;
        else if (name == "br")
            text.plain += '\n';
        else if (name.starts_with('/')) {
            // Closes the latest open tag of that name, even if others were opened after it, so
            // spans may overlap as in <b><i></b></i>.
            auto last = std::find_if(open.rbegin(), open.rend(),
                                     [&](auto i) { return NameOf(text.spans[i].kind) == name.substr(1); });
            if (last == open.rend()) {
                text.plain += source[at++];
                continue;
            }
            text.spans[*last].to = text.plain.size();
            open.erase(std::next(last).base());
        } else if (auto span = ReadTag(name, value)) {
            span->from = text.plain.size();
            span->to = std::string::npos;
            open.push_back(text.spans.size());
            text.spans.push_back(std::move(*span));
        } else {
            text.plain += source[at++];
            continue;
        }
        skipTo(end + 1);
    }
    // Tags that were never closed still have npos here and reach to the end of the text.
    for (auto& span : text.spans)
        span.to = std::min(span.to, text.plain.size());
    return text;
}

std::size_t RichText::ToSource(std::size_t index) const {
    // Takes the last step at or before the index, so a place right at a tag maps behind it: in
    // "a<b>c", 1 becomes 1 - 1 + 4 = 4.
    auto next = std::upper_bound(steps.begin(), steps.end(), index, [](auto i, auto& step) { return i < step.plain; });
    return next == steps.begin() ? index : index - std::prev(next)->plain + std::prev(next)->source;
}

std::size_t RichText::ToPlain(std::size_t index) const {
    auto next = std::upper_bound(steps.begin(), steps.end(), index, [](auto i, auto& step) { return i < step.source; });
    std::size_t plain = next == steps.begin() ? index : index - std::prev(next)->source + std::prev(next)->plain;
    // In "a<b>c", source index 2 lies before the first step's source 4, and that step's plain 1
    // caps it.
    return std::min(plain, next == steps.end() ? this->plain.size() : next->plain);  // inside a tag: where it stands
}

}  // namespace engine
