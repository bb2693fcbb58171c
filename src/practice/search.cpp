#include "practice/search.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"

namespace practice {
namespace {

std::string Comparable(const std::string& text) {
    std::string plain;
    for (std::size_t at = 0; at < text.size();) {
        const char32_t c = engine::utf8::Read(text, at);
        constexpr char32_t kHalfSpace = 0x200C;
        engine::utf8::Append(plain, c == U'ي' ? U'ی' : c == U'ك' ? U'ک' : c == kHalfSpace ? U' ' : c);
    }
    return engine::Trimmed(engine::Lower(engine::utf8::LatinDigits(plain)));
}

}  // namespace

bool IsFound(const std::string& name, const std::string& typed) {
    return Comparable(name).find(Comparable(typed)) != std::string::npos;
}

}  // namespace practice
