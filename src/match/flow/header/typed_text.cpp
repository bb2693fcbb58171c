#include "match/flow/header/typed_text.h"

#include "engine/kernel/utf8.h"

using namespace engine;

namespace match {

Task<> TypeText(Label& label, std::string text, double secondsPerLetter) {
    for (std::size_t begin = 0, end = 0; begin < text.size(); begin = end) {
        end = utf8::After(text, begin);
        label.SetText(text.substr(0, end));
        co_await Seconds(secondsPerLetter * utf8::Units(std::string_view(text).substr(begin, end - begin)));
    }
}

Task<> EraseText(Label& label, double secondsPerLetter) {
    for (std::string text = label.Text(); !text.empty();) {
        text.resize(utf8::Before(text, text.size()));
        label.SetText(text);
        co_await Seconds(secondsPerLetter);
    }
}

}  // namespace match
