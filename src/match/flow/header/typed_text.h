#pragma once
#include "engine/view/graphics.h"

namespace match {

/// Writes a text letter by letter, each after this many seconds; an emoji takes as long as two letters. Whoever writes another text
/// on the same label stops this first.
engine::Task<> TypeText(engine::Label& label, std::string text, double secondsPerLetter);
/// Takes letter after letter away from the end.
engine::Task<> EraseText(engine::Label& label, double secondsPerLetter);

}  // namespace match
