#pragma once
#include "engine/kernel/task.h"

namespace match {

/// Shows a text with one letter more each time, each after this many seconds; an emoji takes as long as two letters.
/// Whoever writes another text in the same place stops this first.
engine::Task<> TypeText(std::string text, double secondsPerLetter, engine::Callback<void(std::string)> show);
/// With one letter less each time, until nothing is left.
engine::Task<> EraseText(std::string text, double secondsPerLetter, engine::Callback<void(std::string)> show);

}  // namespace match
