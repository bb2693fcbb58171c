#include "match/flow/header/typed_text.h"

#include "engine/kernel/utf8.h"

using namespace engine;

namespace match {

Task<> TypeText(std::string text, double secondsPerLetter, Callback<void(std::string)> show) {
    double due = Loop::Get().game.now;  // by the clock, so that slow frames don't slow the typing
    for (std::size_t begin = 0, end = 0; begin < text.size(); begin = end) {
        end = utf8::After(text, begin);
        show(text.substr(0, end));
        due += secondsPerLetter * utf8::Units(std::string_view(text).substr(begin, end - begin));
        if (const double wait = due - Loop::Get().game.now; wait > 0) co_await Seconds(wait);
    }
}

Task<> EraseText(std::string text, double secondsPerLetter, Callback<void(std::string)> show) {
    while (!text.empty()) {
        text.resize(utf8::Before(text, text.size()));
        show(text);
        co_await Seconds(secondsPerLetter);
    }
}

}  // namespace match
